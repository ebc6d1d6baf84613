// A door of its own, so that the board and the pay page need not load what computes the reports.
import { type Database, deleteField, type Doc } from '#platform';
import {
  addDays,
  businessDay,
  cashupFields,
  type DailyReport,
  dailyReportsPath,
  docIn,
  monthkeyOf,
  monthlyReportsPath,
  plainShopkey,
  toDate,
} from '#records';

const HALF_DAY_MS = 43_200_000;

/**
 * After a void, a refund or any other change of a sale, the reports of its business day and month are computed anew. The day's
 * cash-up stays. Also while the day is still running here: where the clocks are ahead, it may be over and counted.
 * They are found by the moment itself, so neither the device's time zone nor a change of the shop's hour hides them. A day
 * that a device elsewhere has counted by its own hours may hold the sale too, on either side. Never fails.
 */
export async function discardReports(db: Database, billShopkey: string, paidAt: Date | undefined, resettime = 0) {
  if (!paidAt) return;
  const shopkey = plainShopkey(billShopkey);
  const { start } = businessDay(paidAt, resettime);
  try {
    await db.delivered();
    const near = await db.list({
      collection: dailyReportsPath(shopkey),
      where: [
        ['startdate', '>', addDays(paidAt, -2)],
        ['startdate', '<=', addDays(paidAt, 1)],
      ],
    });
    const isOwnDay = (startdate: Date) => startdate > addDays(paidAt, -1) && startdate <= paidAt;
    const days = near.filter(({ data }) => data.otherHours || isOwnDay(toDate(data.startdate)));
    // At the turn of a month, the shop's own day may belong to another one than this device's.
    const noons = days.map(({ data }) => new Date(toDate(data.startdate).getTime() + HALF_DAY_MS));
    await forgetFigures(db, shopkey, days, [start, ...noons]);
  } catch (error) {
    console.warn('The stored reports still count the sale as it was.', error);
  }
}

/** Takes the figures out of daily reports, and drops the reports of the months of `dates`. A report without a cash-up goes whole. */
export async function forgetFigures(db: Database, shopkey: string, days: Doc<DailyReport>[], dates: Date[]) {
  const [daily, monthly] = [dailyReportsPath(shopkey), monthlyReportsPath(shopkey)];
  const months = await db.list({ collection: monthly, where: [['monthkey', 'in', [...new Set(dates.map(monthkeyOf))]]] });
  await db.batch(writes => {
    for (const { id } of months) writes.delete(docIn(monthly, id));
    for (const { id, data } of days) {
      const computed = computedFields(data);
      if (!cashupFields.some(field => field in data)) writes.delete(docIn(daily, id));
      else if (computed.length) writes.update(docIn(daily, id), Object.fromEntries(computed.map(field => [field, deleteField()])));
    }
  });
}

const computedFields = (report: DailyReport) =>
  Object.keys(report).filter(field => field !== 'startdate' && !cashupFields.some(kept => kept === field));
