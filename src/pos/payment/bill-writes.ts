// What a payment writes to its bill, and how a change is told apart from those of other tills.
import { serverTime, type Writes } from '#platform';
import { type Bill, type Changes, type Order, orderPath, OrderState, randomKey, tenderPath, type Written } from '#records';
import { type BillContent, listsOf, type Payment } from '#records/bills';
import { haveSamePayments } from '#records/tenders';

const NO_SUCH_REVISION = 'missed';

export const paydateOf = ({ paidAt }: Payment) => paidAt ?? serverTime();

/** Names a change that is queued. It is turned away unless the stored bill is still the `known` one, and that the one `before` it. */
export const revisionAfter = (known: Bill | undefined, before: Partial<BillContent> | undefined) => {
  const isMadeOf = !known?.data || !before?.data || haveSamePayments(known.data, before.data);
  return { id: randomKey(), after: isMadeOf ? (known?.revision?.id ?? null) : NO_SUCH_REVISION };
};

export const tenderPaths = ({ tenders = [], tbldata: [{ detail }] }: Payment) => tenders.map(id => tenderPath(detail.shopkey, id));

/** In the write of the bill that they are on, as money must not be found twice. */
export function markTenders(writes: Writes, payment: Payment) {
  for (const path of tenderPaths(payment)) writes.update(path, { bill: payment.billKey });
}

/** Marks the orders as paid, and puts the tenders on their bill. */
export function writeMarks(writes: Writes, payment: Payment, orders: (Order | undefined)[], marksOf: (order: Order) => Changes<Order>) {
  const { tbldata } = payment;
  for (const [at, order] of orders.entries()) if (order) writes.update(orderPath(listsOf(tbldata[0]).orderkeyArr[at]), marksOf(order));
  markTenders(writes, payment);
}

export function billOf(payment: Payment): Written<Bill> {
  const { data, tbldata } = payment;
  const shopkey = tbldata[0].detail.shopkey;
  // Paid anew, it refuses a void that has missed that.
  const revision = payment.paidAt && { id: randomKey() };
  return { data, shopkey, tbldata, createdDate: paydateOf(payment), ...listsOf(tbldata[0]), ...(revision && { revision }) };
}

/** Has the access rules treat a write as a queued change of the order's lines: it must have missed neither another nor a payment. */
export function inTurn({ lineChanges, orderinfo, detail }: Order): Changes<Order> {
  if (detail.state === OrderState.cancelled) return {};
  const ids = [...(lineChanges?.ids ?? []), randomKey()];
  return { lineChanges: { ids, time: serverTime(), queued: true, allowPaid: !!orderinfo.paid } };
}

/** What ends an order must know that it is not being cooked. */
export const marksInTurn = (order: Order, marks: Changes<Order>): Changes<Order> => ({
  ...marks,
  ...inTurn(order),
  ...('detail.processdone' in marks && { queuedMove: { from: order.detail.state, time: serverTime() } }),
});
