import { inject } from '@angular/core';
import { arrayUnion } from '#platform';
import { changeBillDockets, type Docket } from '#pos/orders';
import { SavedBills } from '#pos/payment';
import {
  amountText,
  findTable,
  isSameTable,
  orderPath,
  type OrderType,
  qrLinksOf,
  seatOf,
  sumOf,
  tableCodePath,
  tableLabel,
  tableNickname,
  tableNumber,
  type TempBill,
} from '#records';
import { orderingCell } from '#records/layout';
import { rich, tellFailure, tellIfQueued, whileShown, type Wording } from '#ui';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { Floor } from '../floor/floor';
import type { TableSelection } from '../floor/table-selection';
import type { DocketCards } from '../list/docket-cards';
import type { ListChoice } from '../list/list-choice';
import type { Move } from '../moves/move-rules';
import { storeMoves } from '../moves/store-move';
import { backTo, billDocketAt, isOrderedFor, keepsOrderType, type Seat, seatAt, standsAt, stayingAt, takeaway, toSeat } from './seating';
import type { TargetChoice } from './target-choice';

const PROMPT = 'Select a table to move';
const SLOW_MOVE_MS = 1000;

/**
 * Dockets go to another table, back again, or off their table as a takeaway. First staff choose what moves (`moveTable`, `setTable`),
 * then where to (`movetoTable`); once that is stored (`reseat`), their bills go along: the stored ones, and the table's saved one.
 */
export class TableMoving extends BoardPart {
  private readonly savedBills = inject(SavedBills);

  isMovingDockets = false;

  constructor(
    private readonly list: ListChoice,
    private readonly day: BoardDay,
    private readonly cards: DocketCards,
    private readonly floor: Floor,
    private readonly target: TargetChoice,
    private readonly tables: TableSelection,
  ) {
    super();
  }

  private docketsAt(table: number) {
    return this.day.data.filter(docket => standsAt(docket, table));
  }

  /** Every docket of the selected table. */
  moveTable() {
    const table = tableNumber(this.list.selectedtable);
    const dockets = table === null ? [] : this.docketsAt(table);
    this.target.clearSelectMode();
    if (dockets.length) this.askWhereTo(table, dockets);
  }

  async setTable(order: Docket) {
    if (this.shop.POSTYPE !== 'table') return this.changeOrderType(order, 'dinein');
    this.askWhereTo(null, [order]);
    this.cards.moreoption({ ...order, moreon: false });
  }

  private askWhereTo(table: number | null, dockets: Docket[]) {
    this.target.selectmode = 'move';
    this.target.sourceTable = table;
    this.target.selecteditemArr = dockets;
    this.moveTableToast(PROMPT);
  }

  /** Says what is on its way: "#123456" or "3 dockets". */
  moveTableToast(prompt: string) {
    const { sourceTable, selecteditemArr: dockets } = this.target;
    const what =
      sourceTable === null ? `#${dockets[0].orderinfo.orderno}` : `${dockets.length} ${dockets.length > 1 ? 'dockets' : 'docket'}`;
    this.target.askForTarget(`${prompt} ${what}`, cell =>
      this.movetoTable(Number(orderingCell(this.floor.gridTables, cell).tblno), tableNumber(dockets[0].detail.tableno)),
    );
  }

  /** `source` is where the chosen dockets stand now. Guests at one table get one bill, so staff are asked before they join others. */
  async movetoTable(target: number, source: number | null) {
    if (this.isMovingDockets) return;
    this.floor.leaveEditMode();
    if (target === source || !this.docketsAt(target).length) return this.movetoTableFunc(target, source);

    const tables = source === null ? [target] : [source, target];
    const saved = await Promise.all(tables.map(table => this.savedBills.find(this.shop.shopkey, table)));
    const discarded = tables.flatMap((table, at) => (saved[at] ? `Table.${table}` : [])).join(', ');
    const message = discarded ? rich`Are you sure to move?<br />Temporary saved bill will be discarded: ${discarded}` : undefined;
    if (await this.askToJoin(message)) await this.movetoTableFunc(target, source, !!discarded);
  }

  private askToJoin(message: Wording = 'Are you sure to move?') {
    const question = { header: 'This table already has order', message, ok: 'Move' };
    return this.screen.ask('occupied table', () => this.messages.confirm(question));
  }

  /** A table moves with the dockets that it has by now. */
  async movetoTableFunc(target: number, source: number | null, discardsSavedBills = false) {
    const { selectmode, sourceTable, selecteditemArr } = this.target;
    if (selectmode !== 'move' || this.isMovingDockets) return;
    const dockets = sourceTable === null ? selecteditemArr : this.docketsAt(sourceTable);
    const seat = seatAt(target, findTable(this.floor.gridTables, target));

    this.isMovingDockets = true;
    this.screen.held.after('slow move', SLOW_MOVE_MS, () =>
      whileShown(this.screen.held, 'moving', this.messages.loading('Moving Dockets', { spinner: 'circles', duration: 8000 })),
    );
    try {
      if (!(await this.reseat(dockets, toSeat(seat, source, sourceTable !== null), seat, source, discardsSavedBills))) return;
      this.target.clearSelectMode();
      this.tables.settabledata(target);
    } finally {
      this.isMovingDockets = false;
      this.screen.held.release('slow move', 'moving');
    }
  }

  async undoTableMove(order: Docket) {
    const [previous, current] = [tableNumber(order.detail.tablenowas), tableNumber(order.detail.tableno)];
    if (previous === null) return this.screen.presentToast("Can't find table history");
    if (this.docketsAt(previous).length && !(await this.askToJoin())) return;
    const tableName = tableNickname(findTable(this.floor.gridTables, previous)?.name);
    const seat = { tableno: previous, tableName, pickup: order.orderinfo.pickup };
    const { along, codes } = await this.orderedSince(order, previous);
    if (await this.reseat([order, ...along], backTo(seat, current, codes), seat, current)) this.tables.settabledata(previous);
  }

  /** Guests who are moved go on ordering by the code that they have scanned. The last of their dockets to go back takes that along. */
  private async orderedSince(order: Docket, previous: number) {
    const table = seatOf(order);
    const others = this.day.data.filter(docket => docket.orderkey !== order.orderkey && table !== null && seatOf(docket) === table);
    const isLast = !others.some(({ detail }) => isSameTable(detail.tablenowas, previous));
    const areScanned = others.some(({ detail }) => detail.item.some(({ qrkey }) => qrkey));
    const links = isLast && areScanned ? await this.db.currentList(qrLinksOf(this.shop.shopkey)).catch(() => []) : [];
    const codes = links.flatMap(({ id, data }) => (isSameTable(data.do, previous) ? id : []));
    return { codes, along: codes.length ? others.filter(docket => isOrderedFor(docket, previous, codes)) : [] };
  }

  /**
   * What was ordered for a merged table, by its code or by staff, stands at the other one. Only staff know whose it is when the merge ends:
   * that of a party which needs less room by now, or of guests whose table was merged by mistake.
   */
  async offerOrdersOf(table: number, codes: string[], mergedInto: number) {
    const dockets = this.docketsAt(mergedInto).filter(docket => isOrderedFor(docket, table, codes));
    if (!dockets.length) return;
    const [label, present] = [table, mergedInto].map(tblno => tableLabel(findTable(this.floor.gridTables, tblno) ?? { tblno }));
    const numbers = dockets.map(({ orderinfo }) => `#${orderinfo.orderno}`).join(', ');
    const total = amountText(sumOf(dockets, ({ orderinfo }) => orderinfo.ordertotal));
    const [leave, move] = [`Leave at ${present}`, `Move to ${label}`];
    const message = `On the bill of ${present}: ${numbers} ($${total})`;
    const answer = await this.screen.ask('merge', () =>
      this.messages.alert({ header: `Ordered at ${label}`, message, buttons: [leave, move] }),
    );
    if (!answer) return;
    const chosen = answer === move ? table : mergedInto;
    const seat = seatAt(chosen, findTable(this.floor.gridTables, chosen));
    const rule = answer === move ? toSeat(seat, mergedInto) : stayingAt(mergedInto, table);
    if (!(await this.reseat(dockets, rule, seat, mergedInto))) return;
    this.tables.settabledata(chosen);
    if (answer === leave && this.shop.setTableorderPassword) await this.takeCodeAlong(table, mergedInto);
  }

  /** Guests go on ordering by the code that they know. */
  private async takeCodeAlong(from: number, to: number) {
    const { shopkey } = this.shop;
    try {
      const code = (await this.db.get(tableCodePath(shopkey, from)))?.pwd;
      if (code) await this.db.merge(tableCodePath(shopkey, to), { movedHere: arrayUnion(code) });
    } catch (error) {
      tellFailure(this.messages, 'Guests need the order code of their new table.', error);
    }
  }

  async settakeaway(order: Docket) {
    if (this.shop.POSTYPE !== 'table') return this.changeOrderType(order, 'pickup');
    if (order.orderinfo.pickup !== 'dinein') return;
    const table = tableNumber(order.detail.tableno);
    if (!(await this.reseat([order], toSeat(takeaway, table), takeaway, table))) return;
    this.list.deselect();
    this.cards.closeMorePanels();
  }

  private async changeOrderType(order: Docket, pickup: OrderType) {
    if (keepsOrderType(order, pickup)) return this.screen.presentToast('A delivery that was paid in the app remains one.');
    try {
      tellIfQueued(this.messages, await this.db.update(orderPath(order.orderkey), { 'orderinfo.pickup': pickup }));
      this.list.deselect();
      this.cards.closeMorePanels();
    } catch (error) {
      tellFailure(this.messages, 'The order type was not changed.', error);
    }
  }

  /** Moves the dockets in one commit, and then their bills. Says whether any has moved; staff are told when none has. */
  private async reseat(dockets: Docket[], move: Move, to: Seat, from: number | null, discardsSavedBills = false) {
    let moved: string[];
    try {
      const newest = dockets.map(docket => this.day.newest(docket));
      moved = (await storeMoves(this.db, newest, move)).flatMap(({ order, fields }) => (order && fields ? order.orderkey : []));
    } catch (error) {
      tellFailure(this.messages, 'Nothing was moved.', error);
      return false;
    }
    if (!moved.length) {
      this.screen.presentToast('Nothing was moved. The order was moved, paid or cancelled meanwhile.', 5000);
      return false;
    }
    // Nobody waits for the stored bills, since they need the server.
    this.moveStoredBills(moved, to, from).catch(error => tellFailure(this.messages, 'The stored bill still names the old table.', error));
    if (discardsSavedBills && to.tableno !== null) await this.discardTempBillBoth(to.tableno, from ?? to.tableno);
    else await this.takeSavedBillAlong(moved, to, from);
    return true;
  }

  private async moveStoredBills(moved: string[], to: Seat, from: number | null) {
    const { shopkey } = this.shop;
    for (const orderkey of moved) await changeBillDockets(this.db, shopkey, orderkey, docket => billDocketAt(docket, to, from));
  }

  /** A part payment goes with the last of its orders to leave, and never takes the place of another party's. */
  private async takeSavedBillAlong(moved: string[], to: Seat, from: number | null) {
    const { shopkey } = this.shop;
    const isInUse = (saved: TempBill | undefined, table: number) => {
      const own = saved?.tbldata[0]?.orderkeyArr;
      const unpaid = this.docketsAt(table).filter(({ orderkey, orderinfo }) => !orderinfo.paid && !moved.includes(orderkey));
      return !!saved && unpaid.some(({ orderkey }) => !own || own.includes(orderkey));
    };
    if (from === null || from === to.tableno) return;
    const saved = await this.savedBills.find(shopkey, from);
    if (!saved || isInUse(saved, from)) return;

    const table = to.pickup === 'dinein' ? to.tableno : null;
    if (table !== null && !isInUse(await this.savedBills.find(shopkey, table), table)) await this.moveSavedBill(table, from);
    else await this.savedBills.detach(shopkey, saved);
  }

  moveSavedBill(to: number, from: number) {
    return this.savedBills.move(this.shop.shopkey, to, from);
  }

  discardTempBillBoth(one: number, other: number) {
    return this.savedBills.drop(this.shop.shopkey, one, other);
  }
}
