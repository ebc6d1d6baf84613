import { expect, it } from 'vitest';
import type { Order } from '#records';
import { deviceOn, order, projectWith, stamp } from '#testing';
import { shownStage } from './progress';
import { TableorderPage } from './tableorder.page';

const now = new Date();
const ago = (seconds: number) => stamp(now.getTime() - seconds * 1000);

it("lists the table's open orders of three hours, newest first, in the opener's holder", async () => {
  const project = await projectWith({
    'order/served': order({ orderno: 'served', tableno: 5, state: 0, orderdate: ago(600) }),
    'order/new': order({ orderno: 'new', tableno: 5, orderdate: ago(60) }),
    'order/old': order({ tableno: 5, orderdate: ago(181 * 60) }),
    'order/paying': order({ tableno: 5, paid: 'payrequested' }),
    'order/cancelled': order({ tableno: 5, state: -1 }),
    'order/neighbours': order({ tableno: 6 }),
    'order/elsewhere': order({ tableno: 5, shopkey: 'other' }),
  });
  const device = await deviceOn(project);
  const orders = { list: [] as Order[] };
  const numbers = () => orders.list.map(({ orderinfo }) => orderinfo.orderno);
  expect(device.make(TableorderPage, { shopkey: 'cafe1', directorderTable: 'takeaway' }).getTableorder()).toBe(false);

  device.make(TableorderPage, { shopkey: 'cafe1', directorderTable: '5', orders }).ngOnInit();
  await expect.poll(numbers).toEqual(['new', 'served']);
  await project.db.update('order/new', { 'orderinfo.paid': 'paid' });
  await expect.poll(numbers).toEqual(['served']);
});

it.each([
  { displayProcess: 4, colours: [1, 2, 3, 0] },
  { displayProcess: undefined, colours: [1, 1, 1, 0] },
  { displayProcess: false, colours: [0, 0, 0, 0] },
] as const)('with progress $displayProcess guests see the states as $colours', ({ displayProcess, colours }) =>
  expect(([1, 2, 3, 0] as const).map(state => shownStage(state, displayProcess).state)).toEqual(colours),
);
