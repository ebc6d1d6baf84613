import { type Database, deleteField, type Doc } from '#platform';
import {
  businessDay,
  cashupFields,
  type DailyReport,
  dailyReportsPath,
  docIn,
  monthkeyOf,
  monthlyReportsPath,
  plainShopkey,
} from '#records';

/** A business day starts at six at the latest, and the shop may have had another hour when the report was made. */
const LATEST_START = 6;

/** After a void, the reports of the bill's business day and month are computed anew. The day's cash-up stays. Never fails. */
export async function discardReports(db: Database, billShopkey: string, paidAt: Date, resettime = 0) {
  const shopkey = plainShopkey(billShopkey);
  const { start } = businessDay(paidAt, resettime);
  const at = (hour: number) => new Date(start.getFullYear(), start.getMonth(), start.getDate(), hour);
  try {
    await db.delivered();
    const days = await db.list({
      collection: dailyReportsPath(shopkey),
      where: [
        ['startdate', '>=', at(0)],
        ['startdate', '<=', at(Math.max(LATEST_START, resettime))],
      ],
    });
    await forgetFigures(db, shopkey, days, [start]);
  } catch (error) {
    console.warn('The stored reports still count the voided bill.', error);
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
