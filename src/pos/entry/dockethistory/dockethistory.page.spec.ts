/*
 * Checks the docket history on a test project that holds one business day of orders. The sketches
 * differ in table, payment, state and shop, and their keys double as order numbers, so a list can
 * be compared as a string of names. Each test builds its own page through historyOf, which has
 * already read the day once when it returns. The tests then tap filters, or change the database
 * behind the page.
 */
import { expect, it, vi } from 'vitest';
import type { CardActions } from '#pos/board';
import { businessDay } from '#records';
import { deviceOn, line, order, projectWith, shop, stamp, user } from '#testing';
import { DockethistoryPage } from './dockethistory.page';
import type { Selection } from './history-rules';

const day = businessDay(new Date('2026-03-04T12:00'));
/**
 * Both orders carry the refund of the bill they share. It is one refund of 2, so a total must not
 * make 4 of it.
 */
const bill = { groupbill: 2, orderkeyArr: ['first', 'second'], ordernoArr: ['first', 'second'], refundamount: 2, refundcount: 1 };
const sketches: Record<string, Parameters<typeof order>[0]> = {
  first: { state: 0, paid: 'paid', pickup: 'dinein', orderinfo: bill, detail: { tablenowas: 5 } },
  second: { state: 0, paid: 'paid', pickup: 'dinein', orderinfo: bill, detail: { tablenowas: 5 } },
  moved: { tableno: 7, detail: { tablenowas: 5 } },
  seated: { tableno: 5, state: 2, item: [line(), line({ canceled: 'outstock' })] },
  online: { paid: 'app-paid' },
  cancelled: { state: -1 },
  voided: { shopkey: 'cc_cafe1', pickup: 'delivery' },
  foreign: { shopkey: 'rival' },
};

async function historyOf(selectedtable: Selection) {
  // Each order is placed a millisecond after the one before it, which fixes the order of the list:
  // the latest comes first.
  const orders = Object.entries(sketches).map(([orderno, sketch], at) => [
    `order/${orderno}`,
    order({ orderno, orderdate: stamp(Number(day.start) + 1 + at), ...sketch }),
  ]);
  const project = await projectWith({
    'list/cafe1': shop({ members: ['sam'] }),
    'user/sam': user({ shopkey: 'cafe1' }),
    'order/tomorrow': order({ orderdate: stamp(day.end) }),
    ...Object.fromEntries(orders),
  });
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const page = device.make(DockethistoryPage, {
    parent: {} as CardActions,
    shopkey: 'cafe1',
    start: day.start,
    end: day.end,
    selectedtable,
  });
  await page.getdata();
  return { page, project, device, listed: () => page.listed.map(({ orderkey }) => orderkey).join(' ') };
}

it("lists a table's dockets, with or without those that have left it", async () => {
  const { page, listed } = await historyOf(5);
  // Seven orders belong to the day: foreign is another shop's, and tomorrow sits exactly on the
  // end, which is no longer part of it. Four of them are or were at table 5, at 4.5 each.
  expect([listed(), page.count, page.hasMovedOut, page.totalamount, page.totalrefund]).toEqual([
    'seated moved second first',
    '4 / 7',
    true,
    18,
    2,
  ]);
  page.selectDoneFilter('done');
  expect(page.count).toBe('2 / 4');
  page.selectFilter();
  page.toggleMovedOut();
  // hasMovedOut stays true while those dockets are hidden: it tells that there are some, not that
  // they are shown.
  expect([listed(), page.hasMovedOut, page.totalamount]).toEqual(['seated', true, 4.5]);
  expect((await historyOf('pickup')).listed()).toBe('cancelled online');
});

it('lists what was placed earlier for the day too', async () => {
  const { page, project, listed } = await historyOf('delivery');
  // Both are placed just before the day starts, so only the time they are wanted for can bring one
  // in. That time is also the key, which shows which one came.
  for (const wantedAt of ['2026-03-04T18:30', '2026-03-05T18:30'])
    await project.db.set(
      `order/${wantedAt}`,
      order({ pickup: 'delivery', orderdate: stamp(Number(day.start) - 1), orderinfo: { wantedAt } }),
    );
  await page.getdata();
  expect(listed()).toBe('voided 2026-03-04T18:30');
});

it('steps through its filters, one at a time', async () => {
  const { page, listed } = await historyOf('all');
  const all = listed();
  // Collects the list after each tap, so one expectation covers a whole round of a filter.
  const after = (tap: () => void, times = 1) => Array.from({ length: times }, () => (tap(), listed()));
  expect(after(() => page.selectPayFilter(), 4)).toEqual(['online second first', 'online', 'voided cancelled seated moved', all]);
  // The first tap also finds seated, which merely has a cancelled line. The second leaves the
  // order under the cc_ key.
  expect(after(() => page.selectDoneFilter('cancelled'), 2)).toEqual(['cancelled seated', 'voided']);
  // Picking a bill sets the filter before it aside, and letting go of it brings that filter back.
  expect(after(() => page.togglePayArr(bill.ordernoArr), 2)).toEqual(['second first', 'voided']);
  expect(after(() => page.selectRefundFilter(), 2)).toEqual(['second first', all]);
  // Without a filter the count has no second number. 27 is six times 4.5, so one of the seven
  // listed adds nothing.
  expect([page.count, page.totalamount]).toEqual(['7', 27]);
});

it('does not take a docket to the counter that another till has paid since', async () => {
  const { page, project, device } = await historyOf(5);
  // Written straight to the database after the page has read its day, as a payment at another till
  // would be.
  await project.db.update('order/seated', { 'orderinfo.paid': 'paid' });
  await page.singlepay(page.listed[0]);
  expect([device.person.toasts, device.person.closings, page.listed[0].orderinfo.paid]).toEqual([
    ['This order has been paid.'],
    [],
    'paid',
  ]);
});

it('says when the day could not be read', async () => {
  const { page, device } = await historyOf(5);
  // Fails one read only. The read in historyOf has succeeded by then, so this is a reload that
  // goes wrong.
  vi.spyOn(device.db, 'currentList').mockRejectedValueOnce(new Error('Away'));
  await page.getdata();
  // Loading has to end after a failure too, and hasFailed tells it from a day without orders.
  expect([page.loading, page.hasFailed]).toEqual([false, true]);
});
