/*
 * Follows the orders of a business day on a test device and checks what the follower is told.
 * `follow` sets up the project and the device and collects the results as they come. The tests
 * then move the clock, write orders or cut the connection, and poll the latest result until it
 * fits.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { serverTime } from '#platform';
import { businessDay } from '#records';
import { deviceOn, order, type Prepared, projectWith, shop, stamp } from '#testing';
import { DayOrders, type DayResult, type WhichOrders } from '.';

const at = (time: string) => order({ orderdate: stamp(`2026-03-${time}`) });
/**
 * Without fake timers this changes only the date, so polling and the database's own timers keep
 * running.
 */
const setClock = (time: string) => vi.setSystemTime(new Date(`2026-03-${time}`));

async function follow(orders: Prepared, which: Partial<WhichOrders> = {}) {
  onTestFinished(() => void vi.useRealTimers());
  const project = await projectWith({ 'list/cafe1': shop({ members: ['sam'] }), ...orders });
  const device = await deviceOn(project, { uid: 'sam' });
  const results: DayResult[] = [];
  const lives: boolean[] = [];
  const follower = { next: (result: DayResult) => results.push(result), live: (isLive: boolean) => lives.push(isLive) };
  onTestFinished(device.get(DayOrders).follow({ shopkey: 'cafe1', resettime: 5, ...which }, follower));
  const shows = (...ids: string[]) => expect.poll(() => results.at(-1)?.orders.map(({ id }) => id)).toEqual(ids);
  return { project, device, results, lives, shows };
}

/**
 * With a reset at 5, the day of 3 March lists only `a`: `old` lies before it, `b` after it, and
 * the query starts after the first moment, which leaves out `bound`.
 */
const threeDays = { 'order/old': at('03T04:59'), 'order/bound': at('03T05:00'), 'order/a': at('04T04:00'), 'order/b': at('04T05:01') };

it('moves on when the device wakes after the reset hour', async () => {
  setClock('04T04:59');
  const { device, results, shows } = await follow(threeDays);
  await shows('a');
  device.shell.pause();
  setClock('04T05:02');
  // Resuming looks at the clock at once, whereas the timer set at 04:59 has a full minute to run.
  device.shell.resume();
  await shows('b');
  expect(results.at(-1)).toMatchObject({ first: true, day: { start: new Date('2026-03-04T05:00') } });
});

it('stays on a chosen day', async () => {
  const { shows } = await follow(threeDays, { day: businessDay(new Date('2026-03-03T12:00'), 5) });
  await shows('a');
});

it('tells what changed, and keeps the other orders as they were', async () => {
  setClock('04T12:00');
  const { project, results, shows } = await follow({ 'order/a': at('04T09:00'), 'order/b': at('04T10:00'), 'order/c': at('04T11:00') });
  await shows('a', 'b', 'c');
  const [a, , c] = results.at(-1)!.orders;
  // One batch, so that the update and the removal are told in the same result.
  await project.db.batch(writes => {
    writes.update('order/b' as never, { 'detail.state': 2 } as never);
    writes.delete('order/c' as never);
  });
  await shows('a', 'b');
  expect(results.at(-1)).toMatchObject({ added: [], changed: [{ id: 'b' }], removed: [c], first: false });
  expect(results.at(-1)!.orders[0]).toBe(a);
});

it('lists an order taken without a connection at once, and once', async () => {
  // The day began twelve hours ago, whenever this runs.
  const { device, results, lives, shows } = await follow({}, { resettime: (new Date().getHours() + 12) % 24 });
  await expect.poll(() => lives.at(-1)).toBe(true);
  await device.db.setConnected(false);
  const taken = order({ customerorder: false });
  await device.db.set('order/a', { ...taken, orderinfo: { ...taken.orderinfo, orderdate: serverTime() } });
  await shows('a');
  expect([results.at(-1)!.orders[0].pending, lives.at(-1)]).toEqual([true, false]);

  await device.db.setConnected(true);
  await expect.poll(() => [results.at(-1)!.orders[0].pending, lives.at(-1)]).toEqual([false, true]);
  // On arrival the server's date replaces the estimated one, yet the order must be neither removed
  // nor added again.
  expect([results.flatMap(({ added }) => added).length, results.flatMap(({ removed }) => removed)]).toEqual([1, []]);
});
