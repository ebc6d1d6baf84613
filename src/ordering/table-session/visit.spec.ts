/*
 * Checks the rules that decide how long a table visit lasts, which orders belong to it, when it is
 * settled and where its guests now sit. Most cases feed plain orders and a fixed time to the pure
 * functions of `visit`, so they need no device or clock. The last case runs `TableSessions` on a
 * test device, because there the order of reads and writes matters.
 */
import { expect, it } from 'vitest';
import type { Order } from '#records';
import { deviceOn, line, order, projectWith } from '#testing';
import { TableSessions } from './table-sessions';
import { hasOrderedFrom, isAllSettled, movedTo, visitStateOf, withOrder } from './visit';

const now = new Date('2026-03-06T20:00');
/**
 * Negative minutes give a time ahead of `now`, as when a device's clock was set back.
 */
const ago = (minutes: number) => now.getTime() - minutes * 60_000;
const placed = (orderno: string) => ({ id: `id${orderno}`, data: order({ orderno }) });
const byTime = { tableOrderAutoExpire: true };

// The limits are exceeded only by more than the full hours, so the cases lie a minute either side:
// 179 minutes is under the usual 3 hours, 181 is over. The restore limit is tested first, so 361
// minutes is past 6 hours and "restored", but with `autoRestoreTime` 8 it is still only "expired".
// Without `tableOrderAutoExpire`, 300 minutes stays "active".
it.each([
  { minutes: 179, limits: byTime, visitState: 'active' },
  { minutes: 181, limits: byTime, visitState: 'expired' },
  { minutes: 361, limits: byTime, visitState: 'restored' },
  { minutes: -181, limits: byTime, visitState: 'expired' },
  { minutes: 121, limits: { ...byTime, autoExpireTime: 2, autoRestoreTime: 4 }, visitState: 'expired' },
  { minutes: 241, limits: { ...byTime, autoExpireTime: 2, autoRestoreTime: 4 }, visitState: 'restored' },
  { minutes: 361, limits: { ...byTime, autoRestoreTime: 8 }, visitState: 'expired' },
  { minutes: 300, limits: {}, visitState: 'active' },
])('a visit $minutes minutes after its last order is $visitState', ({ minutes, limits, visitState }) =>
  expect(visitStateOf({ shopkey: 'cafe1', lastordertime: ago(minutes), directorderTable: '12' }, limits, now)).toBe(visitState),
);

// Two conditions must both hold to join: the same day and no more than 6 hours. From 13:00 to
// 20:00 is 7 hours; from 23:30 to 00:30 is only one, but the day has changed.
it.each([
  { why: 'joins the visit', last: '2026-03-06T19:00', at: '2026-03-06T20:00', numbers: ['1', '2'] },
  { why: 'starts a visit after the restore time', last: '2026-03-06T13:00', at: '2026-03-06T20:00', numbers: ['2'] },
  { why: 'starts a visit on a new day', last: '2026-03-05T23:30', at: '2026-03-06T00:30', numbers: ['2'] },
])('an order $why', ({ last, at, numbers }) => {
  const earlier = withOrder(undefined, placed('1'), '12', {}, new Date(last));
  const session = withOrder(earlier, placed('2'), '12', {}, new Date(at));
  // The three lists must start anew together, or ids and order numbers would no longer match.
  expect(session).toMatchObject({
    orderkeyArr: numbers.map(number => `id${number}`),
    ordernoArr: numbers,
    orderdatas: { length: numbers.length },
    lastordertime: new Date(at).getTime(),
  });
});

const finished = (orderno: string, paid: Order['orderinfo']['paid'] = 'paid') =>
  order({ orderno, paid, state: 0, detail: { processdone: true } });
const cancelled = (orderno: string) => order({ orderno, state: -1 });

// At least one order must be finished, so two cancelled ones settle nothing. 'app-paid' does not
// count as paid at the counter.
it.each([
  { why: 'both are paid and done', orders: [finished('1'), finished('2')], settled: true },
  { why: 'one is paid and one cancelled', orders: [finished('1'), cancelled('2')], settled: true },
  { why: 'both are cancelled', orders: [cancelled('1'), cancelled('2')], settled: false },
  { why: 'one is not known yet', orders: [finished('1'), undefined], settled: false },
  { why: 'one was paid online', orders: [finished('1'), finished('2', 'app-paid')], settled: false },
  {
    why: 'one is still at its table',
    orders: [finished('1'), order({ orderno: '2', paid: 'paid', state: 0, tableno: 12 })],
    settled: false,
  },
  { why: 'one was cleared while it was cooked', orders: [finished('1'), order({ orderno: '2', paid: 'paid', state: 2 })], settled: true },
])('two orders are settled when $why: $settled', ({ orders, settled }) => expect(isAllSettled(orders)).toBe(settled));

const at = (tableno: number | null, tableMoveCount = 0) => order({ tableno, detail: { tableMoveCount } });

// Orders without a seat drop out, yet their move count still tells: `at(null, 1)` with `at(11)`
// leaves only table 11. An unknown order stays in the set as undefined, making two entries and so
// no answer.
it.each([
  { why: 'staff have moved their only order', orders: [at(11, 1)], table: 11 },
  { why: 'the next round was ordered there', orders: [at(11, 1), at(11)], table: 11 },
  { why: 'what was moved is paid and gone', orders: [at(null, 1), at(11)], table: 11 },
  { why: 'one order has stayed behind', orders: [at(11, 1), at(2)], table: null },
  { why: 'one order is not known yet', orders: [at(11, 1), undefined], table: null },
  { why: 'they ordered there while the tables were merged', orders: [at(11), at(11)], table: null },
  { why: 'nothing is open', orders: [at(null, 1)], table: null },
])('guests have been moved to table $table when $why', ({ orders, table }) => expect(movedTo(orders)).toBe(table));

it.each([
  { why: 'came to the table from which they were moved', linkedTable: '5', isTheirs: true },
  { why: 'came to the first of the tables from which they were moved', linkedTable: '3', isTheirs: true },
  { why: 'came by the code of a table that was merged then', linkedTable: '8', qrkey: 't8', isTheirs: true },
  { why: "have scanned another table's code since", linkedTable: '9', qrkey: 't9', isTheirs: false },
])('guests who $why go on with their orders: $isTheirs', ({ linkedTable, qrkey = null, isTheirs }) => {
  // Table 5 is found in `tablenowas`, code t8 on the order's line, and table 3 only in the copy
  // kept from when the order was placed.
  const moved = order({ tableno: 7, item: [line({ qrkey: 't8' })], detail: { tablenowas: 5 } });
  expect(hasOrderedFrom({ qrkey, linkedTable }, [moved], [order({ tableno: 3 })])).toBe(isTheirs);
});

it('loses no change to the stored list when several come at once', async () => {
  const device = await deviceOn(await projectWith(), { stored: { tableorder: [{ shopkey: 'gone' }, { shopkey: 'other' }] } });
  const sessions = device.get(TableSessions);
  device.gv.directorderTable = '12';
  // Started together, each change must read the list the one before it has written; otherwise the
  // last write would drop the others.
  await Promise.all([sessions.add(placed('1')), sessions.forget('gone'), sessions.add(placed('2'))]);
  // Waits its turn behind the changes and reads the list back from storage, so the check below
  // sees what was stored.
  await sessions.of('cafe1');
  expect(device.gv.tableorder).toMatchObject([{ shopkey: 'other' }, { shopkey: 'cafe1', ordernoArr: ['1', '2'], directorderTable: '12' }]);
});
