import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Doc, serverTime, within } from '#platform';
import { LongLists } from '#platform/long-lists';
import {
  addDays,
  billsPath,
  type BusinessDay,
  businessDayOn,
  type Cashup,
  cashupFields,
  type DailyReport,
  dailyReportsPath,
  type DayPaymentsEntry,
  docIn,
  monthkeyOf,
  type MonthlyReport,
  monthlyReportsPath,
  ordersPath,
  type SalesFigures,
  type Stamp,
  toDate,
  salesTakings,
} from '#records';
import { detailsIn, figuresOfDay, noFigures, storedFigures } from '#records/figures';
import { forgetFigures } from './forgetting';
import { dateOf, hasShopHours, keyOf, type ReportShop, shopHour } from './report-shop';

/** The device's cache may hold a part of a day, which would pass for the whole. */
const FROM_SERVER = { serverOnly: true };
/** How long this device's own sales may take to reach the server. */
const SENDING_MS = 10_000;

/** More discounts, refunds and surcharges of a month might not fit into its document. */
const MOST_DETAILS = 2000;

/** A cash-up alone makes a report without them, and so does a void. One that lacks all takings would pass for a day of $0. */
export const hasFigures = (report: DailyReport) => !!report.ordertypes && salesTakings.some(field => report[field] != null);

/** The shop has changed its hours since, and this device has the present ones. */
export function isOutdated(day: { startdate: Stamp }, shop: ReportShop) {
  const date = dateOf(shop, day);
  return Number(toDate(day.startdate)) !== Number(keyOf(shop, date)) && hasShopHours(shop, date);
}

/** Choices stand under other names, as far as it tells: each dish has one row in a category. */
export function hidesChoices(report: DailyReport) {
  const keys = storedFigures(report).moneyData.data.flatMap(({ menukey }) => menukey || []);
  return !report.listsChoices && new Set(keys).size < keys.length;
}

/**
 * It holds the whole day: figures that were computed while the day was still running lack its last sales.
 * Those of other hours, of a device elsewhere or from before the shop changed its own, will do only where nobody can do better.
 * So will those that hide choices.
 */
export function isFinished(report: DailyReport, shop: ReportShop, now = new Date()) {
  const end = addDays(toDate(report.startdate), 1);
  const isWhole = hasFigures(report) && now >= end && (toDate(report.createdDate) ?? end) >= end;
  const isMakeshift = report.otherHours || hidesChoices(report);
  return isWhole && !isOutdated(report, shop) && !(isMakeshift && hasShopHours(shop, dateOf(shop, report)));
}

/** The cash-up among a day's reports; empty before the first. Of several the latest counts. */
export function cashupIn(reports: Doc<DailyReport>[]): Cashup {
  const report = reports
    .map(({ data }) => data)
    .filter(({ cashupDate }) => cashupDate)
    .sort((one, other) => Number(toDate(one.cashupDate)) - Number(toDate(other.cashupDate)))
    .at(-1);
  return report ? Object.fromEntries(cashupFields.map(field => [field, report[field]])) : {};
}

/** Finds, computes, writes and forgets a shop's reports. It knows no screen. A `date` is any time of the calendar day. */
@Injectable({ providedIn: 'root' })
export class ReportStore {
  private readonly db = inject(Database);
  private readonly longLists = inject(LongLists);
  private readonly gv = inject(GlobalVarService);

  /** Also those from before the shop changed its hours: they hold the day's cash-up. */
  reportsOfDay(shop: ReportShop, date: Date): Promise<Doc<DailyReport>[]> {
    return this.reportsIn(shop, businessDayOn(date));
  }

  /** From the midnight `start` up to the midnight `end`, oldest first. */
  reportsIn(shop: ReportShop, { start, end }: BusinessDay): Promise<Doc<DailyReport>[]> {
    const where = [
      ['startdate', '>=', shopHour(shop, start)],
      ['startdate', '<', shopHour(shop, end)],
    ] as const;
    return this.db.list({ collection: dailyReportsPath(shop.shopval), where, orderBy: ['startdate'] }, FROM_SERVER);
  }

  /** The figures of a day, computed from its orders and bills. Fails while this device has sales that the server lacks. */
  async getdbdata(shop: ReportShop, date: Date): Promise<SalesFigures> {
    await within(SENDING_MS, this.db.delivered());
    const { start, end } = businessDayOn(date, shop.resettime);
    const inDay = <Field extends string>(field: Field) => [[field, '>=', start] as const, [field, '<', end] as const];
    const [orders, bills] = await Promise.all([
      this.longLists.list({
        collection: ordersPath,
        where: [['detail.shopkey', '==', shop.shopval], ...inDay('orderinfo.orderdate')],
        orderBy: ['orderinfo.orderdate'],
      }),
      this.longLists.list({
        collection: billsPath,
        where: [['shopkey', '==', shop.shopval], ...inDay('createdDate')],
        orderBy: ['createdDate'],
      }),
    ]);
    return { ...figuresOfDay({ orders, bills }, shop), otherHours: Number(!hasShopHours(shop, date)) };
  }

  /** Where a day's first report goes. Two devices that write it at once merge into one document. */
  newDayPath(shop: ReportShop, date: Date) {
    return docIn(dailyReportsPath(shop.shopval), keyOf(shop, date).getTime());
  }

  /** Replaces the figures in every report that the day has, and leaves its cash-up alone. */
  async storeDay(shop: ReportShop, date: Date, figures: SalesFigures, reports: Doc<DailyReport>[]) {
    const record = { ...figures, ...this.signature(), startdate: keyOf(shop, date) };
    await this.db.batch(writes => {
      for (const { id } of reports) writes.merge(docIn(dailyReportsPath(shop.shopval), id), { ...record, id });
      if (!reports.length) writes.merge(this.newDayPath(shop, date), record);
    });
    // Its month may have been summed from the figures that this replaces.
    if (reports.length) await this.forgetMonth(shop, date);
  }

  /** Counts a past day anew, whatever is stored of it. */
  async recount(shop: ReportShop, date: Date) {
    const [figures, reports] = await Promise.all([this.getdbdata(shop, date), this.reportsOfDay(shop, date)]);
    await this.storeDay(shop, date, figures, reports);
  }

  /** As they are stored now: a cash-up may have come since they were read. Their months go too. */
  async forgetDays(shop: ReportShop, ids: string[]) {
    const stored = await Promise.all(ids.map(id => this.db.get(docIn(dailyReportsPath(shop.shopval), id), FROM_SERVER)));
    const days = stored.flatMap((data, at) => (data ? [{ id: ids[at], data }] : []));
    const dates = days.map(({ data }) => dateOf(shop, data));
    if (days.length) await forgetFigures(this.db, shop.shopval, days, dates);
  }

  forgetMonth(shop: ReportShop, date: Date) {
    return forgetFigures(this.db, shop.shopval, [], [date]);
  }

  reportsOfMonth({ shopval }: ReportShop, date: Date): Promise<Doc<MonthlyReport>[]> {
    return this.db.list({ collection: monthlyReportsPath(shopval), where: [['monthkey', '==', monthkeyOf(date)]] }, FROM_SERVER);
  }

  async storeMonth({ shopval }: ReportShop, date: Date, figures: SalesFigures, dailydata: DayPaymentsEntry[]) {
    const monthkey = monthkeyOf(date);
    const lacksDetails = Object.values(detailsIn(figures)).flat().length > MOST_DETAILS;
    await this.db.set(docIn(monthlyReportsPath(shopval), monthkey.replace('/', '-')), {
      ...figures,
      ...(lacksDetails && { ...detailsIn(noFigures()), lacksDetails }),
      ...this.signature(),
      monthkey,
      dailydata,
    });
  }

  private signature() {
    return { createdDate: serverTime(), createUser: this.gv.user?.uid ?? '', listsChoices: true };
  }
}
