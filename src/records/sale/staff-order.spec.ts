import { expect, it } from 'vitest';
import { line } from '#testing/records';
import { buildStaffOrder, type StaffSale } from '.';

const skipping = { POS_options: { skipprocess: true } };
const paid = { from: 'payPage', info: { paid: 'paid' } } as const;
const open = (state: number) => ({ state, tableno: 5, processdone: null });
const finished = { state: 0, tableno: null, tablenowas: 5, processdone: true };
const item = [line({ checked: true }), line({ canceled: true })];

it.each<[string, Partial<StaffSale>, object]>([
  ['is new, and costs its living lines', {}, { orderinfo: { customerorder: false, ordertotal: 4.5, name: 'Sam' }, detail: open(1) }],
  ['goes to a kitchen display, whatever is skipped', { shop: { KDS: true, ...skipping } }, { detail: open(2) }],
  ['stays on its table when the steps are skipped', { shop: skipping }, { detail: open(0) }],
  ['waits for no driver from order entry', { pickup: 'delivery' }, { detail: open(1) }],
  ['waits for one from the pay page', { ...paid, pickup: 'delivery' }, { detail: open(9) }],
  ['has line states from the pay page', { ...paid, shop: { KDS: true } }, { detail: open(2), itemstate: { item_0: 1 } }],
  ['leaves the board when it is paid and cleared', { ...paid, clearWhenPaid: true, shop: { KDS: true } }, { detail: finished }],
  ['leaves it when it is paid and the steps are skipped', { ...paid, shop: skipping }, { detail: finished }],
  ['stays while it is not paid', { from: 'payPage', clearWhenPaid: true }, { detail: open(1) }],
  ['keeps a number that was shown', { info: { orderno: 'C42', pax: undefined } }, { orderinfo: { orderno: 'C42', pax: null } }],
  ["is a guest's at a tablet", { from: 'tablet', by: null }, { orderinfo: { name: 'Table Order', uid: null, customerorder: null } }],
])('a staff order %s', (_, given, expected) => {
  const sale = { from: 'entry', entry: { shopkey: 'cafe1', item }, shop: {}, pickup: 'dinein', table: '5' } as const;
  const built = buildStaffOrder({ ...sale, by: { name: 'Sam', uid: 'sam' }, ...given }, new Date());
  expect(built).toMatchObject(expected);
  expect(built.detail.item[0]).toEqual(line());
});
