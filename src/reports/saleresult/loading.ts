// Every load of the page goes through `show`. Only the newest reaches the screen.
import { midnightOf } from '#records';
import { tellFailure } from '#ui';
import { readReportShop, type ReportShop } from '../store';
import { loadDay } from './day-loading';
import { getCompareData, getPrevNextMonthData, loadMonth, getperioddata, withDetails } from './period-loading';
import { type Report, reportOf } from './report';
import type { ViewType } from './rules/dates';
import type { SaleresultPage } from './saleresult.page';

/** What was asked for, as it stood at that moment. */
export interface Load {
  page: SaleresultPage;
  shop: ReportShop;
  viewtype: ViewType;
  /** Both are midnights. */
  date: Date;
  today: Date;
  /** False once something else was asked for, or the page was left. */
  isWanted(): boolean;
}

const usualWay: Record<ViewType, (load: Load) => Promise<Report>> = { daily: loadDay, weekly: getperioddata, monthly: loadMonth };

export async function show(page: SaleresultPage, wanted: Date, read = usualWay[page.viewtype]) {
  if (!page.shop) return;
  const shop = (page.shop = withPresentHours(page.shop, page));
  const { viewtype, held } = page;
  followToday(page);
  const { today } = page;
  const date = wanted > today ? today : midnightOf(wanted);

  let isWanted = true;
  held.release('fill');
  held.open('load', () => () => (isWanted = false));
  const load: Load = { page, shop, viewtype, date, today, isWanted: () => isWanted };
  Object.assign(page, {
    targetDate: date,
    loading: true,
    hasFailed: false,
    emptyDateLoadText: '',
    calendar: undefined,
    previous: undefined,
  });
  page.dateChange();

  const report = await held.latest('report', read(load)).catch(error => console.warn('The report did not load.', error));
  Object.assign(page, { report: report || reportOf(), loading: false, hasFailed: !report, emptyDateLoadText: '' });
  if (!report || viewtype !== 'monthly') return;
  const extras = Promise.all([getPrevNextMonthData(load, report), page.comparingData ? getCompareData(load) : undefined]);
  [page.calendar, page.previous] = await held.latest('report', extras);
  if (report.lacksDetails) page.report = await held.latest('report', withDetails(load, report));
}

/** Another device may have changed them since the page was opened, and both would go on counting each other's days anew. */
function withPresentHours(shop: ReportShop, { gv: { shoptemp } }: SaleresultPage): ReportShop {
  const resettime = shoptemp?.id === shop.shopval ? Number(shoptemp.data.resettime) || 0 : shop.resettime;
  return resettime === shop.resettime ? shop : { ...shop, resettime };
}

/** A till may be left on this page overnight. */
function followToday(page: SaleresultPage) {
  page.held.open('today', () =>
    page.runningDay.follow(0, ({ start }) => {
      page.today = start;
      page.dateChange();
    }),
  );
}

/** Switches to a shop once all of it has been read, and says whether it did. Otherwise the report on show stays. */
export async function setshopdata(page: SaleresultPage, shopkey: string): Promise<boolean> {
  try {
    page.shop = await page.held.latest('shop', readReportShop(page.db, shopkey));
  } catch (error) {
    if (page.shop) tellFailure(page.messages, 'The shop did not load.', error);
    else console.warn('The shop did not load.', error);
    return false;
  }
  if (page.shop.offsetTime) page.autoBulkLoading = false;
  return true;
}
