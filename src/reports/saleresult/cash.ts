import { CashDay } from '../cash/cash-day';
import { cashinoutModal, cashupModal, type CashupTab } from '../cash/opening';
import type { SaleresultPage } from './saleresult.page';

/** The drawer must still be counted when the network has gone before it was opened here. */
export function fetchDialogsAhead() {
  for (const dialog of [cashupModal, cashinoutModal]) dialog.load().catch(() => undefined);
}

/** The day on show. What its dialogs read or change stands in the report at once, however they are closed. */
function cashDayOf(page: SaleresultPage) {
  const { shop, targetDate, report } = page;
  if (!shop || !page.hasReport) return undefined;
  const day = new CashDay(shop, targetDate, changes => {
    if (page.shop === shop && page.targetDate === targetDate) page.report = { ...page.report, ...changes };
  });
  day.state = report;
  day.reportId = report.dailyDuplicated.at(0)?.id;
  return day;
}

export async function opencashup(page: SaleresultPage, target: CashupTab) {
  const { date, isToday, printer_setting } = page;
  const day = cashDayOf(page);
  if (day) await page.dialogs.open(page.held, cashupModal, { day, date, isToday, target, printer_setting });
}

export async function openCashlist(page: SaleresultPage) {
  const day = cashDayOf(page);
  if (day) await page.dialogs.open(page.held, cashinoutModal, { day });
}
