import { isVoided, type MenuCategory, type Order, type OrderLine, OrderState, type PrinterSetting } from '#records';
import { type KnownLine, withLineIds } from '#records/line-changes/ids';
import { isNewsToKitchen, joinedNews, lineNamed, toldLines, type Untold, untoldBy } from '#records/paper-news';
import type { PrintedOrder } from '../printables';
import { linesFor } from '../printer-choice';
import type { OwedPaper } from './owed-papers';

/** What is written on a paper. */
export interface Wording {
  order: PrintedOrder;
  lines: OrderLine[];
  header?: string | null;
}

/** What a shop's settings say of its dockets. */
export interface DocketWays {
  categories: readonly MenuCategory[];
  /** The kitchen hears on paper of dishes that were cancelled. */
  cancels: boolean;
  /** It then sees the whole order. */
  entire: boolean;
}

/** Heads the paper when nothing is left of the order. */
export const CANCELLED = '[ CANCELLED ]';

/** Its entry in an order's `onPaper`. */
export const paperKey = ({ name, ip }: PrinterSetting) => `${name}@${ip}`;

/** With its place, number and notes as they are by now, and with the preparing time that it was handed over with. */
function renewed(handed: PrintedOrder, stored: Order | undefined): PrintedOrder {
  if (!stored) return handed;
  const { orderinfo, detail } = stored;
  return {
    orderinfo: { ...handed.orderinfo, ...orderinfo, orderno: orderinfo.orderno || handed.orderinfo.orderno },
    detail: { ...detail, ...handed.news?.place, cooktime: handed.detail.cooktime ?? detail.cooktime },
  };
}

const isOff = ({ detail }: PrintedOrder) => detail.state === OrderState.cancelled || isVoided(detail.shopkey);

export const linesNow = (order: PrintedOrder): KnownLine[] =>
  withLineIds(order.detail.item ?? []).map(line => (isOff(order) ? { ...line, canceled: line.canceled || true } : line));

/** All that a printer is still to be told of an order by the papers that wait for it, oldest first. `stored` is the order as it stands. */
export function untoldIn(papers: readonly OwedPaper[], stored: Order | undefined, { cancels }: DocketWays): Untold {
  const own = papers.flatMap(({ news }) => news ?? []).reduce(joinedNews);
  const known = stored?.onPaper?.[paperKey(papers[0].printer)];
  if (!known) return own;
  const shared = { ...untoldBy(known), cancels };
  return papers.some(({ isClaimed }) => isClaimed) ? joinedNews(own, shared) : joinedNews(shared, own);
}

/** What is left of a line that was asked for, in as many units at most. */
const standing = ({ lineId, quantity }: OrderLine, now: readonly OrderLine[]) =>
  now.filter(line => line.lineId === lineId && !line.canceled).map(line => ({ ...line, quantity: Math.min(quantity, line.quantity) }));

/**
 * Dishes of a first docket that still waits, cancelled since. Another till takes that docket for printed, so if it has changed them, the kitchen
 * has read of them. In doubt they are struck out: nobody is to cook them.
 */
function changedBefore([{ news, order }]: readonly OwedPaper[], now: readonly KnownLine[]) {
  const handed = (news?.isNew && order.detail.item) || [];
  const isChanged = (line: KnownLine) => handed.some(was => was.lineId === line.lineId && isNewsToKitchen(was, line));
  return now.filter(line => line.canceled && isChanged(line)).map(line => ({ ...line, canceled: undefined }));
}

/** One paper for all those that wait, or for the one that somebody has asked for. Nothing when there is nothing left to say. */
export function wordingOf(papers: readonly OwedPaper[], stored: Order | undefined, ways: DocketWays): Wording | undefined {
  const latest = papers[papers.length - 1];
  const order = renewed(latest.order, stored);
  const now = linesNow(order);
  if (!latest.news) {
    // Whoever asks for an order that is cancelled already wants to see it.
    const mayHaveGone = (line: OrderLine) => stored && !isOff(latest.order) && !line.canceled && line.lineId;
    const lines = latest.lines.flatMap(line => (mayHaveGone(line) ? standing(line, now) : line));
    return lines.length ? { order, lines, header: latest.header } : undefined;
  }
  const taken = (item: readonly OrderLine[]) => linesFor(latest.printer, { orderinfo: {}, detail: { item: [...item] } }, ways.categories);
  const untold = untoldIn(papers, stored, ways);
  // An order that was cancelled is shown whole. Of one that stands after all, a cook would take the other dishes for new.
  const along = ways.entire || now.every(({ canceled }) => canceled) ? untold.along : undefined;
  const read = untold.cancels
    ? [...untold.read, ...changedBefore(papers, now).filter(line => !lineNamed(untold.read, line.lineId))]
    : untold.read;
  const lines = toldLines({ ...untold, along, read: taken(read) }, taken(now));
  const isNote = papers.some(paper => !paper.lines.length) && !!order.orderinfo.comment;
  if (!lines.length && !isNote) return undefined;
  // It may be the order's first docket, which another till could not print.
  const isFirst = !untold.read.length && now.every(({ lineId }) => !untold.about || untold.about.includes(lineId));
  const isPart = latest.header === CANCELLED && now.some(({ canceled }) => !canceled);
  return { order, lines, header: isFirst ? undefined : isPart ? '[ UPDATED ]' : latest.header };
}
