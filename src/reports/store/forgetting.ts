import { type Database, deleteField, type Doc } from '#platform';
import { computedFields, type DailyReport, dailyReportsPath, docIn, holdsCashup, monthkeyOf, monthlyReportsPath } from '#records';

/** Takes the figures out of daily reports, and drops the reports of the months of `dates`. A report without a cash-up goes whole. */
export async function forgetFigures(db: Database, shopkey: string, days: Doc<DailyReport>[], dates: Date[]) {
  const [daily, monthly] = [dailyReportsPath(shopkey), monthlyReportsPath(shopkey)];
  const months = await db.list({ collection: monthly, where: [['monthkey', 'in', [...new Set(dates.map(monthkeyOf))]]] });
  await db.batch(writes => {
    for (const { id } of months) writes.delete(docIn(monthly, id));
    for (const { id, data } of days) {
      const computed = computedFields(data);
      if (!holdsCashup(data)) writes.delete(docIn(daily, id));
      else if (computed.length) writes.update(docIn(daily, id), Object.fromEntries(computed.map(field => [field, deleteField()])));
    }
  });
}
