// What a payment writes to its bill, and how a change is told apart from those of other tills.
import { serverTime, type Transaction, type Writes } from '#platform';
import { type Bill, billPath, type Changes, type Order, orderPath, OrderState, randomKey, tenderPath, type Written } from '#records';
import { type BillContent, listsOf, type OrderLists, type Payment } from '#records/bills';
import { haveSamePayments } from '#records/tenders';
import { dropCashOuts } from './cash-outs';

const NO_SUCH_REVISION = 'missed';

export const paydateOf = ({ paidAt }: Payment) => paidAt ?? serverTime();

/** The stored bill, with the payments of those that go into it. Another till may have taken these in already, and nobody may delete what is gone. */
export async function readStored(
  transaction: Transaction,
  { billKey, absorbs = [] }: Payment,
): Promise<{ stored?: Bill; absorbs: string[] }> {
  const [bill, ...others] = await Promise.all([billKey, ...absorbs].map(id => transaction.get(billPath(id))));
  const stored = bill && { ...bill, data: [bill, ...others].flatMap(other => other?.data ?? []) };
  return { stored, absorbs: absorbs.filter((_, at) => others[at]) };
}

/** The names of all changes to a bill's payments. */
export const changesIn = (bill: Bill | undefined) => (bill?.revision ? [...(bill.revision.holds ?? []), bill.revision.id] : []);

/** Names a change that is queued. It is turned away unless the stored bill is still the `known` one, and that the one `before` it. */
export const revisionAfter = (known: Bill | undefined, before: Partial<BillContent> | undefined) => {
  const isMadeOf = !known?.data || !before?.data || haveSamePayments(known.data, before.data);
  return { id: randomKey(), after: isMadeOf ? (known?.revision?.id ?? null) : NO_SUCH_REVISION, holds: changesIn(known) };
};

/** Of a change that a transaction makes. By another name: what was queued after a refused write has missed the other till's change too. */
export const revisionOn = (stored: Bill | undefined, made: Bill['revision']) => ({
  id: randomKey(),
  holds: [...changesIn(stored), ...(made ? [made.id] : [])],
});

const listsIn = ({ orderkeyArr = [], ordernoArr = [], stateArr = [] }: Partial<Bill> = {}): OrderLists => ({
  orderkeyArr,
  ordernoArr,
  stateArr,
});

/** What was taken for more orders than the bill has is found by all of them. */
const widest = (...lists: OrderLists[]) =>
  lists.reduce((one, other) => (one.orderkeyArr.every(orderkey => other.orderkeyArr.includes(orderkey)) ? other : one));

/** `stored` is the bill that is written over, as far as it is known. */
export function writeAmendment(writes: Writes, amendment: Payment, { data, tbldata }: BillContent = amendment, stored?: Bill) {
  const { billKey, before, absorbs, isAnew, revision } = amendment;
  const [own, billed] = [amendment, { tbldata }].map(({ tbldata: [docket] }) => listsOf(docket));
  const lists = isAnew && widest(billed, own, listsIn(stored));
  writes.update(billPath(billKey), { data, tbldata, updatedDate: serverTime(), revision, ...lists });
  for (const id of absorbs ?? []) writes.delete(billPath(id));
  markTenders(writes, amendment);
  dropCashOuts(writes, tbldata[0].detail.shopkey, before?.data, data);
}

export const tenderPaths = ({ tenders = [], tbldata: [{ detail }] }: Payment) => tenders.map(id => tenderPath(detail.shopkey, id));

/** In the write of the bill that they are on, as money must not be found twice. */
export function markTenders(writes: Writes, payment: Payment) {
  for (const path of tenderPaths(payment)) writes.update(path, { bill: payment.billKey });
}

/** Marks the orders as paid, and puts the tenders on their bill. One that was stored before it was complete becomes a sale of that day. */
export function writeMarks(writes: Writes, payment: Payment, orders: (Order | undefined)[], marksOf: (order: Order) => Changes<Order>) {
  const { billKey, before, tbldata } = payment;
  for (const [at, order] of orders.entries()) if (order) writes.update(orderPath(listsOf(tbldata[0]).orderkeyArr[at]), marksOf(order));
  markTenders(writes, payment);
  if (before) writes.update(billPath(billKey), { createdDate: paydateOf(payment) });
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
