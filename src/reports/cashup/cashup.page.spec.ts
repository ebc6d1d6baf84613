/*
 * Works the cash-up and the cash list as somebody at a till would, from the report page and
 * through its dialogs. `atDrawer` prepares the documents and opens the page; what a test then
 * writes through `project.db` is the work of another till. `device` can lose its connection, and
 * `project` can refuse or delay requests. The results are read from the screens, from the dialogs
 * and from what is stored.
 */
import type { Type } from '@angular/core';
import { describe, expect, it, vi } from 'vitest';
import { cashinoutPath, toDate } from '#records';
import { deviceOn, type Prepared, stamp, user } from '#testing';
import { dayCashOf } from '../cash/day-cash';
import { CashinoutPage } from '../cashinout/cashinout.page';
import { openReport, sale } from '../saleresult/report.fixture';
import { SaleresultPage } from '../saleresult/saleresult.page';
import { CashupPage } from './cashup.page';

/**
 * A Wednesday evening, in the business day whose reports here start at 4:00.
 */
const NOW = '2024-03-06T18:00';
/**
 * One document under its path, to be spread among others. `fields` come last and may replace the
 * date.
 */
const entry = (id: string, time: string, fields: object): Prepared => ({
  [`list/cafe1/cashinout/${id}`]: { createdDate: stamp(`2024-03-06T${time}`), ...fields },
});
/**
 * Two notes of $50 make up its 100. The cashier is another person than the one who is at the till
 * in the tests.
 */
const float = entry('float', '07:00', { startingcash: true, cashin: 100, eachmoney: [{ label: 50, count: 2 }], cashier: { uid: 'max' } });

async function atDrawer(documents: Prepared = {}, now = NOW) {
  const report = await openReport(now, documents);
  const { page, device, person, project } = report;
  async function opened<Modal extends CashupPage | CashinoutPage>(type: Type<Modal>, open: () => unknown) {
    // Counted before the opening, so that a modal from earlier in the test is not taken for the
    // new one.
    const seen = person.saw('modal').length;
    void open();
    await expect.poll(() => person.saw('modal').length).toBe(seen + 1);
    // With the inputs that the opener has passed, the modal shares its day with the report page,
    // as in the running app.
    const modal = device.make(type, (await person.dialog()).inputs as Partial<Modal>);
    await modal.load();
    return modal;
  }
  const openCashup = () => opened(CashupPage, () => page.drawer.openCashupCheck('cashierout'));
  // Read from the project and not from the device, so a write that is still queued there does not
  // show.
  const entries = async () => (await project.db.list({ collection: cashinoutPath('cafe1') })).map(({ data }) => data);
  return { ...report, opened, openCashup, entries };
}

function count(cashup: CashupPage, hundreds: number, other: number | null = null) {
  // The first piece is the $100 note: `count(cashup, 2, 0.5)` makes 200.5.
  cashup.drawer.pieces[0].count = hundreds;
  cashup.drawer.other = other;
  // The numbers are set without a field that could tell of them, so the sums must be asked for.
  cashup.recalc_drawer();
}

it('asks staff for the management password of the shop on show, also at the address, but not before an entry is changed', async () => {
  // Sam is staff and has cafe1 as the current shop, with 1234 as its management password. In
  // cafe3, where Sam is a member too, it is 3333.
  const { project } = await openReport(
    NOW,
    {
      ...entry('change', '08:00', { cashin: 200 }),
      'user/sam': user({ shopkey: 'cafe1', shopowner: 'staff' }),
      'list/cafe1/private/codes': { password_manage: '1234' },
      'list/cafe3': { name: 'Third', members: ['sam'] },
      'list/cafe3/private/codes': { password_manage: '3333' },
    },
    { members: ['olivia', 'sam'] },
  );
  const device = await deviceOn(project, { uid: 'sam', session: true });
  const { person } = device;
  const page = device.make(SaleresultPage);
  await page.tryGetdata();
  await page.shops.shopfiltering('cafe3');
  const enter = (code: string) => person.fill(code).then(() => person.tap('Enter'));

  // Both run together, as the opening waits for the code that is being entered. The password of
  // the own shop does not open the cash-up of cafe3.
  await Promise.all([page.drawer.openCashupCheck('cashierout'), enter('1234')]);
  expect([person.sees('modal'), person.toasts]).toEqual([false, []]);
  void page.drawer.openCashupCheck('cashierout');
  await enter('3333');
  expect((await person.dialog()).component).toBe(CashupPage);

  // Made without inputs, the page takes the running day of the user's own shop. That turns the
  // codes round: 3333 is now wrong and leaves no day.
  const routed = device.make(CashupPage);
  await Promise.all([routed.load(), enter('3333')]);
  expect(routed.day).toBeUndefined();
  await Promise.all([routed.load(), enter('1234')]);
  expect(routed.day?.shop.shopval).toBe('cafe1');

  const list = device.make(CashinoutPage);
  await list.load();
  // Removing the entry of 200 neither asks nor warns.
  await list.removeDetail(list.cash.cashinoutList[0]);
  expect([person.sees('alert'), await project.db.get('list/cafe1/cashinout/change')]).toEqual([false, undefined]);

  // An owner of one shop is no more than staff in another.
  await project.db.update('user/sam', { shopowner: 'owner' });
  // The device has to learn of the new role first, or the next check would still be made for
  // staff.
  await expect.poll(() => device.gv.user?.shopowner).toBe('owner');
  // Without any code stored, even the former password must lead to the message and not to the
  // modal.
  await project.db.set('list/cafe3/private/codes', {});
  await Promise.all([page.drawer.openCashupCheck('cashierout'), enter('3333')]);
  expect(person.toasts).toEqual([expect.stringContaining('no password for management yet')]);
});

describe('the starting cash', () => {
  it('overwrites, after asking, the one that another till has saved meanwhile', async () => {
    const { openCashup, project, person, entries } = await atDrawer();
    const cashup = await openCashup();
    // Saved after the cash-up was loaded, which therefore does not know of it yet.
    for (const [path, data] of Object.entries(float)) await project.db.set(path, data);
    cashup.starting.other = 3.456;
    cashup.recalc_startingcash();

    await Promise.all([cashup.saveCashierIn(), person.tap('Cancel')]);
    expect(await entries()).toMatchObject([{ cashin: 100 }]);
    await Promise.all([cashup.saveCashierIn(), person.tap('Save')]);
    // Still one entry: 3.456 is rounded to 3.46, and the overwritten one moves into its history
    // with its cashier.
    expect(await entries()).toMatchObject([{ cashin: 3.46, cashier: { uid: 'olivia' }, history: [{ cashier: { uid: 'max' } }] }]);
  });

  it('is one entry when two screens save the first at the same moment', async () => {
    const { openCashup, device, entries } = await atDrawer();
    // The second screen finds its day by itself, so the two share no state, and neither has seen a
    // starting cash.
    const [one, other] = [await openCashup(), device.make(CashupPage)];
    await other.load();
    await Promise.all([one, other].map(cashup => cashup.saveCashInFunc(cashup.day!)));
    expect(await entries()).toHaveLength(1);
  });

  it('gives way to a later one when it arrives after that', async () => {
    const { openCashup, device, project, person, entries } = await atDrawer();
    const cashup = await openCashup();
    // From here on a save waits on the device, with the time at which it was made.
    await device.db.setConnected(false);
    cashup.starting.other = 100;
    await cashup.saveCashierIn();
    const { id } = cashup.startmoney!;
    vi.setSystemTime(Date.now() + 60_000);
    // The other till writes to the same id, a minute later by its date.
    await project.db.set(`list/cafe1/cashinout/${id}`, { startingcash: true, cashin: 150, createdDate: new Date() });
    // The waiting 100 is sent now. It is older than the 150, so it must give way, and the user is
    // told.
    await device.db.setConnected(true);
    await expect.poll(() => person.alerts).toContainEqual(expect.stringContaining('starting cash of Wed 6 Mar'));
    expect(await entries()).toMatchObject([{ cashin: 150 }]);
  });

  it('belongs after midnight to the day that is still running, not to the new date', async () => {
    // At 2:00 on the 7th the business day of the 6th has not ended.
    const { openCashup, page, entries } = await atDrawer({}, '2024-03-07T02:00');
    const running = await openCashup();
    expect(running.isRunning).toBe(true);
    await running.close();
    await page.dates.tomorrow();
    const coming = await openCashup();
    // Saving for a day that has yet to begin stores nothing.
    await coming.saveCashierIn();
    expect([coming.isRunning, await entries()]).toEqual([false, []]);
  });
});

describe('the closing count', () => {
  it('is set against the sales and entries up to now, not those that the page has read', async () => {
    const { openCashup, project, page } = await atDrawer({ ...float, ...sale('2024-03-06T09:00', 18) });
    // These arrive after the report page has read its figures. The 15 is stored as text and must
    // be subtracted all the same.
    for (const [path, data] of Object.entries({ ...sale('2024-03-06T17:00', 2), ...entry('milk', '17:30', { cashout: '15' }) }))
      await project.db.set(path, data);
    const cashup = await openCashup();
    count(cashup, 1, 5);
    // 100 to start with, 18 and 2 from sales, less 15 for milk, make 105. The drawer holds one
    // $100 note and 5 besides.
    expect(cashup.summary).toMatchObject({ expected: '$105.00', difference: '+ $0.00' });
    // The page learns of the later sale too, because the cash-up passes on what it reads.
    expect(page.loader.figures.todayCash).toBe(20);
  });

  it('comes back on this device, for this shop and day alone', async () => {
    const { openCashup, page } = await atDrawer();
    const totalIn = async () => {
      const cashup = await openCashup();
      await cashup.close();
      return cashup.totalamount_drawer;
    };
    const first = await openCashup();
    count(first, 2, 0.5);
    // Neither the reset nor the closing loses the count: the next cash-up opens with 200.5 again.
    first.resetCashdrawer();
    await first.close();
    expect(await totalIn()).toBe(200.5);
    await page.shops.shopfiltering('cafe2');
    expect(await totalIn()).toBe(0);
    await page.shops.shopfiltering('');
    // On the next day the count of the day before must not turn up.
    vi.setSystemTime(new Date('2024-03-07T10:00'));
    await page.loader.getdata(new Date());
    expect(await totalIn()).toBe(0);
  });

  it("is kept without a connection, and goes into the day's one report with its earlier stamp", async () => {
    // By the clock of this device, which is slow, that was in five minutes.
    const earlier = stamp('2024-03-06T18:05');
    const report = { startdate: stamp('2024-03-06T04:00'), cashupDate: earlier, totalamount_drawer: 1, todayCash: 7 };
    const { openCashup, device, person, page, days } = await atDrawer({ 'report/cafe1/daily/old': report });
    await device.db.setConnected(false);
    const cashup = await openCashup();
    count(cashup, 3);
    await cashup.cashierout();
    // Without a connection the modal closes as after any save, and the report page shows the 300
    // already.
    expect([cashup.isStale, person.sees('modal'), page.loader.report.cashup.totalamount_drawer]).toEqual([true, false, 300]);

    await device.db.setConnected(true);
    // The report keeps its sales figure of 7, takes the new total, and moves the earlier stamp
    // into the history.
    expect(await days()).toMatchObject([{ todayCash: 7, totalamount_drawer: 300, othercash_drawer: '', cashupDateHistory: [earlier] }]);
  });

  it('gives way to a later count when it arrives after that', async () => {
    const { openCashup, device, project, person, days } = await atDrawer({
      'report/cafe1/daily/old': { startdate: stamp('2024-03-06T04:00') },
    });
    await device.db.setConnected(false);
    const cashup = await openCashup();
    count(cashup, 3);
    await cashup.cashierout();
    vi.setSystemTime(Date.now() + 60_000);
    // Another till's count reaches the report first and is a minute newer than the one that waits
    // on this device.
    await project.db.update('report/cafe1/daily/old', { cashupDate: new Date(), totalamount_drawer: 280 });
    await device.db.setConnected(true);
    await expect.poll(() => person.alerts).toContainEqual(expect.stringContaining('cash-up of Wed 6 Mar'));
    expect(await days()).toMatchObject([{ totalamount_drawer: 280 }]);
  });

  it('keeps the time at which it was made when the server does not answer', async () => {
    const { openCashup, project, days } = await atDrawer();
    const cashup = await openCashup();
    // Keeps reads of the reports failing until `answer` is called, while the write does get
    // through, a second late.
    const answer = project.refuse('read', 'report');
    project.misbehave('write', 'report', { delayMs: 1000, times: 1 });
    const saving = cashup.cashierout();
    await expect.poll(() => project.cloud.switches.list(project.id)).toHaveLength(1);
    const arrivedAt = Date.now();
    await saving;
    answer();
    // The stamp is no later than the write's arrival, so the second of delay has not gone into it.
    expect(Number(toDate((await days())[0].cashupDate))).toBeLessThanOrEqual(arrivedAt);
  });

  it('stays on the screen when it is refused', async () => {
    const { openCashup, project, person, page } = await atDrawer();
    const cashup = await openCashup();
    count(cashup, 3);
    project.refuse('write', 'report');
    await cashup.cashierout();
    // The modal stays open and is no longer saving, so the count can be sent again. The report
    // page has taken nothing over.
    expect([person.sees('modal'), cashup.saving, page.loader.report.cashup]).toEqual([true, false, {}]);
    expect(person.toasts).toEqual([expect.stringContaining('The cash-up was not saved.')]);
  });
});

describe('the cash list', () => {
  // One amount is a text and the other a number, since both occur in stored entries.
  const moves = { ...float, ...entry('a', '08:00', { cashin: '20' }), ...entry('b', '09:00', { cashout: 5.5, reason: 'Milk' }) };

  it('changes the sums of cash-up and report at once', async () => {
    const { openCashup, opened, page, person, entries } = await atDrawer(moves);
    const cashup = await openCashup();
    const list = await opened(CashinoutPage, () => cashup.openCashlist());
    const row = (at: number) => list.cash.cashinoutList[at];
    // 20 in less 5.5 out. The starting cash of 100 is no row of this list.
    expect(list.cash.total).toBe(14.5);

    await list.convertPlusMinus(row(1));
    // The 5.5 has changed sides and joins the 20.
    expect(list.cash).toMatchObject({ totalCashin: 25.5, totalCashout: 0 });
    const editing = list.editCashinout(row(1));
    // This leaves the purpose 'Milk' without an amount, which the form does not accept.
    await person.fill({ cashin: '' });
    await person.tap('Done');
    expect(person.toasts).toEqual(['Please enter amount of cash that put in or take out']);
    await person.fill({ cashout: '7' });
    await Promise.all([editing, person.tap('Done')]);
    await list.removeDetail(row(0));

    // 100 to start with, less the 7 that went out; the 20 was removed.
    expect(cashup.summary?.expected).toBe('$93.00');
    expect(dayCashOf(page.loader.report.cashEntries)).toMatchObject({ totalCashin: 0, totalCashout: 7 });
    expect(await entries()).toMatchObject([{ cashin: '', cashout: '7', reason: 'Milk' }, { cashin: 100 }]);
  });

  it('has the cash that is on no bill yet, once and for good', async () => {
    // Cash of 60 with 4.5 in change, so 55.5 stays in the drawer.
    const taken = (order: string, time: string, fields = {}) => ({
      ...{
        orders: [order],
        entries: [{ type: 'Cash', received: 60, change: 4.5 }],
        takenAt: stamp(`2024-03-06T${time}`),
        till: 'sam',
        bill: null,
      },
      ...fields,
    });
    // Names the payment 'placed', which is thereby on a bill and must not be counted a second
    // time.
    const half = { total: 90, paydone: false, paid: [{ type: 'Cash', received: 60, change: 4.5, tender: 'placed' }] };
    // The refund of 20 does not lower the 55.5 of the first payment. The tip of 5 is left out, as
    // nothing of it was given back.
    const { opened, page, person } = await atDrawer({
      'list/cafe1/tenders/open': taken('a', '17:50', { refunds: { r: { amount: 20, record: {}, at: stamp('2024-03-06T17:55') } } }),
      'list/cafe1/tenders/tip': taken('a', '17:51', { entries: [{ type: 'Cash', received: 5, tip: true }] }),
      'list/cafe1/tenders/placed': taken('c', '17:53'),
      'bill/half': { shopkey: 'cafe1', orderkeyArr: ['c'], createdDate: stamp('2024-03-06T17:53'), data: [half] },
    });
    const list = await opened(CashinoutPage, () => page.drawer.openCashlist());
    // Changes nothing but brings up the message, as the row stands for a payment.
    await list.removeDetail(list.cash.cashinoutList[0]);
    expect([list.cash.cashinoutList.map(({ id }) => id), list.cash.totalCashin, person.toasts]).toEqual([
      ['open'],
      55.5,
      ['Please complete its bill.'],
    ]);
  });

  it('takes back a refused change, and drops an entry that is gone', async () => {
    const { opened, page, project } = await atDrawer(moves);
    const list = await opened(CashinoutPage, () => page.drawer.openCashlist());
    const [first, second] = list.cash.cashinoutList;
    // Another till deletes the entry while this list still shows it.
    await project.db.delete('list/cafe1/cashinout/b');
    // The update finds no document and fails, and the reading that follows drops the row.
    await list.convertPlusMinus(second);
    project.refuse('write', 'list/cafe1/cashinout');
    await list.removeDetail(first);
    // The refused removal has put the first entry back just as it was.
    expect(list.cash.cashinoutList).toEqual([first]);
  });
});
