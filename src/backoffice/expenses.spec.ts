/*
 * Tests the daily, weekly and add-expense components together on a device signed in as `sam`, with
 * data of the shop `cafe`. Each test starts with `openBook`, which returns once the daily list has
 * loaded. The components are then driven through their methods, without their templates' buttons.
 * Values that arrive through live lists are polled, since they come some time after the write.
 */
import { expect, it, vi } from 'vitest';
import { addDays, midnightOf } from '#records';
import { expenseGroupsPath, expenseSuppliersPath } from '#records/expenses';
import { deviceOn, type Prepared } from '#testing';
import { AddExpensePage } from './add-expense/add-expense.page';
import { DailyComponent } from './expense-manage/daily/daily.component';
import { WeeklyComponent } from './expense-manage/weekly/weekly.component';
import { cafeWith } from './team.fixture';

const today = midnightOf(new Date());
/**
 * The amount is `unknown` so that a test can also store text or null.
 */
const expense = (createdDate: Date, paidBy: string, amount: unknown) => ({
  group: 'Kitchen',
  supplier: 'Fresh Co',
  paidBy,
  amount,
  createdDate,
});

async function openBook(documents: Prepared = {}) {
  const project = await cafeWith(documents);
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const daily = device.make(DailyComponent);
  daily.ngOnInit();
  await expect.poll(() => daily.isLoading).toBe(false);
  const form = (inputs: Partial<AddExpensePage>) => {
    const page = device.make(AddExpensePage, inputs);
    page.ngOnInit();
    return page;
  };
  return { project, device, daily, form };
}

it('files a new expense under the day that is shown, and adds its group and supplier to the choices', async () => {
  const { project, device, daily, form } = await openBook();
  // On the day before, an expense filed under the present moment would be missing from the list
  // and fail the test.
  daily.prevDay();
  const page = form({ start: daily.start, isToday: daily.isToday, group: 'Kitchen', supplier: 'Fresh Co', paidBy: 'CASH' });
  // The tap runs beside the call, because the call may not end before its alert is answered.
  await Promise.all([page.addExpense(), device.person.tap('OK')]);
  expect(device.person.alerts).toEqual(['amount is required']);

  Object.assign(page, { amount: 110, gst: 10 });
  // Two calls at once stand for a double tap. A total of 110, not 220, shows that one expense was
  // recorded.
  await Promise.all([page.addExpense(), page.addExpense()]);
  await expect.poll(() => daily.daily?.total).toEqual({ amount: 110, gst: 10 });
  await expect.poll(() => project.db.list({ collection: expenseGroupsPath('cafe') })).toMatchObject([{ data: { name: 'Kitchen' } }]);
  await expect.poll(() => project.db.list({ collection: expenseSuppliersPath('cafe') })).toMatchObject([{ data: { belongGroup: '' } }]);
});

it("frees the form after a refused edit, and then keeps another device's change", async () => {
  const path = 'list/cafe/expense/a';
  const { project, device, daily, form } = await openBook({ [path]: expense(today, 'CASH', 5) });
  const page = form({ docId: 'a', expense: daily.daily?.expenses[0] });
  page.amount = 7;
  // Returns the function that lifts the refusal again.
  const allow = project.refuse('write', path);
  await page.updateExpense();
  expect([device.person.toasts[0], page.uploading]).toEqual([expect.stringContaining('not saved'), false]);
  // The list must show the stored 5, not the 7 that was refused.
  await expect.poll(() => daily.daily?.total.amount).toBe(5);

  allow();
  // Written past the open form, which still holds the expense without a note. The note survives
  // only if the update sends changes and not the whole expense.
  await project.db.update(path, { note: 'Invoice 12' });
  await page.updateExpense();
  expect(await project.db.get(path)).toMatchObject({ id: 'a', amount: 7, note: 'Invoice 12', modifiedBy: { uid: 'sam' } });
});

it('lists one calendar day, under its filter, and goes on with the next when it is left open overnight', async () => {
  // One expense lies a millisecond before the next midnight and one exactly on it, which tests
  // both sides of the day's end.
  const { device, daily } = await openBook({
    'list/cafe/expense/first': expense(today, 'B/T', '2.50'),
    'list/cafe/expense/last': expense(new Date(+addDays(today, 1) - 1), 'UNPAID', null),
    'list/cafe/expense/tomorrow': expense(addDays(today, 1), 'B/T', 9),
  });
  const ids = () => daily.daily?.expenses.map(({ id }) => id);
  // The newest comes first. The text '2.50' and the null add up to 2.5.
  expect([ids(), daily.daily?.total.amount]).toEqual([['last', 'first'], 2.5]);
  daily.changeFilter('paid', 'B/T');
  await expect.poll(ids).toEqual(['first']);

  device.shell.pause();
  // One minute past the next midnight, so resuming finds a new day. Its only expense is paid by
  // 'B/T' and passes the filter that is still set.
  vi.setSystemTime(+addDays(today, 1) + 60_000);
  device.shell.resume();
  vi.useRealTimers();
  await expect.poll(ids).toEqual(['tomorrow']);
});

it('sums the week from last Monday on a Sunday, and moves it with its start day', async () => {
  // With Monday as start day this Sunday closes the week that began on 23 February. The 'CHQ'
  // expense of 22 February falls just outside, so its key must be missing.
  const sunday = new Date('2026-03-01T15:00');
  const { device } = await openBook({
    'list/cafe/expense/a': expense(sunday, 'CASH', 0.1),
    'list/cafe/expense/b': expense(sunday, 'B/T', 0.2),
    'list/cafe/expense/c': expense(addDays(sunday, -7), 'CHQ', 9),
  });
  vi.setSystemTime(sunday);
  const weekly = device.make(WeeklyComponent);
  weekly.ngOnInit();
  vi.useRealTimers();
  // Plain addition of 0.1 and 0.2 gives 0.30000000000000004, so this also demands a rounded sum.
  await expect.poll(() => weekly.sums?.paymentTypeTotal).toEqual([0.3, 0, 0, 0, 0, 0, 0]);
  expect([weekly.start.getDate(), weekly.isThisWeek, [...weekly.sums!.paymentTypeGroups.keys()]]).toEqual([23, true, ['B_T', 'CASH']]);

  // From 23 February the start goes four days forward to the 27th, three forward to 2 March and
  // one back to 1 March.
  const firstDays = [5, 1, 0].map(weekday => (weekly.setStartDay(weekday), weekly.start.getDate()));
  expect(firstDays).toEqual([27, 2, 1]);
});
