// Computing stored reports again, and removing surplus ones.
import { askOnce, tellFailure } from '#ui';
import { loadDay } from './day-loading';
import { show } from './loading';
import { getperioddata } from './period-loading';
import type { ListedReport } from './rules/period';
import type { SaleresultPage } from './saleresult.page';

/** Milliseconds between two re-calculations. */
const calulatingDelay = 5000;

function isTooSoon(page: SaleresultPage) {
  const left = page.lastCalulating + calulatingDelay - Date.now();
  if (left > 0) page.presentToast(`Please retry in ${Math.ceil(left / 1000)}s`);
  else page.lastCalulating = Date.now();
  return left > 0;
}

export async function recalculateDay(page: SaleresultPage) {
  if (!isTooSoon(page) && (!page.isToday || page.report.dailyDuplicated.length))
    await show(page, page.targetDate, load => loadDay(load, { anew: true }));
}

export async function recalculateMonth(page: SaleresultPage) {
  if (isTooSoon(page)) return;
  await show(page, page.targetDate, async load => {
    await page.store.forgetMonth(load.shop, load.date);
    return getperioddata(load);
  });
}

export async function deleteDuplicate(page: SaleresultPage, entry: ListedReport) {
  const question = { header: 'Delete duplicated data', subHeader: entry.dateStr, ok: 'Delete' };
  if (await askOnce(page.held, 'delete', () => page.messages.confirm(question))) await deleteAll(page, [entry]);
}

export async function deleteDuplicateAll(page: SaleresultPage, entries: ListedReport[]) {
  const question = { header: 'Delete duplicated data ALL', subHeader: `${entries.length} items`, ok: 'Delete All' };
  if (await askOnce(page.held, 'delete', () => page.messages.confirm(question))) await deleteAll(page, entries);
}

async function deleteAll(page: SaleresultPage, entries: ListedReport[]) {
  const { shop, report } = page;
  const ids = entries.map(({ id }) => id);
  if (!shop) return;
  try {
    await page.held.latest('deleting', page.store.forgetDays(shop, ids));
  } catch (error) {
    return tellFailure(page.messages, 'Nothing was deleted.', error);
  }
  if (page.report !== report || page.loading) return;
  const listed = page.viewtype === 'daily' ? 'dailyDuplicated' : 'existDuplicated';
  const left = report[listed].filter(({ id }) => !ids.includes(id));
  if (left.length) page.report = { ...report, [listed]: left };
  else await page.getdata();
}
