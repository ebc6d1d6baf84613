// The history's live queries: one for each business day in the list, and one for the search.
import { type Doc, keepWatching, type QueryResult } from '#platform';
import { addDays, type Bill, billsPath, businessDay, businessDayOn, type Condition, toDate, voidedShopkey } from '#records';
import type { HistoryPage } from './history.page';
import { type HistoryRow, historyRow } from './rows';

/** After an empty day, so many earlier ones are tried. */
const DAYS_TRIED = 5;

/** A bill that has not changed keeps its row, and so is not drawn again. */
const known = new WeakMap<Doc<Bill>, HistoryRow>();
const rowsOf = (docs: Doc<Bill>[]) => docs.map(doc => known.get(doc) ?? known.set(doc, historyRow(doc)).get(doc)!);

/** Follows the day of `page.start`. While days are empty, it goes on to `earlierDays` more. */
export function followDay(page: HistoryPage, earlierDays = DAYS_TRIED) {
  const { start, end } = businessDayOn(page.start, page.resettime);
  const where: Condition<Bill>[] = [
    page.seesVoid ? ['shopkey', 'in', [page.shopkey, voidedShopkey(page.shopkey)]] : ['shopkey', '==', page.shopkey],
    ['createdDate', '>=', start],
    ['createdDate', '<', end],
  ];
  let isAwaited = true;
  const failed = () => isAwaited && endLoad(page, true);
  const next = ({ docs, fromCache }: QueryResult<Bill>) => {
    page.days.set(start.getTime(), rowsOf(docs));
    page.snapwork();
    if (!docs.length && fromCache) return failed();
    if (!isAwaited) return;
    isAwaited = false;
    endLoad(page, false);
    if (!docs.length) passEmptyDay(page, earlierDays);
  };
  page.loadingmore = true;
  page.feeds.open(`day ${start.getTime()}`, () =>
    keepWatching(page.db, { collection: billsPath, where, orderBy: [['createdDate', 'desc']] }, { next, failed }),
  );
}

function passEmptyDay(page: HistoryPage, earlierDays: number) {
  if (page.targetDate || page.searchbynumber) return page.presentToast('No data found');
  if (!earlierDays) return page.presentToast(`Searched by ${page.start.toDateString()}`);
  page.start = addDays(page.start, -1);
  followDay(page, earlierDays - 1);
}

export function followSearch(page: HistoryPage, orderno: string) {
  const where: Condition<Bill>[] = [['ordernoArr', 'array-contains', orderno]];
  if (!page.gv.user?.admin) where.push(['shopkey', '==', page.shopkey]);
  const paidAt = ({ billdata }: HistoryRow) => toDate(billdata.createdDate) ?? new Date();
  const next = ({ docs, fromCache }: QueryResult<Bill>) => {
    page.found = rowsOf(docs).sort((a, b) => +paidAt(b) - +paidAt(a));
    // "Load More" goes on from the oldest that was found.
    if (docs.length) page.start = businessDay(paidAt(page.found.at(-1)!), page.resettime).start;
    page.snapwork();
    endLoad(page, fromCache && !docs.length);
  };
  page.loadingmore = true;
  page.feeds.open('search', () => keepWatching(page.db, { collection: billsPath, where }, { next, failed: () => endLoad(page, true) }));
}

function endLoad(page: HistoryPage, hasFailed: boolean) {
  page.loadingmore = false;
  page.hasFailed = hasFailed;
}
