import { type Database, type Doc, within } from '#platform';
import { businessDayOn, type CashInOut, type Cashup, type SalesFigures, toDate } from '#records';
import { noFigures, storedFigures } from '#records/figures';
import { cashupIn, isFinished, type ReportShop, type ReportStore } from '../store';
import { getCashinout, dayCashOf } from './day-cash';

/** How long somebody at the drawer waits for the server before what the device knows will do. */
const PATIENCE_MS = 4000;

export interface CashState {
  figures: SalesFigures;
  cashEntries: Doc<CashInOut>[];
  cashup: Cashup;
}

/** One business day's cash at one shop. The cash-up and the list work on the same one, and tell the report page of each change. */
export class CashDay {
  state: CashState = { figures: noFigures(), cashEntries: [], cashup: {} };
  /** The daily report that takes the cash-up; unset while the day is not known to have one. */
  reportId?: string;

  constructor(
    readonly shop: ReportShop,
    readonly date: Date,
    private readonly changed?: (changes: Partial<CashState>) => void,
  ) {}

  get cash() {
    return dayCashOf(this.state.cashEntries);
  }

  get hours() {
    return businessDayOn(this.date, this.shop.resettime);
  }

  includes(moment: Date) {
    return moment >= this.hours.start && moment < this.hours.end;
  }

  take(changes: Partial<CashState>) {
    this.state = { ...this.state, ...changes };
    this.changed?.(changes);
  }

  /** Puts in an entry as it is now, or takes it out. */
  takeEntry(id: string, data?: CashInOut) {
    const others = this.state.cashEntries.filter(entry => entry.id !== id);
    const entries = data ? [...others, { id, data }] : others;
    this.take({ cashEntries: entries.sort((one, other) => Number(toDate(one.data.createdDate)) - Number(toDate(other.data.createdDate))) });
  }

  // Each of these fails when the server is away or slow, and then leaves the day as it was.

  async readEntries(db: Database) {
    this.take({ cashEntries: await within(PATIENCE_MS, getCashinout(db, this.shop.shopval, this.hours, { serverOnly: true })) });
  }

  async readCashup(store: ReportStore) {
    const reports = await within(PATIENCE_MS, store.reportsOfDay(this.shop, this.date));
    this.reportId = (reports.find(({ data }) => data.cashupDate) ?? reports.at(0))?.id;
    this.take({ cashup: cashupIn(reports) });
    return reports;
  }

  /** With the sales up to now: a drawer that is counted against those of an hour ago would seem to be over. */
  async readAll(db: Database, store: ReportStore) {
    const [reports] = await Promise.all([this.readCashup(store), this.readEntries(db)]);
    const stored = reports.find(({ data }) => isFinished(data, this.shop))?.data;
    this.take({ figures: stored ? storedFigures(stored) : await within(PATIENCE_MS, store.getdbdata(this.shop, this.date)) });
  }
}
