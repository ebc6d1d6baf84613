/*
 * Serves and undoes the lines of one two-line order through Serving, on devices that share a test
 * project, and checks the stored order and the history afterwards. `hall` stores the order,
 * `waiter` adds a device with a history of its own, and `becomes` polls the database until the
 * order matches. In the expected values 3 is ready and 0 is served or done, for lines and orders
 * alike; an order at -1 is cancelled.
 */
import { expect, it } from 'vitest';
import { OrderLines } from '#pos/orders';
import type { HallRow, Order, ServeHistoryEntry } from '#records';
import { reworking, withLineIds } from '#records/line-changes';
import { deviceOn, line, order, projectWith, shop, user } from '#testing';
import { WaitingcustomerPage, type WaitingOpener } from '../waitingcustomer/waitingcustomer.page';
import { Serving } from './serving';

/**
 * The ids let an undo find a line after its index has changed.
 */
const item = withLineIds([line({ menuname: 'Burger' }), line({ menuname: 'Beer' })]);
/**
 * Rows are built from this first list, whatever happens to the stored order later, so they can
 * stand for what an outdated screen shows.
 */
const rowOf = (itemindex: number) =>
  ({ orderkey: 'a', title: 'Table. 12', item: item[itemindex], itemindex, detail: { item } }) as unknown as HallRow;

async function hall(fields: Parameters<typeof order>[0] = {}) {
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'] }),
    'user/sam': user({ shopkey: 'cafe1', shopowner: 'staff' }),
    'order/a': order({ state: 3, tableno: 12, paid: 'paid', item, ...fields }),
  });
  const waiter = async () => {
    const device = await deviceOn(project, { uid: 'sam', session: true });
    const [serving, history] = [device.get(Serving), [] as ServeHistoryEntry[]];
    const serve = (index: number, releases = true) => serving.serve(rowOf(index), history, releases);
    // `serve` returns before the order's conclusion reaches its history entry. An undo that came
    // sooner would not find there which table was given up.
    const hasFinished = () => expect.poll(() => history.some(({ updatedata }) => updatedata['detail.state'] === 0)).toBe(true);
    return { device, history, serve, hasFinished, undo: (at: number) => serving.undo(history[at], history) };
  };
  // toMatchObject compares only the fields that are named, so each test lists just what it is
  // about.
  const becomes = (expected: object) => expect.poll(() => project.db.get<Order>('order/a')).toMatchObject(expected);
  return { project, waiter, becomes };
}

// The columns are the title, the changed order fields, whether paid orders give up their table,
// the detail once both lines are served, and the table after the undo.
it.each([
  ['a paid order leaves its table', {}, true, { tableno: null, tablenowas: 12, processdone: true }, 12],
  ['a paid order stays where the shop wants that', {}, false, { tableno: 12, processdone: null }, 12],
  ['an unpaid order stays', { paid: null }, true, { tableno: 12, processdone: null }, 12],
  ['a paid takeaway leaves the board', { tableno: null }, true, { processdone: true }, null],
])('with its last line %s, and the undo of any line brings it back', async (_, fields, releases, detail, tableno) => {
  const { waiter, becomes } = await hall(fields);
  const { serve, undo, history, hasFinished } = await waiter();
  await serve(0, releases);
  await serve(1, releases);
  await hasFinished();
  await becomes({ detail: { state: 0, ...detail } });
  // The newest serve is at index 0, so this undoes the first line while the second stays served.
  // The table still comes back, because the undo looks through both entries of the order.
  await undo(1);
  await becomes({ itemstate: { item_0: 3, item_1: 0 }, detail: { state: 3, processdone: null, tableno } });
  expect(history).toHaveLength(1);
});

it('an order is done when two devices serve its last two lines at once', async () => {
  const { waiter, becomes } = await hall();
  const waiters = [await waiter(), await waiter()];
  // Each device serves a different line, so neither has served the whole order by itself.
  await Promise.all(waiters.map(({ serve }, index) => serve(index)));
  await becomes({ detail: { state: 0, tablenowas: 12 } });
});

it('an undo finds a line that has moved, and leaves a table that has checked out to its new guests', async () => {
  const { project, waiter, becomes } = await hall({ paid: null });
  const { serve, undo, device } = await waiter();
  await serve(1);
  // Only the beer is left, and it moves from index 1 to 0.
  await device.get(OrderLines).change('a', { lines: reworking(item, [item[1]]) });
  // Stands for a checkout: the table is given up, but no entry in this history did it, so the undo
  // must not give it back.
  await project.db.update('order/a', { 'detail.state': 0, 'detail.processdone': true, 'detail.tableno': null, 'detail.tablenowas': 12 });
  await undo(0);
  await becomes({ itemstate: { item_0: 3 }, detail: { state: 3, tableno: null, tablenowas: 12 } });
});

it('a device that has missed a move of the lines still marks the dish that it showed', async () => {
  const { waiter, becomes } = await hall();
  const { serve, device } = await waiter();
  await device.get(OrderLines).change('a', { lines: reworking(item, [item[1]]), allowPaid: true });
  // The row and the field both use the old index 1, yet the mark is expected at index 0, where the
  // beer stands now.
  await device.get(Serving).change(rowOf(1), { 'detail.itemprepare.1': true }, 'Refused');
  await serve(1);
  await becomes({ itemstate: { item_0: 0 }, detail: { state: 0, itemprepare: { 0: true } } });
});

it('an undo does not revive a cancelled order, and a refused serve is told and leaves nothing to undo', async () => {
  const { project, waiter, becomes } = await hall();
  const { serve, undo, history, device } = await waiter();
  await serve(0);
  await project.db.update('order/a', { 'detail.state': -1 });
  // Nothing is written for a cancelled order, but the entry is still dropped. The history is
  // therefore empty before the refused serve, which has to remove its own entry again.
  await undo(0);
  await becomes({ itemstate: { item_0: 0 }, detail: { state: -1 } });
  project.refuse('write', 'order');
  await serve(1);
  expect(device.person.toasts).toEqual([expect.stringContaining('nothing to undo'), expect.stringContaining('not marked as served')]);
  expect(history).toEqual([]);
});

it("the waiting list keeps ten serves, and the rest of the opener's setting", async () => {
  const { device } = await (await hall()).waiter();
  const hallSetting = { priorityCat: ['Bar'], delistCat: [], hallOrdertype: [], hallTableSet: [], notiSound: false };
  const parent: WaitingOpener = { waitingdata: [], menuDoneHistory: [], hallSetting, delistCatRenew() {}, reload() {} };
  const page = device.make(WaitingcustomerPage, { parent });
  // Eleven serves titled 0 to 10 start together. The newest stands first, and title 0 falls out at
  // the limit of ten.
  await Promise.all(Array.from({ length: 11 }, (_, at) => page.singleMenuDone({ ...rowOf(0), title: `${at}` })));
  expect(parent.menuDoneHistory.map(({ title }) => title).join()).toBe('10,9,8,7,6,5,4,3,2,1');

  const setting = page.showWaitingSetting();
  // An empty text has to become an empty list, not a list holding one empty name.
  await device.person.fill({ priorityCat: '', delistCat: 'Tea,Hot Drinks' });
  // The setting is finished only after the tap, so awaiting it alone first would hang.
  await Promise.all([setting, device.person.tap('Done')]);
  expect(parent.hallSetting).toEqual({ ...hallSetting, priorityCat: [], delistCat: ['Tea', 'Hot Drinks'] });
});
