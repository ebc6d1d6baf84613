import { type Database, within } from '#platform';
import { type Order, orderPath, type PrinterSetting } from '#records';
import { joinedNews, onPaperAfter, onPaperBefore } from '#records/paper-news';
import type { PrintedOrder } from '../printables';
import { type DocketWays, linesNow, paperKey, untoldIn } from './as-it-stands';
import type { OwedPaper, OwedPapers } from './owed-papers';

/** The database does one thing after the other, and may be waiting for the server. */
const CACHE_PATIENCE_MS = 1000;

const changesSince = (handed: PrintedOrder, { lineChanges }: Order) =>
  (lineChanges?.ids ?? []).filter(change => !handed.lineChanges?.ids.includes(change)).length;

/** Nobody would hear that a till without a connection has printed what others have yet to print. So it leaves that to them. */
function withOwnPart(order: Order, key: string, papers: OwedPaper[]): Order {
  const isOwn = (lineId: string) => papers.some(({ news }) => !news?.about || news.about.includes(lineId));
  const own = Object.entries(order.onPaper?.[key] ?? {}).filter(([lineId]) => isOwn(lineId));
  return { ...order, onPaper: own.length ? { [key]: Object.fromEntries(own) } : undefined };
}

/**
 * What the kitchen has read of an order. As long as printers answer, every till knows: what was ordered was printed. Once a paper has to wait,
 * it stands in the order, and whoever reaches the printer first prints all that any till has for it.
 */
export class PaperTrail {
  /** The orders with a paper that had to wait. */
  private readonly late = new Set<string>();
  /** The papers that are printed, or about to be. */
  private readonly taken = new Set<string>();

  constructor(
    private readonly db: Database,
    private readonly owed: OwedPapers,
    private readonly ways: () => DocketWays,
  ) {}

  /** The order as it stands. The device knows at once what it has done itself; later, others may have changed the order unheard. */
  async orderOf({ order }: OwedPaper, isLate: boolean): Promise<Order | undefined> {
    if (!order.orderkey) return undefined;
    const path = orderPath(order.orderkey);
    const onServer = isLate && (await this.db.transactionNow(transaction => transaction.get(path)).catch(() => undefined));
    if (onServer) return onServer;
    const known = await within(CACHE_PATIENCE_MS, this.db.cached(path)).catch(() => undefined);
    // A live query may be a moment behind whoever has just changed the lines.
    return known && (changesSince(order, known) ? known : { ...known, detail: { ...known.detail, item: order.detail.item ?? [] } });
  }

  /** The same for a paper that is about to be printed, with the others that it tells along. From then on, other tills take them for read. */
  async take(paper: OwedPaper, together: OwedPaper[], isLate: boolean): Promise<Order | undefined> {
    for (const { id } of together) this.taken.add(id);
    const { orderkey } = paper.order;
    const latest = together[together.length - 1];
    const known = await this.orderOf(latest, isLate && !paper.news);
    const key = paperKey(paper.printer);
    if (!orderkey || !paper.news) return known;
    // A change is handed over as it was planned, and is then among those that the order has had.
    const hasChanged = known && changesSince(latest.order, known) > (latest.news?.isNew ? 0 : 1);
    if (!isLate && !hasChanged && !this.late.has(orderkey) && !known?.onPaper?.[key]) return known;
    this.late.add(orderkey);
    const stored = await this.change(orderkey, paper.printer, order =>
      onPaperAfter(untoldIn(together, order, this.ways()), linesNow(order), order.onPaper?.[key]),
    );
    if (stored) await this.owed.claim(paper, untoldIn(together, stored, this.ways()));
    return stored ?? (known && withOwnPart(known, key, together));
  }

  /** Whoever changes these orders on another till must know what their kitchen has not read. */
  async share(papers: OwedPaper[]) {
    const waiting = papers.filter(({ id, order }) => order.orderkey && !this.taken.has(id));
    for (const { order } of waiting) this.late.add(order.orderkey!);
    for (const paper of waiting)
      await this.change(paper.order.orderkey!, paper.printer, ({ onPaper }) => {
        // A later one believes that those before it have been read.
        const news = this.owed.newsLike(paper).flatMap(({ id, news }) => (news && !this.taken.has(id) ? news : []));
        return news.length ? onPaperBefore(news.reduce(joinedNews), onPaper?.[paperKey(paper.printer)]) : undefined;
      });
  }

  /** Gives the order as it was before. Nothing without a connection: then no other till hears of it, nor of what this one does. */
  private change(orderkey: string, printer: PrinterSetting, read: (order: Order) => ReturnType<typeof onPaperBefore> | undefined) {
    const path = orderPath(orderkey);
    return this.db
      .transactionNow(async transaction => {
        const order = await transaction.get(path);
        const onPaper = order && read(order);
        if (onPaper) transaction.update(path, { onPaper: { ...order.onPaper, [paperKey(printer)]: onPaper } });
        return order;
      })
      .catch(error => {
        console.warn('The other tills do not know what the kitchen has read.', error);
        return undefined;
      });
  }
}
