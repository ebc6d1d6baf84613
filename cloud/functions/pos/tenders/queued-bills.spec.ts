/*
 * Puts a bill with `queued` set into a project that already holds two orders and their payment,
 * lets the runner work, and reads back what has become of all three. The amounts belong together:
 * orders of 20 and 8, one cash payment of 28, and a bill whose payment names that same tender. The
 * tests share these records, so a changed amount or key shifts what several of them expect.
 */
import { expect, it } from 'vitest';
import { type Bill, DAY_MS, type Order, type PaymentCheck, type Tender } from '#records';
import { line, order } from '#testing/records';
import { projectWith } from '../../../services.fixture';

const [burger, cake] = [line({ menuname: 'Burger', total: 20 }), line({ menuname: 'Cake', total: 8 })];
const atTable = (orderno: string, ...item: Order['detail']['item']) => order({ state: 3, tableno: 5, orderno, item });
const taken = { orders: ['a', 'b'], entries: [{ type: 'Cash', received: 28 }], takenAt: new Date(), till: 'sam', bill: null };
const [docketA, docketB] = [atTable('301', burger), atTable('302', cake)];
/**
 * The orders are looked up by the lists in this docket, not by the same lists on the bill itself.
 */
const docket = { ...atTable('302', burger, cake), orderkeyArr: ['a', 'b'], ordernoArr: ['301', '302'], stateArr: [3, 3] };
const queued = {
  shopkey: 'cafe1',
  data: [{ item: docket.detail.item, subtotal: 28, total: 28, paydone: true, paid: [{ type: 'Cash', received: 28, tender: 't' }] }],
  tbldata: [docket],
  ...{ orderkeyArr: ['a', 'b'], ordernoArr: ['301', '302'], stateArr: [3, 3], createdDate: new Date(), queued: { clears: true } },
};
/**
 * A mark counts only with both fields: an order paid under another key is not this bill's.
 */
const byIt = { 'orderinfo.paid': 'paid', 'orderinfo.billKey': 'late' };
const byAnother = { 'orderinfo.paid': 'paid', 'orderinfo.billKey': 'other' };
const given = { refunds: { r1: { amount: 5, record: { result: 'APPROVED' }, at: new Date() } } };
const off = { off: { why: 'reversed', knew: [], at: new Date() } };

/**
 * Without `pays` the bill must be gone, and without `told` staff must have no message at all.
 */
interface Case {
  why: string;
  /** What has become of the orders and of the money. */
  a?: object;
  b?: object;
  tender?: object;
  pays?: true;
  told?: string;
  /** Where the money is. */
  on: string | null;
}
// Free money stays at null, and money that counts for no bill gets ''. With a second cake the
// orders come to 20 + 16 = 36 against 28 paid, and a refund of 5 leaves 23 of 28: either way an
// unmarked bill is refused.
it.each<Case>([
  { why: 'the marks of its till have arrived', a: byIt, b: byIt, tender: { bill: 'late' }, pays: true, on: 'late' },
  { why: 'they have yet to arrive, and nothing has changed', pays: true, on: 'late' },
  { why: 'an order has grown', b: { 'detail.item': [cake, cake] }, told: 'check it out again', on: null },
  { why: 'another till was paid for one order', a: byAnother, told: 'check it out again', on: null },
  { why: 'another till was paid for all', a: byAnother, b: byAnother, told: 'paid twice', on: expect.stringMatching(/^left-/) },
  { why: 'an order is of another shop', b: { 'detail.shopkey': 'bar' }, told: 'check it out again', on: null },
  { why: 'its money was taken off', tender: off, told: 'check it out again', on: '' },
  { why: 'some of it was given back', tender: given, told: 'check it out again', on: null },
  {
    ...{ why: 'some of it was given back, and the marks have arrived', pays: true, told: '$5.00 was taken off', on: 'late' },
    ...{ a: byIt, b: byIt, tender: { ...given, bill: 'late' } },
  },
])('a bill that was completed without a connection pays its orders only if it still can: $why', async each => {
  const { cloud, documents } = await projectWith({ 'order/a': docketA, 'order/b': docketB, 'list/cafe1/tenders/t': taken });
  const changes = { 'order/a': each.a, 'order/b': each.b, 'list/cafe1/tenders/t': each.tender };
  for (const [path, fields] of Object.entries(changes)) if (fields) documents.update(path, fields);
  documents.set('bill/late', queued);
  await cloud.runner.idle();

  const bill = documents.get<Bill>('bill/late');
  // `queued` is undefined for a settled bill and for a deleted one, so the first entry tells them
  // apart.
  expect([!!bill, bill?.queued, documents.get<Tender>('list/cafe1/tenders/t')?.bill]).toEqual([!!each.pays, undefined, each.on]);
  // A bill pays all its orders or none: where another till was paid for a alone, b must stay
  // without this key.
  expect(documents.get<Order>('order/b')!.orderinfo.billKey === 'late').toBe(!!each.pays);
  // 28 less the 5 given back is 23. A deleted bill falls back to 28, so this tests only bills that
  // were kept.
  expect(bill?.data[0].total ?? 28).toBe(each.pays && each.tender && 'refunds' in each.tender ? 23 : 28);
  // A refused bill is told under its own id, leftover money under its tender's. If both orders
  // were paid elsewhere, only the second may speak.
  const messages = ['late', 't'].flatMap(id => documents.get<PaymentCheck>(`list/cafe1/checks/${id}`)?.message ?? []);
  expect(messages).toEqual(each.told ? [expect.stringContaining(each.told)] : []);
});

it('a bill that was completed without a connection clears the table, also when its trigger was missed', async () => {
  const { cloud, documents, project } = await projectWith({ 'order/a': docketA, 'order/b': docketB, 'list/cafe1/tenders/t': taken });
  documents.set('list/cafe1', { status: 6 });
  // With `queued` null there is nothing to settle yet; only the update below makes the bill wait.
  documents.set('bill/late', { ...queued, queued: null });
  documents.update('bill/late', { queued: { clears: true } });
  await cloud.runner.advance(project, 30 * 60_000);
  expect(documents.get<Order>('order/b')).toMatchObject({ orderinfo: { paid: 'paid' }, detail: { state: 0, tableno: null } });
});

it('a bill that was completed without a connection frees the table of what was served before it arrived', async () => {
  const { cloud, documents } = await projectWith({
    'order/a': docketA,
    'order/b': docketB,
    'list/cafe1/tenders/t': { ...taken, bill: 'late' },
  });
  // Both orders carry the bill's marks, but only this one is done, so only its table is released.
  documents.update('order/a', { ...byIt, 'detail.state': 0 });
  documents.update('order/b', byIt);
  documents.set('bill/late', { ...queued, queued: { clears: false } });
  await cloud.runner.idle();
  expect(documents.get<Order>('order/a')!.detail).toMatchObject({ processdone: true, tableno: null, tablenowas: 5 });
  expect(documents.get<Order>('order/b')!.detail).toMatchObject({ state: 3, tableno: 5 });
});

it('a bill that was completed without a connection is of today at the latest, whatever its till takes for today', async () => {
  const { cloud, documents } = await projectWith({ 'order/a': docketA, 'order/b': docketB, 'list/cafe1/tenders/t': taken });
  // Twenty days ahead is replaced by the time of settling, which cannot be later than the check
  // below.
  documents.set('bill/late', { ...queued, createdDate: new Date(Date.now() + 20 * DAY_MS) });
  await cloud.runner.idle();
  const { queued: isWaiting, createdDate } = documents.get<Bill>('bill/late')!;
  expect([isWaiting, Number(createdDate) <= Date.now()]).toEqual([undefined, true]);
});
