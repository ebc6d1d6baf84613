import { expect, it, onTestFinished, vi } from 'vitest';
import type { Order, OrderState, Shop } from '#records';
import { order, stamp } from '#testing';
import { annOn, cafeWith } from '../screens.fixture';
import { labelOf, merge, orderRatioCount, panesOf, transformName } from './entries';
import { OviewPage } from './oview.page';

it.each([
  ['Alexandra', 'Alexandr-'],
  ['Bob', 'Bob'],
  [' Bob', 'B-'],
  ['Christopher Smith', 'Chris-.S-'],
  ['Jo Rez Zez Park Kim', 'Jo.R-.Z-.K-'],
  ['amy@mail.example', 'amy-@m'],
])('masks "%s" as "%s"', (name, masked) => expect(transformName(name)).toBe(masked));

it.each<[Partial<Order['orderinfo']>, boolean, string]>([
  [{ shortno: 7 }, true, 'Casey.N-'],
  [{ shortno: 7 }, false, '7'],
  [{ shortno: 7, customerorder: false }, true, '7'],
  [{ name: 'Kiosk Order' }, true, '0001'],
  [{ name: 'Table Order', contact: '' }, true, '#100001'],
  [{ shortno: 7, name: '# 57' }, true, '7'],
  [{}, false, '#100001'],
])('labels %j, with names %s, "%s"', (orderinfo, showsNames, label) =>
  expect(labelOf(order({ orderinfo }).orderinfo, showsNames)).toBe(label),
);

it.each([
  [10, 2, [1, 0.4]],
  [3, 8, [1, 1]],
  [0, 20, [0.1, 1]],
])('weighs %i ready against %i preparing', (ready, preparing, weights) => expect(orderRatioCount(ready, preparing)).toEqual(weights));

it.each<[Shop, object]>([
  [{}, { ready: ['c'], preparing: ['b'] }],
  [{ pickupboard_orderstate: { neworder: true, ready: false } }, { preparing: ['a', 'b'] }],
  [{ pickupboard_ordertype: { takeaway: true } }, { ready: [], preparing: ['b'] }],
])('with %j shows %j', (shop, shown) => {
  const orders = { a: order({ state: 1 }), b: order({ state: 2 }), c: order({ state: 3, tableno: 4 }), d: order({ state: 0 }) };
  const { entries } = merge(
    [],
    Object.entries(orders).map(([id, data]) => ({ id, data })),
    shop,
  );
  expect(Object.fromEntries(panesOf(entries, shop).map(pane => [pane.kind, pane.entries.map(({ id }) => id)]))).toEqual(shown);
});

it("keeps last night's orders for six hours, and calls none of them the next day", async () => {
  vi.useFakeTimers({ now: new Date('2026-03-04T23:00'), toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const at = (time: string) => order({ state: 3, orderdate: stamp(`2026-03-${time}`) });
  const project = await cafeWith({}, { 'order/early': at('04T18:30'), 'order/late': at('04T22:30') });
  const device = await annOn(project);
  const page = device.make(OviewPage);
  page.ngOnInit();
  const shows = (...ids: string[]) => expect.poll(() => page.showitem.map(({ id }) => id)).toEqual(ids);
  const wakeAt = (time: string) => {
    device.shell.pause();
    vi.setSystemTime(new Date(`2026-03-${time}`));
    device.shell.resume();
  };
  await shows('early', 'late');
  wakeAt('05T01:00');
  await shows('late');
  vi.setSystemTime(new Date('2026-03-05T11:00'));
  await project.db.set('order/new', at('05T10:59'));
  await shows('new');
});

it('chimes each time an order becomes ready, but not for one that is ready at a refresh', async () => {
  const old = order({ state: 3, orderdate: stamp(Date.now() - 6.1 * 3_600_000) });
  const project = await cafeWith({}, { 'order/a': order(), 'order/old': old });
  const page = (await annOn(project)).make(OviewPage);
  const ring = vi.spyOn(page, 'readyRing');
  const shows = (state: OrderState) => expect.poll(() => page.showitem).toMatchObject([{ id: 'a', state }]);
  page.ngOnInit();
  await shows(1);
  for (const state of [2, 3, 2, 3] as const) {
    await project.db.update('order/a', { 'detail.state': state });
    await shows(state);
  }
  page.ngOnInit();
  await shows(3);
  expect(ring).toHaveBeenCalledTimes(2);
});
