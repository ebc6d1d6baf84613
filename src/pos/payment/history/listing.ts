import { DestroyRef, inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Doc, Held, keepWatching, type QueryResult } from '#platform';
import {
  addDays,
  type Bill,
  billsPath,
  businessDay,
  businessDayOn,
  type Condition,
  readable,
  type TenderType,
  toDate,
  voidedShopkey,
} from '#records';
import { Messages } from '#ui';
import { duplicatesOf, type HistoryRow, historyRow, passesFilters } from './rows';

/** After an empty day, so many earlier ones are tried. */
const DAYS_TRIED = 5;

/** A bill that has not changed keeps its row, and so is not drawn again. */
const known = new WeakMap<Doc<Bill>, HistoryRow>();
const rowsOf = (docs: Doc<Bill>[]) => readable(docs, doc => known.get(doc) ?? known.set(doc, historyRow(doc)).get(doc)!);

/** The bills of the days that were loaded, or those that the search has found. It follows them live, also beneath the pay page. */
export class Listing {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly feeds = new Held(inject(DestroyRef));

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
  loadingmore = true;
  hasFailed = false;

  private get shopkey() {
    return this.gv.user?.shopkey ?? '';
  }

  private get resettime() {
    return this.gv.shoptemp?.data.resettime ?? 0;
  }

  /** The start of the business day that is running. */
  get today() {
    return businessDay(new Date(), this.resettime).start;
  }

  get seesVoid() {
    const { admin, shopowner, removedcansee } = this.gv.user ?? {};
    return !!(admin || (shopowner === 'owner' && removedcansee));
  }

  /** Follows the day of `start`. While days are empty, it goes on to `earlierDays` more. */
  getdata(earlierDays = DAYS_TRIED) {
    const { start, end } = businessDayOn(this.start, this.resettime);
    const where: Condition<Bill>[] = [
      this.seesVoid ? ['shopkey', 'in', [this.shopkey, voidedShopkey(this.shopkey)]] : ['shopkey', '==', this.shopkey],
      ['createdDate', '>=', start],
      ['createdDate', '<', end],
    ];
    let isAwaited = true;
    const failed = () => isAwaited && this.endLoad(true);
    const next = ({ docs, fromCache }: QueryResult<Bill>) => {
      this.days.set(start.getTime(), rowsOf(docs));
      this.snapwork();
      if (!docs.length && fromCache) return failed();
      if (!isAwaited) return;
      isAwaited = false;
      this.endLoad(false);
      if (!docs.length) this.passEmptyDay(earlierDays);
    };
    this.loadingmore = true;
    this.feeds.open(`day ${start.getTime()}`, () =>
      keepWatching(this.db, { collection: billsPath, where, orderBy: [['createdDate', 'desc']] }, { next, failed }),
    );
  }

  private passEmptyDay(earlierDays: number) {
    if (this.targetDate || this.searchbynumber) return this.presentToast('No data found');
    if (!earlierDays) return this.presentToast(`Searched by ${this.start.toDateString()}`);
    this.start = addDays(this.start, -1);
    this.getdata(earlierDays - 1);
  }

  yesterday() {
    // The day of a bill that was found stays in the list.
    if (this.found?.length) this.getdata(0);
    this.endSearch();
    this.targetDate = undefined;
    this.start = addDays(this.start, -1);
    this.getdata();
  }

  /** "2024-05-06" */
  dateSelected(date: string) {
    this.feeds.releaseAll();
    this.days.clear();
    this.endSearch();
    this.start = this.targetDate = new Date(`${date}T00:00`);
    this.getdata();
  }

  retry() {
    if (this.searchkey) this.search(this.searchkey);
    else this.getdata();
  }

  searchToggle() {
    if (!this.searchbynumber) return void (this.searchbynumber = true);
    if (this.found?.length) this.getdata();
    this.endSearch();
  }

  search(typed: string | null | undefined) {
    this.searchkey = (typed ?? '').trim().replace(/^#/, '');
    if (this.searchkey) return this.followSearch();
    this.feeds.release('search');
    this.found = undefined;
    this.endLoad(false);
    if (this.days.size) this.start = new Date(Math.min(...this.days.keys()));
    this.snapwork();
  }

  private followSearch() {
    const where: Condition<Bill>[] = [['ordernoArr', 'array-contains', this.searchkey]];
    if (!this.gv.user?.admin) where.push(['shopkey', '==', this.shopkey]);
    const paidAt = ({ billdata }: HistoryRow) => toDate(billdata.createdDate) ?? new Date();
    const next = ({ docs, fromCache }: QueryResult<Bill>) => {
      this.found = rowsOf(docs).sort((a, b) => +paidAt(b) - +paidAt(a));
      // "Load More" goes on from the oldest that was found.
      if (this.found.length) this.start = businessDay(paidAt(this.found.at(-1)!), this.resettime).start;
      this.snapwork();
      this.endLoad(fromCache && !docs.length);
    };
    this.loadingmore = true;
    this.feeds.open('search', () => keepWatching(this.db, { collection: billsPath, where }, { next, failed: () => this.endLoad(true) }));
  }

  private endSearch() {
    const { start } = this;
    this.searchbynumber = false;
    this.search('');
    this.start = start;
  }

  private endLoad(hasFailed: boolean) {
    this.loadingmore = false;
    this.hasFailed = hasFailed;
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

  private findDuplicate() {
    if (!this.gv.user?.developer) return;
    this.duplicates = duplicatesOf(this.data);
    this.duplicatedOrders = [...this.duplicates.values()];
  }

  toggleDiscounted() {
    this.amountDiscounted = !this.amountDiscounted;
    this.snapwork();
  }

  presentToast(message: string) {
    this.messages.toast(message, { duration: 2500, color: 'dark' });
  }
}
