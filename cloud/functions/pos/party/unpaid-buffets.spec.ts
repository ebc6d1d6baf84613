/*
 * Runs the closing trigger and the ten-minute job together against stored documents. Each case
 * stores a buffet at table 5 with its orders and a bill, deletes the buffet so that its closing is
 * noted, then moves the clock on and compares the messages to staff.
 */
import { expect, it } from 'vitest';
import { checksPath, type TableCell } from '#records';
import { line, order, shop } from '#testing/records';
import { projectWith } from '../../../services.fixture';

/**
 * Far enough back that rounds at 20 and 30 minutes fall between opening and closing, as only those
 * count as rounds.
 */
const opened = new Date(Date.now() - 80 * 60_000);
/**
 * Uses the shop's own zone, so the expected text does not depend on the machine's.
 */
const clock = (date: Date) => date.toLocaleTimeString('en-AU', { timeZone: 'Australia/Perth', hour: 'numeric', minute: '2-digit' });

/** So many minutes after table 5 got its buffet. */
const at = (minutes: number, price: number, detail: object = {}, orderinfo: object = {}) =>
  order({
    tableno: 5,
    item: [line({ menuprice: price })],
    orderdate: new Date(Number(opened) + minutes * 60_000) as never,
    orderinfo: { pickup: 'dinein', ...orderinfo },
    detail,
  });
/**
 * Such an order is found by its former table, and no longer shows that guests still sit there.
 */
const left = { tableno: null, tablenowas: 5, processdone: true };
/**
 * Costs nothing itself, so only its bill can show a payment: 196 there silences the message, 0
 * does not.
 */
const round = at(20, 0, left, { paid: 'paid', billKey: 'b' });
const bill = (total: number) => ({ shopkey: 'cafe1', data: [{ item: [], subtotal: total, total }], tbldata: [] });

// Without `isTold` no message may come. In "sit on", the order at 30 minutes still stands at table
// 5, so the job puts the note back and waits.
it.each<{ isTold?: boolean; who: string; orders?: object[]; billed?: number; cameFrom?: number }>([
  { isTold: true, who: 'have bought no seats', orders: [round] },
  { isTold: true, who: 'were let go without a bill', orders: [at(20, 0, left)] },
  { isTold: true, who: 'follow others who had paid', orders: [round, at(-40, 49, left)] },
  { isTold: true, who: 'had their seats cancelled', orders: [round, at(1, 49, { ...left, state: -1 })] },
  { who: 'sit on', orders: [round, at(30, 0)] },
  { who: 'have ordered nothing' },
  { who: 'had paid as they came in', orders: [round, at(-10, 49, left)] },
  { who: 'had paid at the door', orders: [round, at(-10, 49, { tableno: null })] },
  { who: 'had paid at their former table', orders: [round, at(1, 49, { ...left, tablenowas: 7 }, { customerorder: false })], cameFrom: 7 },
  { who: 'have seats on their bill alone', orders: [round], billed: 196 },
  { isTold: true, who: 'have only had free rounds put down as paid by phone', orders: [at(20, 0, left, { paid: 'app-paid' })] },
  { isTold: true, who: 'have paid for a drink alone', orders: [round, at(20, 5, left, { paid: 'app-paid' })] },
  { who: 'order and pay by phone', orders: [at(-1, 49, left, { paid: 'app-paid' }), at(20, 0, left, { paid: 'app-paid' })] },
])('tells staff of a buffet whose guests $who: $isTold', async ({ isTold, orders = [], billed = 0, cameFrom }) => {
  const gridSet = [{ tblno: 5, name: 'Terrace', type: 'rect' } as TableCell];
  const { cloud, project, documents } = await projectWith({
    'list/cafe1': shop({ timeZoneId: 'Australia/Perth', gridSet }),
    'list/cafe1/flexgroupcat/5': { open: true, openedDate: opened, cameFrom },
    'bill/b': bill(billed),
    ...Object.fromEntries(orders.map((data, index) => [`order/${index}`, data])),
  });
  // The trigger must have written its note before the clock advances, or the job finds nothing to
  // judge.
  documents.delete('list/cafe1/flexgroupcat/5');
  await cloud.runner.idle();
  const closed = clock(new Date());
  await cloud.runner.advance(project, 10 * 60_000);
  const told = documents.list({ collection: checksPath('cafe1') }).map(({ data }) => data.message);
  expect(told).toEqual(isTold ? [`Terrace had its buffet from ${clock(opened)} to ${closed}, and nothing was paid there.`] : []);
});
