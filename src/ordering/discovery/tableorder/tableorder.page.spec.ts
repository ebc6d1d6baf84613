/*
 * Checks which orders a table's guests see, when they must enter a code, and how much of an
 * order's progress is shown. The pages write into a holder that the test passes in, so results are
 * read from that holder and polled, since ngOnInit does not wait for the first answer.
 */
import { expect, it } from 'vitest';
import { TableOrders } from '#ordering/table-session';
import type { Order } from '#records';
import { deviceOn, order, projectWith, stamp } from '#testing';
import { shownStage } from './progress';
import { TableorderPage } from './tableorder.page';

const now = new Date();
/**
 * Counted from one fixed now, so the ages of the orders keep their distance from each other.
 */
const ago = (seconds: number) => stamp(now.getTime() - seconds * 1000);

// The old order is 181 minutes old, one more than the 180 that the page looks back. The served one
// has state 0 and is still listed, as it is not paid.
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
  // 'takeaway' gives no table number, so nothing is requested.
  expect(device.make(TableorderPage, { shopkey: 'cafe1', directorderTable: 'takeaway' }).getTableorder()).toBe(false);

  device.make(TableorderPage, { shopkey: 'cafe1', directorderTable: '5', orders }).ngOnInit();
  await expect.poll(numbers).toEqual(['new', 'served']);
  await project.db.update('order/new', { 'orderinfo.paid': 'paid' });
  await expect.poll(numbers).toEqual(['served']);
});

it('asks a guest for the code of the table where tables have codes, once for the sitting', async () => {
  const project = await projectWith({
    'list/cafe1': { name: 'Cafe', status: 6, setTableorderPassword: true },
    'list/cafe1/tableOrder/5': { pwd: '4821' },
    'order/new': order({ orderno: 'new', tableno: 5, orderdate: ago(60) }),
  });
  const device = await deviceOn(project);
  // Each opening has a new page and an empty holder, so a filled list can only come from its own
  // request.
  const open = () => {
    const orders = { list: [] as Order[] };
    device.make(TableorderPage, { shopkey: 'cafe1', directorderTable: '5', orders }).ngOnInit();
    return () => orders.list.map(({ orderinfo }) => orderinfo.orderno);
  };
  const numbers = open();
  await device.person.fill('4821');
  await device.person.tap('Done');
  await expect.poll(numbers).toEqual(['new']);
  // The code changes after it was entered correctly. The next opening must still list the orders,
  // with nobody typing again.
  await project.db.set('list/cafe1/tableOrder/5', { pwd: '1111' });
  await expect.poll(open()).toEqual(['new']);

  // Here the code is already stored on the device, and nobody is asked.
  const byLink = await deviceOn(project, { stored: { ordercode: { shopid: 'cafe1', code: '1111' } } });
  expect(await byLink.get(TableOrders).since('cafe1', 5, 0)).toHaveLength(1);
  const ofLastWeek = await deviceOn(project, { stored: { ordercode: { shopid: 'cafe1', code: '9999' } } });
  // Six refusals of an outdated stored code must not keep the right one from being accepted
  // afterwards.
  for (let times = 0; times < 6; times++) await expect(ofLastWeek.get(TableOrders).since('cafe1', 5, 0)).rejects.toThrow('ORDER CODE');
  expect(await ofLastWeek.get(TableOrders).isOrderCode('cafe1', 5, '1111')).toBe(true);
});

// The colours are the states shown for 1, 2, 3 and 0. Without a setting, 2 and 3 both appear as 1;
// with false, everything appears as 0.
it.each([
  { displayProcess: 4, colours: [1, 2, 3, 0] },
  { displayProcess: undefined, colours: [1, 1, 1, 0] },
  { displayProcess: false, colours: [0, 0, 0, 0] },
] as const)('with progress $displayProcess guests see the states as $colours', ({ displayProcess, colours }) =>
  expect(([1, 2, 3, 0] as const).map(state => shownStage(state, displayProcess).state)).toEqual(colours),
);
