// What the table has ordered today and not yet settled.
import { Held } from '#platform';
import { type Docket, followOrders } from '#pos/orders/day';
import { type BusinessDay, type Order, type OrderLine, seatOf } from '#records';
import { mergedLines } from '#records/lines';
import { linesTotal, platesTotal } from '#records/sale';
import { showAttractScreen } from './attract/switching';
import { clearCart } from './cart';
import type { ClienttabletPage } from './clienttablet.page';

interface TableSummary {
  lines: OrderLine[];
  /** With the plates; 0 once the newest order is paid. */
  total: number;
}

/** Opened anew for each business day. */
export function getOrder(page: ClienttabletPage, table: number) {
  const { db, shopkey } = page;
  page.held.open('orders', () => {
    const held = new Held();
    const followDay = (day: BusinessDay) => {
      page.data.set([]);
      const wanted = { shopkey, table, day, ongoingOnly: true };
      held.open('query', () => followOrders(db, wanted, { next: ({ dockets, fromCache }) => takeOrders(page, dockets, fromCache) }));
    };
    held.open('day', () => page.runningDay.follow(page.shop().resettime, followDay));
    return () => held.releaseAll();
  });
}

function takeOrders(page: ClienttabletPage, dockets: Docket[], fromCache: boolean) {
  // An order that the server never had is no sign that the guests have paid, nor is what the device merely remembers.
  const isSeated = (docket: Docket) => seatOf(docket) !== null;
  const hasLeft = page.data().some(docket => !docket.pending && isSeated(docket)) && !dockets.some(isSeated);
  if (hasLeft && fromCache) return;
  page.data.set(dockets.toReversed());
  if (!dockets.length && page.paneldisplaytype === 'summary') page.switchPanel('history');
  if (!hasLeft) return;
  clearCart(page);
  page.switchPanel('history');
  showAttractScreen(page);
}

/** The lines of all orders, which come newest first: merged, by the shop's categories and then by name. */
export function summaryOf(orders: readonly Order[]): TableSummary | undefined {
  const [newest] = orders;
  if (!newest) return undefined;
  const lines = mergedLines(orders.flatMap(({ detail }) => detail.item));
  const categories = newest.detail.shopcatelist?.map(({ name }) => name);
  if (categories) {
    const rank = ({ category = '' }: OrderLine) => (categories.includes(category) ? categories.indexOf(category) : categories.length);
    lines.sort((a, b) => rank(a) - rank(b) || String(a.menuname).localeCompare(b.menuname));
  }
  return { lines, total: newest.orderinfo.paid ? 0 : linesTotal(lines) + platesTotal(lines) };
}
