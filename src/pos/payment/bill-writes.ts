// What a payment writes to its bill, and how a change is told apart from those of other tills.
import { serverTime, type Writes } from '#platform';
import { type Bill, type Changes, type Order, orderPath, OrderState, randomKey, tenderPath, type Written } from '#records';
import { listsOf, type Payment, paymentFields } from '#records/bills';

const paydateOf = ({ paidAt }: Payment) => paidAt ?? serverTime();

export const tenderPaths = ({ tenders = [], tbldata: [{ detail }] }: Payment) => tenders.map(id => tenderPath(detail.shopkey, id));

/** Marks the orders as paid, and puts the tenders on their bill, as money must not be found twice. */
export function updateEachOrderPayInfo(writes: Writes, payment: Payment, orders: (Order | undefined)[], isQueued = false) {
  for (const [at, order] of orders.entries()) {
    if (!order) continue;
    const marks = paymentFields(payment, order, paydateOf(payment));
    writes.update(orderPath(listsOf(payment.tbldata[0]).orderkeyArr[at]), isQueued ? marksInTurn(order, marks) : marks);
  }
  for (const path of tenderPaths(payment)) writes.update(path, { bill: payment.billKey });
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
const marksInTurn = (order: Order, marks: Changes<Order>): Changes<Order> => ({
  ...marks,
  ...inTurn(order),
  ...('detail.processdone' in marks && { queuedMove: { from: order.detail.state, time: serverTime() } }),
});
