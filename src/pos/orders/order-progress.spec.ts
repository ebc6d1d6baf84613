import { expect, it } from 'vitest';
import { fieldChange, type Order } from '#records';
import type { Goal } from '#records/confirm';
import { deviceOn, line, order, projectWith, shop } from '#testing';
import { docketOf, OrderProgress } from '.';

const served: Goal = { when: 'served', becomes: 'done', autoRemovePaidDocketWhenDone: true };

const seen = docketOf('a', order({ item: [line(), line()] }));

async function restaurant(itemstate: Order['itemstate']) {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'] }),
    'order/a': order({ state: 2, tableno: 12, paid: 'paid', item: [line(), line(), line({ canceled: 'outstock' })], itemstate }),
  });
  return { project, detail: async () => (await project.db.get<Order>('order/a'))!.detail };
}

it('moves an order on once when two devices finish its last two lines at the same moment', async () => {
  const { project, detail } = await restaurant({});
  const devices = [await deviceOn(project, { uid: 'sam' }), await deviceOn(project, { uid: 'sam' })];
  const conclusions = await Promise.all(
    devices.map(async (device, index) => {
      const { concluded } = await device.get(OrderProgress).finishLines(seen, fieldChange<Order>(`itemstate.item_${index}`, 0), served);
      return concluded;
    }),
  );
  expect(conclusions.filter(conclusion => conclusion?.fields)).toHaveLength(1);
  expect(await detail()).toMatchObject({ state: 0, processdone: true, tableno: null, tablenowas: 12 });
});

it.each([
  ['is done', {}, 0],
  ['stays cancelled', { 'detail.state': -1 }, -1],
  ['stays open for a line added meanwhile', { 'detail.item': [line(), line(), line()] }, 2],
  ['is done although the line has moved meanwhile', { 'detail.item': [line({ lineId: 'at1' })], itemstate: {}, lineShifts: 1 }, 0],
])('an order finished without a connection %s', async (_, meanwhile, state) => {
  const { project, detail } = await restaurant({ item_0: 0 });
  const device = await deviceOn(project, { uid: 'sam' });
  await device.db.setConnected(false);
  const { outcome, concluded } = await device.get(OrderProgress).finishLines(seen, { 'itemstate.item_1': 0 }, served);
  await project.db.update('order/a', { 'orderinfo.pax': 2, ...meanwhile });
  await device.db.setConnected(true);
  await concluded;
  expect([outcome, (await detail()).state]).toEqual(['queued', state]);
});

it('answers after a reload what was left open before it', async () => {
  const { project, detail } = await restaurant({ item_0: 0, item_1: 0 });
  const device = await deviceOn(project, { uid: 'sam', stored: { unconcludedOrders: [{ id: 'x', orderkey: 'a', goal: served }] } });
  device.get(OrderProgress);
  await expect.poll(async () => (await detail()).state).toBe(0);
});
