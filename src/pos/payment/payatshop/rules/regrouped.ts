import type { Doc } from '#platform';
import { type BillDocket, isSameTable, type Order } from '#records';
import { isSameOrder, isUnpaid, listsOf } from '#records/bills';

/** Why a bill has to be made anew, as far as staff have to hear of it. */
export type GroupNews = 'joined' | 'changed';

/**
 * The orders that a bill is to be made of by now, unless it is made of just these. `found` are its own and others that may join them, as they
 * are stored: those at its table do, and with `joinsAll` those at other tables too.
 */
export function regrouped(
  docket: BillDocket,
  found: { id: string; data?: Order }[],
  joinsAll: boolean,
): { orders: Doc<Order>[]; news?: GroupNews } | undefined {
  const { orderkeyArr } = listsOf(docket);
  const isOwn = ({ id }: { id: string }) => orderkeyArr.includes(id);
  const orders = found
    .flatMap(({ id, data }) => (isUnpaid(data) ? { id, data } : []))
    .filter(order => isOwn(order) || joinsAll || isSameTable(order.data.detail.tableno, docket.detail.tableno));
  const isUnread = found.some(order => isOwn(order) && !order.data);
  if (!orders.length || isUnread) return undefined;
  if (!orders.every(isOwn)) return { orders, news: 'joined' };
  if (orders.length < orderkeyArr.length) return { orders };
  const lines = orders.flatMap(({ data }) => data.detail.item ?? []);
  return isSameOrder(lines, docket.detail.item) ? undefined : { orders, news: 'changed' };
}
