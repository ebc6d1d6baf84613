// The buffet that staff have opened to a table. Whoever comes after its guests would eat from it for nothing.
import { docIn, flexGroupsPath, hasBuffet, HOUR_MS, type Order, OrderState, seatOf, type Stamp, tableNumber, toDate } from '#records';
import type { Transaction } from '../../documents';
import type { Resources } from '../../function';
import { type Departure, goneFromTable, hasBecome, isLater, openAtTable } from './seating';

/**
 * Guests who pay for their buffet so soon after it was opened have yet to eat, as have those for whom it is opened so soon after they have
 * ordered it. Whoever pays later is leaving.
 */
export const LONGEST_ENTRY_MS = HOUR_MS / 2;
/** Whoever has paid that long ago is leaving too: staff clear tables by marking the seats as served. */
const LONGEST_SEATING_MS = HOUR_MS;
/** Where an order leaves its table as it is paid, the payment alone tells whether guests have come or are leaving. */
const SHORTEST_MEAL_MS = HOUR_MS / 6;

/** Whether guests have only just paid for their buffet, as they came in. */
export async function hasYetToEat({ shopkey, table }: Departure, before: Order, after: Order, { documents, now }: Resources) {
  const buffet = await documents.get(docIn(flexGroupsPath(shopkey), table));
  const times = [buffet?.openedDate, before.orderinfo?.orderdate, before.orderinfo?.paydate, after.orderinfo?.paydate];
  const [opened, ordered, paidBefore, paid] = times.map(time => Number(toDate(time)));
  const paysNow = !paidBefore;
  const payment = paysNow ? paid : paidBefore;
  if (!hasBuffet(buffet, now) || !(Number(now) - payment < LONGEST_SEATING_MS)) return false;
  const entry = payment < opened ? opened - ordered : payment - opened;
  return paysNow ? entry < SHORTEST_MEAL_MS : hasBecome(OrderState.done, before, after) && entry < LONGEST_ENTRY_MS;
}

/** A buffet ends with the last order that pays for it, if that is cancelled. Tells whether it goes on. */
export async function keepPaidBuffet(cancelled: Order, { documents, now }: Resources): Promise<boolean> {
  const { shopkey, tablenowas } = cancelled.detail;
  const table = seatOf(cancelled) ?? tableNumber(tablenowas);
  if (table === null) return false;
  const path = docIn(flexGroupsPath(shopkey), table);
  // None is open for longer.
  const since = new Date(now.getTime() - 12 * HOUR_MS);
  return documents.transaction(async transaction => {
    const buffet = await transaction.get(path);
    if (!hasBuffet(buffet, now)) return false;
    // Some staff take the money first.
    const begin = Number(toDate(buffet?.openedDate) ?? 0) - LONGEST_ENTRY_MS;
    const paysForIt = (order: Order) => {
      const { paid, paydate, orderdate, ordertotal } = order.orderinfo;
      if (!paid) return seatOf(order) !== null;
      return order.detail.state !== OrderState.cancelled && ordertotal > 0 && Number(toDate(paydate ?? orderdate)) >= begin;
    };
    const open = await transaction.list(openAtTable(shopkey, table, since));
    const others = [...open, ...(await transaction.list(goneFromTable(shopkey, table, since)))];
    const hasOther = others.some(({ data }) => paysForIt(data));
    const comesOnTop = isExtra(cancelled, buffet?.openedDate);
    if (!hasOther && !comesOnTop && paysForIt(cancelled)) transaction.delete(path);
    return hasOther || comesOnTop;
  });
}

/** The buffet's price is offered to guests only before it is opened. What they order later, such as a drink, does not pay for it. */
export const isExtra = ({ orderinfo: { customerorder, orderdate } }: Order, openedDate: Stamp | Date | undefined) =>
  customerorder !== false && Number(toDate(orderdate)) > Number(toDate(openedDate));

export async function endBuffet(transaction: Transaction, { shopkey, table, leftAfter }: Departure) {
  const path = docIn(flexGroupsPath(shopkey), table);
  const buffet = await transaction.get(path);
  return () => isLater(buffet?.openedDate, leftAfter) || transaction.delete(path);
}
