/*
 * Stores an order, the bill that paid it and the document of that payment, then changes the
 * payment or the bill as a till or a bank's answer would. The change sets off the functions, so
 * each test waits until the runner is idle before it reads what became of the documents. Bill,
 * order and payment have to agree afterwards, and staff get a check only where a test expects one.
 */
import { expect, it } from 'vitest';
import type { Bill, Order, PaymentCheck, Tender } from '#records';
import { order } from '#testing/records';
import { projectWith } from '../../../services.fixture';

const at = new Date();
const refund = (refundKey: string, amount: number) => ({
  amount,
  record: { result: 'APPROVED', transactionAmount: amount, refundKey },
  at,
});
const entry = { type: 'Cash', received: 30, tender: 't' };
const earlier = { ...entry, refunded: 5, refundRecord: [{ result: 'APPROVED', transactionAmount: 5, refundKey: 'r0' }] };
/**
 * Names no payment document, so the case that uses it on the bill stores that document as
 * `b1-0-0`, which begins with the bill's key.
 */
const { tender: _tender, ...older } = entry;
/**
 * `knew` lists what the reversal had seen. `r2` is not in it, so that refund outweighs the
 * reversal: 30 - 10 = 20, and the order stays paid.
 */
const off = { why: 'reversed', knew: ['r1', 'b1'], at };
/**
 * Together 50 × 0.1 = $5, so a bill that followed them would show 25 instead of 30. The inner `at`
 * is only the index; `refund` still takes the date.
 */
const many = Object.fromEntries(Array.from({ length: 50 }, (_, at) => [`r${at}`, refund(`r${at}`, 0.1)]));

/** Fish for $30, which has been paid, and the document of that payment. */
function billed(paid: object[], tenderPath = 'list/cafe1/tenders/t') {
  const placed = order({
    state: 0,
    orderno: '301',
    orderinfo: { pickup: 'dinein', paid: 'paid', billKey: 'b1' },
    detail: { tablenowas: 7, processdone: true },
  });
  const item = [{ menuname: 'Fish', menuprice: 30, quantity: 1, total: 30 }];
  return projectWith({
    'order/a': placed,
    'bill/b1': {
      shopkey: 'cafe1',
      orderkeyArr: ['a'],
      ordernoArr: ['301'],
      tbldata: [placed],
      data: [{ item, subtotal: 30, total: 30, paid }],
    },
    [tenderPath]: { orders: ['a'], entries: [older], takenAt: at, till: 'sam', bill: 'b1' },
  });
}

// `total` is what the bill then shows, `given` the order's `refundamount`. Two refunds of 20 stop
// at the 30 that were paid, and 5 already on the bill plus 10 make 15.
it.each<{ why: string; paid?: object[]; id?: string; facts: object; shopkey?: string; total: number; given?: number; isOpen?: true }>([
  { why: 'what is given back', facts: { refunds: { r1: refund('r1', 10) } }, total: 20, given: 10 },
  { why: 'no more than was paid', facts: { refunds: { r1: refund('r1', 20), r2: refund('r2', 20) } }, total: 0, given: 30 },
  { why: 'what it knew before its payment did', paid: [earlier], facts: { refunds: { r1: refund('r1', 10) } }, total: 15, given: 15 },
  { why: 'a refund of an older payment', paid: [older], id: 'b1-0-0', facts: { refunds: { r1: refund('r1', 10) } }, total: 20, given: 10 },
  { why: 'a reversal, and its orders are to be paid again', facts: { off }, total: 30, isOpen: true },
  { why: 'a reversal only if that arrived before a refund', facts: { off, refunds: { r2: refund('r2', 10) } }, total: 20, given: 10 },
  {
    why: 'nothing that would take seconds',
    paid: [{ ...entry, adjustkey: Array(10_000).fill('fee') }],
    facts: { refunds: many },
    total: 30,
  },
  { why: "nothing of another shop's payment", shopkey: 'bar', facts: { refunds: { r1: refund('r1', 10) } }, total: 30 },
])('a stored bill follows $why', async ({ paid = [entry], id = 't', facts, shopkey = 'cafe1', total, given, isOpen }) => {
  const { cloud, documents } = await billed(paid, `list/${shopkey}/tenders/${id}`);
  documents.update(`list/${shopkey}/tenders/${id}`, { ...facts, news: true });
  await cloud.runner.idle();
  expect(documents.get<Bill>('bill/b1')?.data[0].total).toBe(total);
  // The mark stays only where the bill was left alone: too much to work through, or another shop's
  // payment. A reversal also leaves the total at 30, but clears it.
  expect(documents.get<Tender>(`list/${shopkey}/tenders/${id}`)?.news).toBe(total === 30 && !isOpen ? true : undefined);
  const { orderinfo, detail } = documents.get<Order>('order/a')!;
  expect([orderinfo.refundamount || undefined, orderinfo.paid]).toEqual([given, isOpen ? null : 'paid']);
  expect(detail).toMatchObject(isOpen ? { tableno: 7, processdone: null } : { processdone: true });
});

it('tells staff that guests may owe money again only when its till did not know that they had paid', async () => {
  const { cloud, documents } = await billed([earlier]);
  const messages = async (refunds: object) => {
    documents.update('list/cafe1/tenders/t', { refunds, news: true });
    await cloud.runner.idle();
    return documents.list<PaymentCheck>({ collection: 'list/cafe1/checks' }).map(({ data }) => data.message);
  };
  const known = { r0: refund('r0', 5), r1: { ...refund('r1', 10), bill: 'b1' } };
  // The bill already has `r0`, and `r1` names the bill itself, so neither is news to the till.
  expect(await messages(known)).toEqual([]);
  expect(await messages({ ...known, r2: refund('r2', 3) })).toEqual([expect.stringContaining('$3.00 was taken off #301')]);
});

it.each([[], null])('puts its money back on a stored bill whose parts are lost (%j), and asks staff to look', async data => {
  const { cloud, documents } = await billed([entry]);
  documents.merge('bill/b1', { data });
  await cloud.runner.idle();
  // The payment's own entry has no `tender`; the one put back on the bill does.
  expect(documents.get<Bill>('bill/b1')?.data).toMatchObject([{ paid: [entry], paidonbill: 30 }]);
  expect(documents.list({ collection: 'list/cafe1/checks' })).toHaveLength(1);
});
