/*
 * Lets devices tap lines of one stored order and checks what that order ends up as. `restaurant`
 * stores order "a", a device writes through `finishLines`, and `project.db` changes the same order
 * from outside while that device is often cut off. `finishLines` gives its outcome first, while
 * `concluded` settles only when the server has the lines, so a test reconnects before it awaits
 * that and then reads the order. Each test builds its own project; they share just the goal and
 * the docket below.
 */
import { disableNetwork, enableNetwork } from 'firebase/firestore';
import { expect, it } from 'vitest';
import { type Database, DeviceStorage } from '#platform';
import { fieldChange, type Order } from '#records';
import type { Goal } from '#records/confirm';
import { deviceOn, line, order, projectWith, shop } from '#testing';
import { docketOf, OrderProgress } from '.';

/**
 * Goes with an order that is stored as paid: on its last line the first test expects state 0 and
 * the table freed.
 */
const served: Goal = { when: 'served', becomes: 'done', autoRemovePaidDocketWhenDone: true };

/**
 * What the screens knew: two open lines, without the cancelled third that the stored order has. It
 * has no `lineShifts` either, which `finishLines` takes as 0.
 */
const seen = docketOf('a', order({ state: 2, item: [line(), line()] }));

/**
 * The third line is cancelled from the start, so an order is finished as soon as `item_0` and
 * `item_1` are. `detail` reads anew on each call, past the device under test.
 */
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
  // Both calls start before either is awaited, and both pass the same `seen`, in which the other's
  // line is still open.
  const conclusions = await Promise.all(
    devices.map(async (device, index) => {
      const { concluded } = await device.get(OrderProgress).finishLines(seen, fieldChange<Order>(`itemstate.item_${index}`, 0), served);
      return concluded;
    }),
  );
  // Both devices ask the stored order in a transaction, but `fields` comes back only to the one
  // that moved it on.
  expect(conclusions.filter(conclusion => conclusion?.fields)).toHaveLength(1);
  expect(await detail()).toMatchObject({ state: 0, processdone: true, tableno: null, tablenowas: 12 });
});

// The last column is the state expected at the end. In the third row the new third line is not
// cancelled, so with two lines at 0 one is still open and the order stays at 2. In the fourth the
// first line is gone: "at1", second in `seen`, now stands first, and the mark for `item_1` has to
// land on `item_0`.
it.each([
  ['is done', {}, 0],
  ['stays cancelled', { 'detail.state': -1 }, -1],
  ['stays open for a line added meanwhile', { 'detail.item': [line(), line(), line()] }, 2],
  ['is done although the line has moved meanwhile', { 'detail.item': [line({ lineId: 'at1' })], itemstate: {}, lineShifts: 1 }, 0],
])('an order finished without a connection %s', async (_, meanwhile, state) => {
  const { project, detail } = await restaurant({ item_0: 0 });
  const device = await deviceOn(project, { uid: 'sam' });
  await device.db.setConnected(false);
  // Without a connection the outcome is "queued" at once. Awaiting `concluded` here would hang, as
  // it needs the server.
  const { outcome, concluded } = await device.get(OrderProgress).finishLines(seen, { 'itemstate.item_1': 0 }, served);
  // The guest count changes in each row, so even the plain one meets an order that was touched
  // meanwhile.
  await project.db.update('order/a', { 'orderinfo.pax': 2, ...meanwhile });
  await device.db.setConnected(true);
  await concluded;
  expect([outcome, (await detail()).state]).toEqual(['queued', state]);
});

it.each([
  ['was away', (db: Database, isConnected: boolean) => db.setConnected(isConnected)],
  ['does not know yet that its line is dead', (db: Database, isAlive: boolean) => (isAlive ? enableNetwork : disableNetwork)(db['client'])],
])('a kitchen that %s leaves alone what was served and cancelled meanwhile', async (_, connect) => {
  const { project } = await restaurant({});
  const device = await deviceOn(project, { uid: 'sam' });
  await connect(device.db, false);
  const tap = { nextstate: true, 'itemstate.item_0': 3, 'itemstate.item_1': 3 } as const;
  // Not awaited yet: when only the client is offline, the write may not answer until the network
  // is back, and the test would stop here.
  const progress = device.get(OrderProgress).finishLines(seen, tap, { ...served, when: 'bumped', becomes: 'ready' });
  // The tap wanted 3 for both lines. `item_1` was open in `seen` and is 0 by now, so
  // `withoutOutdated` drops its path, while `item_0` and `nextstate` are still written.
  await project.db.update('order/a', { 'itemstate.item_1': 0 });
  await connect(device.db, true);
  const { concluded } = await progress;
  await concluded;
  expect(await project.db.get('order/a')).toMatchObject({ nextstate: true, itemstate: { item_0: 3, item_1: 0 }, detail: { state: 3 } });
});

// In the first row the line already has its new state, so the mark is not written again and only
// the goal is decided. In the second `item_1` is still as it was seen, which `hasNotArrived`
// notices. In the third `lineShifts` 1 exceeds the 0 that was seen.
it.each([
  ['is concluded', { 'itemstate.item_1': 0 }],
  ['is made again after another line has changed', { 'itemstate.item_0': -1 }],
  ['is made again for the line that has moved', { 'detail.item': [line({ lineId: 'at1' })], itemstate: {}, lineShifts: 1 }],
])('a tap from before a reload %s', async (_, meanwhile) => {
  const { project, detail } = await restaurant({ item_0: 0 });
  // This device stays offline to the end, so its own queue never reaches the server. Only the
  // stored marks pass to the next one.
  const before = await deviceOn(project, { uid: 'sam' });
  await before.db.setConnected(false);
  await before.get(OrderProgress).finishLines(seen, { 'itemstate.item_1': 0 }, served);
  await project.db.update('order/a', meanwhile);
  const after = await deviceOn(project, { uid: 'sam', stored: { openLineMarks: await before.get(DeviceStorage).get('openLineMarks') } });
  // Getting the service is enough: its constructor reads the marks and concludes them.
  after.get(OrderProgress);
  await expect.poll(async () => (await detail()).state).toBe(0);
  // A mark leaves the list only after its conclusion, so an empty list means that nothing would be
  // repeated at the next start.
  await expect.poll(() => after.get(DeviceStorage).get('openLineMarks')).toBeNull();
});

// The seen state is 2. An order at -1 or 0 has ended since, and `markAnew` will not reopen it. One
// at 3 is still open, so the restore takes it back to 2.
it.each([
  ['cancelled', -1, -1],
  ['served', 0, 0],
  ['made ready', 3, 2],
])('a restore without a connection meets an order that was %s meanwhile', async (_, meanwhile, state) => {
  const { project, detail } = await restaurant({});
  const device = await deviceOn(project, { uid: 'sam' });
  await device.db.setConnected(false);
  // Without a goal nothing is decided afterwards, so the state comes from the restore alone.
  const { concluded } = await device.get(OrderProgress).finishLines(seen, { nextstate: false, 'detail.state': 2 });
  await project.db.update('order/a', { 'detail.state': meanwhile });
  await device.db.setConnected(true);
  await concluded;
  expect((await detail()).state).toBe(state);
});

it("the hall's undo without a connection leaves an order in the kitchen that has got another dish meanwhile", async () => {
  const { project } = await restaurant({ item_0: 0, item_1: 0 });
  await project.db.update('order/a', { 'detail.state': 0 });
  const device = await deviceOn(project, { uid: 'sam' });
  await device.db.setConnected(false);
  // Taken from the stored order, as the undo starts from a finished one: state 0 with both lines
  // at 0.
  const done = docketOf('a', (await project.db.get<Order>('order/a'))!);
  const { concluded } = await device.get(OrderProgress).finishLines(done, { 'itemstate.item_1': 3, 'detail.state': 3 });
  // The order is being prepared again, so the undo's `detail.state` 3 is dropped, while its
  // `item_1` 3 is still written.
  await project.db.update('order/a', { 'detail.state': 2, 'detail.item': [...done.detail.item, line()] });
  await device.db.setConnected(true);
  await concluded;
  expect(await project.db.get('order/a')).toMatchObject({ detail: { state: 2 }, itemstate: { item_0: 0, item_1: 3 } });
});

it('gives a table that it frees a new order code', async () => {
  const { project } = await restaurant({ item_0: 0 });
  await project.db.update('list/cafe1', { setTableorderPassword: true });
  const device = await deviceOn(project, { uid: 'sam' });
  await device.get(OrderProgress).finishLines(seen, { 'itemstate.item_1': 0 }, served);
  // The code is stored under the table's number, apart from the order, and `concluded` was not
  // awaited, hence the polling.
  await expect.poll(() => project.db.get('list/cafe1/tableOrder/12')).toMatchObject({ pwd: expect.stringMatching(/^\d{4}$/) });
});
