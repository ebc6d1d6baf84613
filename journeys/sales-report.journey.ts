/*
 * Walks one shop's trade through the sales report, from live figures on the day itself to stored
 * daily and monthly reports. Three seeded orders supply the numbers, so changing a price or a
 * quantity there shifts the expected figures further down. The steps share one page and one world
 * and build on each other: the starting cash feeds the drawer total, the cash-up creates the first
 * stored report, and each move of the clock turns open days into past ones.
 */
import { text } from 'node:stream/consumers';
import type { Page } from 'playwright-core';
import { expect, it, vi } from 'vitest';
import type { DailyReport, MonthlyReport } from '#records';
import { textOf } from '../cloud/printers/read-job';
import { openWorld, type World } from './open-world';
import { card, count } from './report-steps';
import { sees, tap, tapTopmost } from './steps';

/**
 * Fixes the offset at +10:00, which Brisbane keeps all year, so the times agree with the shop's
 * timeZoneId whatever zone the machine runs in.
 */
const at = (time: string) => new Date(`2024-${time}+10:00`);
const chart = (page: Page) => page.locator('app-chart-card');
const dateBar = (page: Page) => page.locator('app-date-bar:not(.compact)');
const view = (page: Page, name: string) => page.locator('ion-segment-button', { hasText: name }).click();

/** Wednesday morning at the Test Cafe: a table that paid cash, a takeaway with a discount and a tip, and an online order. */
function tradeAtCafe({ documents, cloud }: World) {
  const shopkey = 'cafe1';
  const printer_setting = [{ name: 'Counter', type: 'Tcp/Ip', ip: cloud.paperPrinter.address, receipt: true }];
  documents.update('list/cafe1', {
    printer_setting,
    showcashdrawer: true,
    resettime: 4,
    POSTYPE: 'table',
    timeZoneId: 'Australia/Brisbane',
  });
  documents.update('user/owner', { shopkey, shopname: 'Test Cafe' });
  const latte = (quantity: number) => ({
    menukey: 'latte',
    menuname: 'Latte',
    category: 'Hot Drinks',
    menuprice: 5,
    quantity,
    total: 5 * quantity,
  });
  const cake = { menukey: 'cake', menuname: 'Cake', category: 'Cakes', menuprice: 8, quantity: 1, total: 8 };
  // Stores an order, and a bill beside it only when paidAt is given. In orderinfo the spread of
  // info comes last and so overrides the defaults for pickup and paid. The online order below has
  // no bill; its 20 reaches the report from the order alone.
  const sell = (orderno: string, time: string, item: object[], info: object, paidAt?: string, part?: object) => {
    const order = {
      orderinfo: { orderno, orderdate: at(`03-06T${time}`), pickup: 'pickup', paid: 'paid', ...info },
      detail: { shopkey, state: 0, item },
    };
    const lists = { orderkeyArr: [orderno], ordernoArr: [orderno], stateArr: [0] };
    documents.set(`order/${orderno}`, order);
    if (paidAt)
      documents.set(`bill/${orderno}`, {
        shopkey,
        ...lists,
        createdDate: at(`03-06T${paidAt}`),
        tbldata: [order],
        data: [{ item, paydone: true, ...part }],
      });
  };
  sell('100001', '09:10', [latte(2), cake], { pickup: 'dinein' }, '09:40', {
    total: 18,
    paid: [{ type: 'Cash', received: 20, change: 2 }],
  });
  // A cake at 8 less 1 makes 7 by card. The 2 marked as tip stays out of the payment total.
  sell('100002', '09:20', [cake], {}, '09:25', {
    subtotal: 8,
    total: 7,
    adjusttotal: [{ title: 'discount', name: 'Staff', type: '$', rate: 1, amount: -1 }],
    paid: [
      { type: 'Card', received: 7 },
      { type: 'Card', received: 2, tip: true },
    ],
  });
  sell('100003', '09:30', [latte(4)], { paid: 'app-paid', ordertotal: 20 });
}

it('follows a day from its sales to the report of its month', async () => {
  const world = await openWorld({ time: at('03-06T10:00') });
  tradeAtCafe(world);
  const days = () => world.documents.list<DailyReport>({ collection: 'report/cafe1/daily' }).map(({ data }) => data);
  const page = await world.open('/home', { as: 'owner', screen: 'tablet', stored: { savedcont: 'business' } });
  // Both clocks have to move: vi sets the one of the test process, page.clock the one of the
  // browser. The comma expression returns the second promise, so awaiting moveOn waits for the
  // browser.
  const moveOn = (time: string) => (vi.setSystemTime(at(time)), page.clock.setSystemTime(at(time)));
  await tapTopmost(page, 'Sales Report');

  await sees(dateBar(page), 'Today Wed 6 Mar 2024');
  await sees(chart(page), 'Total Payments $45.00');
  await sees(card(page, 'Payment Summary'), 'Card $7.00 Cash $18.00 App Paid* $20.00');
  // Gross is before the discount: 18 + 8 + 20 = 46. GST is an eleventh of the 45 left after it,
  // 4.0909, shown as 4.09.
  await sees(card(page, 'Sales Summary'), 'Gross Sales $46.00 Discount - $1.00 * GST collected $4.09');
  await sees(card(page, 'Order Type'), 'Takeaway × 2 $28.00 Dine in × 1 $18.00');
  await sees(card(page, 'Tip'), 'Total Tips $2.00');
  // Only the two billed orders count here: (18 + 7) / 2 = 12.50.
  await sees(card(page, 'Bill Summary'), 'Avg Payment $12.50');
  await sees(card(page, 'Top-Selling Menu'), 'Latte 6 $30.00 Cake 2 $16.00');
  await page.getByRole('img', { name: 'AM 9: $46.00', exact: true }).waitFor();
  expect(days()).toEqual([]);

  await tap(page, 'Discount');
  // The time is that of the bill, 9:25, and not that of the order, 9:20.
  await sees(page.locator('app-salesresult-popover'), 'Takeaway AM9:25 (6th) #100002 bill Staff $1 -$1.00');
  // It takes no key until it has opened fully.
  await expect.poll(() => page.keyboard.press('Escape').then(() => page.locator('ion-popover').count())).toBe(0);

  await tap(page, 'Set Starting Cash');
  const cashup = await count(page, { $50: 2, $20: 5 });
  await sees(cashup, 'Total $200.00');
  await tap(cashup, 'Save');
  // Two 50s and five 20s make 200, and the cash sale adds 20 - 2 = 18.
  await sees(card(page, 'Cash Drawer'), 'Cash in Drawer $218.00');
  const [float, ...others] = world.documents.list({ collection: 'list/cafe1/cashinout' });
  expect(others).toEqual([]);
  expect(float.data).toMatchObject({ startingcash: true, reason: 'Starting Cash', cashin: 200, history: [], cashier: { role: 'owner' } });
  await cashup.waitFor({ state: 'detached' });

  await tap(page, 'Home');
  await tapTopmost(page, /Order Management/);
  await tap(page, 'Tools');
  await page.locator('app-more').getByText('Open Cashdrawer').click();
  await page.getByPlaceholder('Amount of Taking cash out').fill('15');
  await page.getByPlaceholder('Purpose (optional)').fill('Milk');
  await tap(page.locator('ion-alert'), 'Done');
  await expect.poll(() => world.documents.list({ collection: 'list/cafe1/cashinout' })).toHaveLength(2);
  await tap(page, 'Home');
  await tapTopmost(page, 'Sales Report');
  await sees(card(page, 'Cash Drawer'), 'Cash in Drawer $203.00', 'Cash In / Out $-15.00');

  await tap(page, 'Cash Up');
  await count(page, { $100: 1, $50: 2, $2: 1 });
  // One 100, two 50s and one 2 make 202, against 218 - 15 = 203 expected.
  await sees(cashup, 'Total Cash in Drawer $202.00', '= Cash Expected $203.00', '= Cash Difference - $1.00');
  await tap(cashup, 'Cash Up');
  await cashup.waitFor({ state: 'detached' });
  const counted = { startingcash: 200, totalamount_drawer: 202 };
  expect(days()).toMatchObject([counted]);
  // The cash-up stores the counted money, but no sales figures yet: the day is still running.
  expect(days()[0]).not.toHaveProperty('ordertypes');

  await tap(page, 'Print');
  await tap(page, 'Print with Top Sales');
  await expect
    .poll(() => world.cloud.paperPrinter.jobs.map(({ bytes }) => textOf(bytes).join(' ').replace(/\s+/g, ' ')))
    // The first has opened the drawer.
    .toEqual(['', expect.stringMatching(/Test Cafe.*D-Report.*Latte X 6 \$30.00.*Gross sales \$46.00.*Net Sales \$45.00/)]);

  await moveOn('03-07T10:00');
  await page.reload();
  await sees(chart(page), 'Total Payments $0');
  await tap(dateBar(page), 'Previous');
  await sees(chart(page), '$45.00');
  // Now that the day is over its report has the sales too, and they must join the counted amounts,
  // not replace them. The same holds for the recalculation below.
  await expect.poll(days).toMatchObject([{ ...counted, todayCash: 18, ordertypes: { delivery: 0, takeaway: 2, dinein: 1, missing: 0 } }]);
  const [{ createdDate }] = days();
  // Time has to pass, or the recalculated report might not get a later createdDate than the one
  // just read.
  await page.clock.fastForward(5000);
  await tap(page, 'Re-calculating');
  await expect.poll(() => days().map(day => Number(day.createdDate) > Number(createdDate))).toEqual([true]);
  expect(days()).toMatchObject([counted]);

  await view(page, 'Weekly');
  await page.getByRole('img', { name: 'Wed: $45.00', exact: true }).waitFor();
  await sees(dateBar(page), 'Sun 3 Mar 2024 ~ Sat 9 Mar 2024');
  // Sunday 3 to Wednesday 6: the four days of this week that are over on Thursday the 7th.
  expect(days()).toHaveLength(4);

  // The page has stood open since.
  await moveOn('04-02T10:00');
  // The clock says April, yet the view opens on March, the month of the week last shown.
  await view(page, 'Monthly');
  await page.getByRole('img', { name: '6: $45.00', exact: true }).waitFor();
  await sees(dateBar(page), '1 ~ 31 Mar 2024');
  await sees(page.locator('app-month-calendar'), '6 $45.00');
  // Days without a sale get a report too, which makes 31 for March.
  expect(days()).toHaveLength(31);
  const months = () => world.documents.list<MonthlyReport>({ collection: 'report/cafe1/monthly' });
  await expect.poll(months).toMatchObject([{ data: { monthkey: '3/2024', dailydata: { length: 31 } } }]);

  // The wait starts before the tap, as a download that began in between would be missed.
  const [file] = await Promise.all([page.waitForEvent('download'), tap(page, 'Download')]);
  // The browser may put "_" for the "~".
  expect(file.suggestedFilename()).toMatch(/^Test Cafe_1 . 31 Mar 2024.csv$/);
  // Drops the heading line. The last column is the share of the gross 46 in percent: 30 / 46 gives
  // 65.22 and 16 / 46 gives 34.78.
  const [, ...items] = (await text(await file.createReadStream())).split('\n');
  expect(items).toEqual(['Latte,Hot Drinks,30,6,65.22', 'Cake,Cakes,16,2,34.78']);
});
