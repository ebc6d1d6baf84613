import { Component, type OnDestroy } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { NavController } from '@ionic/angular/nav-controller';
import { arrowForward, calendar, caretDown, caretUp, eye } from 'ionicons/icons';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, Held } from '#platform';
import { addDays, businessDay, type TenderType } from '#records';
import { Dialogs, Messages, popover, useIcons } from '#ui';
import { UiModule } from '#ui/controls';
import { datepickerModal, isoDate } from '#ui/datepicker';
import { BillOrderHelper } from '../bill-order-helper';
import { OrderVoids } from '../order-voids';
import { followDay, followSearch } from './feed';
import { HistoryRowComponent } from './history-row.component';
import { payTypes } from './pay-types';
import { PaytypeComponent } from './paytype.component';
import { askToVoid, deleteAlone, deleteWithOrders, voidBills } from './removal';
import { duplicatesOf, type HistoryRow, passesFilters } from './rows';

useIcons({ arrowForward, calendar, caretDown, caretUp, eye });

const paytypePopover = popover(() => Promise.resolve(PaytypeComponent), { backdropDismiss: false });

/** The shop's bills, one business day after another. */
@Component({
  selector: 'app-history',
  imports: [UiModule, IonSearchbar, HistoryRowComponent],
  templateUrl: './history.page.html',
  styleUrl: './history.page.scss',
})
export class HistoryPage implements OnDestroy {
  /** The earliest day that was asked for. */
  start = this.today;
  /** The day picked in the calendar, until earlier ones are loaded. */
  targetDate?: Date;
  /** The rows of the loaded days by when each begins, and those that the search has found. All are newest first. */
  readonly days = new Map<number, HistoryRow[]>();
  found?: HistoryRow[];
  /** The list before it is filtered. */
  data: HistoryRow[] = [];
  /** The rows that pass the filters, each with its number in its day. */
  shown: { row: HistoryRow; number: number }[] = [];
  /** By row: an order number that a row above it holds too. */
  duplicates = new Map<string, string>();
  duplicatedOrders: string[] = [];

  searchbynumber = false;
  searchkey = '';
  paytypefilter?: TenderType;
  amountDiscounted = false;
  showFullOrderno = false;
  clearMode = false;
  multiClearMode = false;
  /** The ids of the rows that are ticked to be voided. */
  readonly ticked = new Set<string>();
  /** A void is running. */
  clearLoading = false;
  loadingmore = true;
  hasFailed = false;

  /** The live queries, which go on beneath the pay page. */
  readonly feeds = new Held();
  readonly held = new Held();

  constructor(
    readonly gv: GlobalVarService,
    readonly db: Database,
    readonly orderHelper: BillOrderHelper,
    readonly voids: OrderVoids,
    readonly messages: Messages,
    private readonly authdata: AuthDataService,
    private readonly dialogs: Dialogs,
    private readonly nav: NavController,
  ) {}

  get shopkey() {
    return this.gv.user?.shopkey ?? '';
  }

  get resettime() {
    return this.gv.shoptemp?.data.resettime ?? 0;
  }

  /** The start of the business day that is running. */
  get today() {
    return businessDay(new Date(), this.resettime).start;
  }

  get isOwner() {
    return this.gv.user?.shopowner === 'owner';
  }

  get seesVoid() {
    return !!(this.gv.user?.admin || (this.isOwner && this.gv.user?.removedcansee));
  }

  get mayVoid() {
    return !!((this.gv.user?.admin || this.isOwner) && this.gv.user?.removedcandelete);
  }

  get mayDelete() {
    return !!this.gv.user?.admin || this.mayVoid;
  }

  get paytype() {
    return payTypes.find(({ type }) => type === this.paytypefilter);
  }

  async ionViewWillEnter() {
    // After a reload the session is still on its way.
    await this.held.latest('session', this.authdata.knownUser());
    if (!this.shopkey) return void this.nav.navigateBack('/home');
    if (this.days.size) return;
    await this.held.latest('session', this.authdata.knownShop());
    this.start = this.today;
    this.getdata();
  }

  ionViewWillLeave() {
    this.held.releaseAll();
    this.endMultiClearMode();
  }

  ngOnDestroy() {
    this.held.releaseAll();
    this.feeds.releaseAll();
  }

  // Days and search

  getdata() {
    followDay(this);
  }

  /** Puts the list together after a result or a filter has changed. */
  snapwork() {
    const results = this.found ? [this.found] : [...this.days].sort(([a], [b]) => b - a).map(([, rows]) => rows);
    this.data = results.flat();
    this.shown = results
      .flatMap(rows => rows.map((row, at) => ({ row, number: rows.length - at })))
      .filter(({ row }) => passesFilters(row, this.paytypefilter, this.amountDiscounted));
    this.findDuplicate();
  }

  findDuplicate() {
    if (!this.gv.user?.developer) return;
    this.duplicates = duplicatesOf(this.data);
    this.duplicatedOrders = [...this.duplicates.values()];
  }

  yesterday() {
    // The day of a bill that was found stays in the list.
    if (this.found?.length) followDay(this, 0);
    this.endSearch();
    this.targetDate = undefined;
    this.start = addDays(this.start, -1);
    this.getdata();
  }

  retry() {
    if (this.searchkey) this.search(this.searchkey);
    else this.getdata();
  }

  async openDatepicker() {
    const inputs = { shown: isoDate(this.targetDate ?? this.today), earliest: '2020-01-01', latest: isoDate(this.today) };
    const { data } = await this.dialogs.open(this.held, datepickerModal, inputs);
    if (data) this.dateSelected(data);
  }

  /** "2024-05-06" */
  dateSelected(date: string) {
    this.feeds.releaseAll();
    this.days.clear();
    this.endSearch();
    this.start = this.targetDate = new Date(`${date}T00:00`);
    this.getdata();
  }

  searchToggle() {
    if (!this.searchbynumber) return void (this.searchbynumber = true);
    if (this.found?.length) this.getdata();
    this.endSearch();
  }

  search(typed: string | null | undefined) {
    this.searchkey = (typed ?? '').trim().replace(/^#/, '');
    if (this.searchkey) return followSearch(this, this.searchkey);
    this.feeds.release('search');
    this.found = undefined;
    this.loadingmore = this.hasFailed = false;
    if (this.days.size) this.start = new Date(Math.min(...this.days.keys()));
    this.snapwork();
  }

  private endSearch() {
    const { start } = this;
    this.searchbynumber = false;
    this.search('');
    this.start = start;
  }

  // Filters

  async selectPaytypePopover(event?: Event) {
    const { data, role } = await this.dialogs.open(this.held, paytypePopover, { paytypefilter: this.paytypefilter }, { event });
    if (role !== 'confirm') return;
    this.paytypefilter = data || undefined;
    this.snapwork();
  }

  toggleDiscounted() {
    this.amountDiscounted = !this.amountDiscounted;
    this.snapwork();
  }

  // One bill

  showpayment({ id, billdata }: HistoryRow) {
    Object.assign(this.gv, { backrouter: '/orderrecords/history', billdata, billid: id });
    return this.nav.navigateForward('/orderrecords/payatshop');
  }

  removeBill(row: HistoryRow) {
    return askToVoid(this, row);
  }

  clear(...rows: HistoryRow[]): Promise<void> {
    return voidBills(this, rows);
  }

  removeondb(row: HistoryRow) {
    return deleteWithOrders(this, row);
  }

  ducplicate_adminremove(row: HistoryRow) {
    return deleteAlone(this, row);
  }

  // Several bills

  toggleMultiClearMode() {
    this.clearMode = false;
    this.multiClearMode = true;
  }

  endMultiClearMode() {
    this.multiClearMode = false;
    this.ticked.clear();
  }

  toggleTick({ id }: HistoryRow) {
    if (!this.ticked.delete(id)) this.ticked.add(id);
  }

  /** Never a row that a filter has hidden since it was ticked. */
  multiClear() {
    const rows = this.shown.map(({ row }) => row).filter(row => this.ticked.has(row.id) && row.status === 0);
    this.endMultiClearMode();
    return this.clear(...rows);
  }

  presentToast(message: string) {
    this.messages.toast(message, { duration: 2500, color: 'dark' });
  }
}
