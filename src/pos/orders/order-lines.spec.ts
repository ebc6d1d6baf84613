import { firstValueFrom } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { Database, DeviceStorage, type Transaction } from '#platform';
import type { Order } from '#records';
import { adding, cancelling, editing, reworking, withLineIds } from '#records/line-changes';
import { deviceOn, line, order, projectWith, shop } from '#testing';
import { type OrderChange, OrderLines } from '.';

const [soup, steak, cake, tea] = ['Soup', 'Steak', 'Cake', 'Tea'].map(menuname => line({ menuname }));
const outOfStock = { canceled: 'outstock', cancelreason: 'Out of stock' };
const oneMore = editing(['at0'], line => ({ ...line, quantity: line.quantity + 1 }));

async function twoWaiters() {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam', 'kim'] }),
    'order/a': order({ state: 2, item: [soup, steak], itemstate: { item_1: 3 } }),
  });
  const waiter = async (uid: string) => {
    const device = await deviceOn(project, { uid });
    await new Promise((next, error) => device.db.watchDoc('order/a', { next, error }));
    // A transaction that is still under way when its device is closed would fail the run.
    const transactions = vi.spyOn(device.db, 'transaction');
    const settled = () => Promise.allSettled(transactions.mock.results.map(({ value }) => value));
    const refusals: unknown[] = [];
    device.db.refusedLater.subscribe(({ error }) => refusals.push(error));
    return { device, db: device.db, refusals, settled, change: (change: OrderChange) => device.get(OrderLines).change('a', change) };
  };
  const stored = async () => (await project.db.get<Order>('order/a'))!;
  const dishes = async () => (await stored()).detail.item.map(line => `${line.quantity} ${line.menuname}${line.canceled ? ' off' : ''}`);
  return { project, sam: await waiter('sam'), kim: await waiter('kim'), stored, dishes };
}

it('keeps what two waiters add at the same moment, also when it is the same', async () => {
  const { sam, kim, dishes } = await twoWaiters();
  await Promise.all([sam, kim].map(waiter => waiter.change({ lines: adding([tea]) })));
  expect(await dishes()).toEqual(['1 Soup', '1 Steak', '1 Tea', '1 Tea']);
});

it('finds a line again that another device has moved, and its state with it', async () => {
  const { sam, kim, stored, dishes } = await twoWaiters();
  const opened = withLineIds([soup, steak]);
  await kim.change({ lines: reworking(opened, [opened[1]]) });
  expect((await stored()).itemstate).toEqual({ item_0: 3 });
  await sam.change({ lines: cancelling(['at1'], outOfStock), fields: () => ({ 'detail.state': -1 }) });
  expect([await dishes(), await stored()]).toMatchObject([['1 Steak off'], { itemstate: { item_0: -1 }, detail: { state: -1 } }]);
});

it.each([
  ['an addition', adding([tea]), ['1 Soup', '1 Steak', '1 Tea']],
  ['an edit', oneMore, ['2 Soup', '1 Steak']],
])('applies %s once when the answer is lost', async (_, lines, expected) => {
  const { sam, dishes } = await twoWaiters();
  const before = await sam.db.cached('order/a');
  const transaction = Database.prototype.transaction.bind(sam.db);
  vi.spyOn(sam.db, 'cached').mockResolvedValueOnce(before);
  vi.spyOn(sam.db, 'transaction').mockImplementationOnce(async (work: (transaction: Transaction) => Promise<unknown>) => {
    await transaction(work);
    throw Object.assign(new Error('The line was cut.'), { code: 'unavailable' });
  });
  expect((await sam.change({ lines })).outcome).toBe('stored');
  expect([await dishes(), sam.refusals]).toEqual([expected, []]);
});

it('shows an addition although the connection breaks just after it was stored, so that nobody makes it again', async () => {
  const { sam, dishes } = await twoWaiters();
  const transaction = Database.prototype.transaction.bind(sam.db);
  vi.spyOn(sam.db, 'transaction').mockImplementationOnce(async (work: (transaction: Transaction) => Promise<unknown>) => {
    const outcome = await transaction(work);
    await sam.db.setConnected(false);
    return outcome;
  });
  await sam.change({ lines: adding([tea]) });
  expect((await sam.db.cached<Order>('order/a'))?.detail.item).toMatchObject([soup, steak, tea]);
  await sam.db.setConnected(true);
  await sam.db.delivered();
  await sam.settled();
  expect([await dishes(), sam.refusals]).toEqual([['1 Soup', '1 Steak', '1 Tea'], []]);
});

it('a till has cancelled a dish on all its screens while the server is yet to hear of it', async () => {
  const { project, sam, dishes } = await twoWaiters();
  project.misbehave('write', 'order/a', { delayMs: 500 });
  const cancelled = sam.change({ lines: cancelling(['at0'], outOfStock) });
  await expect.poll(async () => (await sam.db.cached<Order>('order/a'))?.detail.item[0].canceled).toBe('outstock');
  expect(await dishes()).toEqual(['1 Soup', '1 Steak']);
  expect((await cancelled).outcome).toBe('stored');
  expect(await dishes()).toEqual(['1 Soup off', '1 Steak']);
});

describe('without a connection', () => {
  it.each([
    ['an addition', adding([tea]), ['1 Soup', '1 Steak', '1 Cake', '1 Tea']],
    ['a cancellation', cancelling(['at0'], outOfStock), ['1 Soup off', '1 Steak', '1 Cake']],
  ])("%s is queued, and keeps another waiter's line", async (_, lines, expected) => {
    const { sam, kim, dishes } = await twoWaiters();
    await sam.db.setConnected(false);
    const { outcome, after } = await sam.change({ lines });
    const { detail } = (await sam.db.cached<Order>('order/a'))!;
    expect([outcome, withLineIds(detail.item)]).toEqual(['queued', after.detail.item]);
    await kim.change({ lines: adding([cake]) });
    await sam.db.setConnected(true);
    await expect.poll(dishes).toEqual(expected);
    await sam.settled();
    expect(sam.refusals).toEqual([]);
  });

  it('staff are told after a reload when a change never reached its order', async () => {
    const { project, sam } = await twoWaiters();
    await sam.db.setConnected(false);
    await sam.change({ lines: adding([tea]) });
    const queuedLineChanges = await sam.device.get(DeviceStorage).get({ name: 'queuedLineChanges' });
    const reloaded = await deviceOn(project, { uid: 'sam', stored: { queuedLineChanges } });
    const told = firstValueFrom(reloaded.db.refusedLater);
    reloaded.get(OrderLines);
    expect(await told).toMatchObject({ paths: ['order/a'], subject: expect.stringMatching(/^adding Tea x1 to order #\d+$/) });
  });

  it('an added line gets its state where it comes to stand', async () => {
    const { sam, kim, stored } = await twoWaiters();
    await sam.db.setConnected(false);
    await sam.change({ lines: adding([tea]), stateOf: ({ menuname }) => (menuname === 'Tea' ? 0 : undefined) });
    await kim.change({ lines: adding([cake]) });
    await sam.db.setConnected(true);
    await expect.poll(async () => (await stored()).itemstate).toEqual({ item_1: 3, item_3: 0 });
    await sam.settled();
  });

  it.each([
    ['is added to an order that was bumped meanwhile', adding([tea]), { 'detail.state': 3, 'itemstate.item_0': 3 }, 2],
    ['was the last to be cooked but one, when it is cancelled', cancelling(['at0'], outOfStock), { 'itemstate.item_1': 3 }, 3],
  ])('a dish that %s', async (_, lines, meanwhile, state) => {
    const { project, sam, stored } = await twoWaiters();
    await project.db.update('order/a', { 'itemstate.item_1': 2, nextstate: true });
    await expect.poll(async () => (await sam.db.cached<Order>('order/a'))?.itemstate).toEqual({ item_1: 2 });
    await sam.db.setConnected(false);
    await sam.change({ lines });
    await project.db.update('order/a', { 'itemstate.item_1': 3, ...meanwhile });
    await sam.db.setConnected(true);
    await expect.poll(async () => [(await stored()).detail.state, (await stored()).lineChanges?.ids.length]).toEqual([state, 1]);
    await sam.settled();
  });

  it('one change builds on another', async () => {
    const { sam, dishes } = await twoWaiters();
    await sam.db.setConnected(false);
    const { after } = await sam.change({ lines: adding([tea]) });
    await sam.change({ lines: cancelling([after.detail.item[2].lineId!], outOfStock) });
    await sam.db.setConnected(true);
    await sam.change({ lines: oneMore });
    expect(await dishes()).toEqual(['2 Soup', '1 Steak', '1 Tea off']);
  });

  it.each([
    ['paid', { 'orderinfo.paid': 'paid' }],
    ['cancelled', { 'detail.state': -1 }],
  ] as const)('nothing is added to an order that was %s meanwhile, and staff are told', async (reason, changes) => {
    const { project, sam, dishes } = await twoWaiters();
    await sam.db.setConnected(false);
    await sam.change({ lines: adding([tea]) });
    await project.db.update('order/a', changes);
    await sam.db.setConnected(true);
    await expect.poll(() => sam.refusals).toMatchObject([{ reason }]);
    expect(await dishes()).toEqual(['1 Soup', '1 Steak']);
  });
});

it('changes a paid order only for a caller who allows it', async () => {
  const { project, sam, dishes } = await twoWaiters();
  await project.db.update('order/a', { 'orderinfo.paid': 'app-paid' });
  const lines = cancelling('all', outOfStock);
  await expect(sam.change({ lines })).rejects.toMatchObject({ reason: 'paid' });
  await sam.change({ lines, allowPaid: true });
  expect(await dishes()).toEqual(['1 Soup off', '1 Steak off']);
});

it('moves a state with its line when a removal was queued before the kitchen set it', async () => {
  const { project, sam, stored } = await twoWaiters();
  await sam.db.setConnected(false);
  await sam.change({ lines: lines => lines.slice(1) });
  await project.db.update('order/a', { 'itemstate.item_1': 0 });
  await sam.db.setConnected(true);
  await expect.poll(async () => (await stored()).detail.item).toHaveLength(1);
  await sam.settled();
  expect((await stored()).itemstate).toEqual({ item_0: 0 });
});
