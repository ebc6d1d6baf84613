import { inject } from '@angular/core';
import { fetchHallScreen, hallscreenModal } from '#kitchen';
import { Connection, type Docket, followOrders } from '#pos/orders';
import {
  businessDay,
  dayMoment,
  type HallCategory,
  type HallPrepareRow,
  type HallRow,
  HOUR_MS,
  isEqual,
  LONGEST_COOKING_MS,
  OrderState,
  shopPath,
  type TableCallRow,
  toDate,
} from '#records';
import { hallTablesOf } from '#records/layout';
import type { BoardAlarm } from '../alerts/alarm';
import { boardKeys } from '../board-keys';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { TableCalls } from '../feed/table-calls';
import type { Floor } from '../floor/floor';
import { callRows, HallLists, type HallScope } from './rows';
import { hallCategories, hallSettingOf } from './setting';

/** By then the hall screen has slid over the board. */
const COVERED_AFTER_MS = 300;

const NOTED_EVERY_MS = 12 * HOUR_MS;

/** The lists that a board in hall mode keeps for the hall screen, which reads them here. */
export class Hall extends BoardPart {
  readonly connection = inject(Connection);

  hallMode = false;
  hallSetting = hallSettingOf();
  hallLists = new HallLists({ ...this.hallSetting, categories: [], shop: {} });
  /** The shop's categories, marked as the setting has them. */
  hallShopCate: HallCategory[] = [];
  /** What there is to serve, to prepare and to answer; empty outside hall mode. */
  halldata: HallRow[] = [];
  hallpreparedata: HallPrepareRow[] = [];
  tablecalldata: TableCallRow[] = [];
  private late: Docket[] = [];

  constructor(
    private readonly alarm: BoardAlarm,
    readonly day: BoardDay,
    private readonly floor: Floor,
    private readonly calls: TableCalls,
    readonly reload: () => void,
  ) {
    super();
  }

  /** After a change of the mode, the setting, or the shop's floor or categories. What this brings into the list does not ring. */
  delistCatRenew() {
    const { priorityCat, delistCat, hallOrdertype, hallTableSet } = this.hallSetting;
    const scope: HallScope = {
      priorityCat,
      delistCat: [...priorityCat, ...delistCat],
      hallOrdertype,
      hallTableSet: hallTablesOf(this.floor.savedGridTables, hallTableSet),
      categories: this.shop.orderedCategories,
      shop: this.shop.shopdata ?? {},
    };
    if (!isEqual(scope, this.hallLists.scope)) this.hallLists = new HallLists(scope);
    this.hallShopCate = hallCategories(this.shop.orderedCategories, this.hallSetting);
    if (this.hallMode) fetchHallScreen();
    this.listOrders();
    this.listCalls();
  }

  /** Oldest first, without those that are for a later day. */
  get orders() {
    return [...this.late, ...this.day.data.toReversed().filter(order => this.isBefore(order, this.day.finalEnd))];
  }

  private isBefore(order: Docket, end: Date) {
    return !(dayMoment(order, this.shop.shopdata ?? {})! >= end);
  }

  /** The kitchen goes on with what was ordered before the day turned. So somebody must bring that, though it has left the board. */
  followLate() {
    const { held } = this.screen;
    const end = businessDay(new Date(), this.shop.resettime).start;
    const remaining = end.getTime() + LONGEST_COOKING_MS - Date.now();
    held.release('late orders');
    this.late = [];
    this.listOrders();
    if (!this.hallMode || remaining <= 0) return;
    const day = { start: new Date(end.getTime() - LONGEST_COOKING_MS), end };
    const next = ({ dockets }: { dockets: Docket[] }) => {
      this.late = dockets.filter(order => this.isBefore(order, end));
      this.takeOrders();
    };
    const states = [OrderState.preparing, OrderState.ready];
    held.open('late orders', () => followOrders(this.db, { shopkey: this.shop.shopkey, day, states, shop: this.shop.shopdata }, { next }));
    held.after('no late orders', remaining, () => this.followLate());
  }

  takeOrders() {
    if (this.hallMode && Date.now() - Number(toDate(this.shop.shopdata?.hallScreenAt) ?? 0) > NOTED_EVERY_MS) this.noteScreen(new Date());
    const lasthalllength = this.halldata.length;
    this.listOrders();
    if (this.halldata.length > lasthalllength && this.hallSetting.notiSound !== false) this.alarm.ringCall();
  }

  private listOrders() {
    Object.assign(this, this.hallLists.of(this.hallMode ? this.orders : []));
  }

  listCalls() {
    this.tablecalldata = callRows(this.hallMode ? this.calls.tablecalls : [], this.floor.savedGridTables);
  }

  async openHallScreen() {
    const { heldInView } = this.screen;
    if (this.dialogs.isOpen(heldInView, hallscreenModal)) return;
    // The hall screen shows no date, so nobody would notice that it lists another day.
    if (!this.day.isToday) this.shop.start();
    heldInView.after('covered', COVERED_AFTER_MS, () => (this.screen.hidecontent = true));
    await this.dialogs.open(heldInView, hallscreenModal, { parent: this });
    heldInView.release('covered');
    this.screen.hidecontent = false;
  }

  /** The tills leave food that is paid to a shop's hall screens. Where another one is left, it says so at the next order. */
  private noteScreen(hallScreenAt: Date | null) {
    const warn = (error: unknown) => console.warn('The tills do not know of this hall screen.', error);
    this.db.update(shopPath(this.shop.shopkey), { hallScreenAt }).catch(warn);
  }

  toggleHallMode() {
    this.hallMode = !this.hallMode;
    this.noteScreen(this.hallMode ? new Date() : null);
    this.storage.save(boardKeys.hallMode, this.hallMode);
    this.delistCatRenew();
    this.followLate();
    this.reload();
    this.screen.presentToast(this.hallMode ? 'Hall Screen Activated !' : 'Hall Screen Deactivated');
  }
}
