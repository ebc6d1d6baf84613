import { expect, it } from 'vitest';
import { line } from '#testing/records';
import { buildStaffOrder, type StaffSale } from '.';

const skipping = { POS_options: { skipprocess: true } };
const paid = { from: 'payPage', info: { paid: 'paid' } } as const;
const open = (state: number) => ({ state, tableno: 5, processdone: null });
const finished = { state: 0, tableno: null, tablenowas: 5, processdone: true };
const cleared = { ...paid, clearWhenPaid: true };
const item = [line({ checked: true }), line({ canceled: true }), line({ category: 'Bar', menuprice: 0 })];

it.each<[string, Partial<StaffSale>, object]>([
  ['is new, and costs its living lines', {}, { orderinfo: { customerorder: false, ordertotal: 4.5, name: 'Sam' }, detail: open(1) }],
  ['goes to a kitchen display, whatever is skipped', { shop: { KDS: true, ...skipping } }, { detail: open(2) }],
  ['stays on its table when the steps are skipped', { shop: skipping }, { detail: open(0) }],
  ['waits for no driver, as none is looked for', { ...paid, pickup: 'delivery' }, { detail: open(1) }],
  ['has line states from the pay page', { ...paid, shop: { KDS: true } }, { detail: open(2), itemstate: { item_0: 1 } }],
  ['is done when it is paid and cleared', cleared, { detail: finished }],
  ['is cooked then where a display has it', { ...cleared, shop: { KDS: true } }, { detail: { ...finished, state: 2, processdone: null } }],
  [
    'skips the kitchen with what needs none',
    { shop: { KDS: true, skipStatusCategory: 'Bar' } },
    { detail: open(2), itemstate: { item_2: 0 } },
  ],
  ['is done when nothing else is left', { shop: { KDS: true, skipStatusCategory: 'Hot Drinks, Bar' } }, { detail: open(0) }],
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
