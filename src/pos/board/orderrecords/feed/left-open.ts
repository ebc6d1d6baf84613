import { isPaid, LONGEST_COOKING_MS, type Order, OrderState, seatOf, toDate } from '#records';

/** A shop that never marks its orders as done leaves hundreds, and would not read them. */
const MOST_TOLD = 10;

/** What was ordered before the new day began, and somebody still has to see to: it waits for its food, or has not paid. */
export function leftOpen(orders: Order[], newDay: Date, now: Date): Order[] {
  const placed = ({ orderinfo }: Order) => Number(toDate(orderinfo.orderdate));
  const isRecent = (order: Order) => Number(now) - placed(order) < LONGEST_COOKING_MS;
  const open = orders.filter(order => placed(order) < Number(newDay) && (isWaiting(order, isRecent(order)) || owes(order)));
  if (open.length <= MOST_TOLD) return open;

  const pressing = open.filter(order => (isWaiting(order, true) && isRecent(order)) || (owes(order) && seatOf(order) !== null));
  // In the morning nobody sits there any more, and a shop with so many marks no payments.
  const isMorning = Number(now) - Number(newDay) > LONGEST_COOKING_MS;
  return pressing.length > MOST_TOLD && isMorning ? [] : pressing;
}

/** What has been ready for longer was fetched, though nobody has said so. */
const isWaiting = ({ detail }: Order, isRecent: boolean) =>
  (detail.state ?? OrderState.new) > OrderState.done && (detail.state !== OrderState.ready || isRecent);

/** Many shops take the money for takeaways at a till of their own. */
const owes = (order: Order) => order.orderinfo.pickup === 'dinein' && order.detail.state !== OrderState.cancelled && !isPaid(order);
