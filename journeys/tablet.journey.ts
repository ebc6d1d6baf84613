import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { DeviceRegistration } from '#records';
import { layout, table } from '../cloud/seed/shop-parts';
import { card, openBoard, staffAtCafe } from './board-steps';
import { travel } from './addresses/travel';
import { openWorld } from './open-world';
import { checkOut, selectTable } from './pay-steps';
import { button, onDevice, ordersAt, sees, tap, tapTopmost } from './steps';
import { PROJECT } from './world';

const TABLET = '/orderrecords/clienttablet';

async function exitWith(tablet: Page, code: string, wayOut = 'app-tablet-side-panel app-escape-button') {
  // In one go: a busy machine must not stretch the three taps beyond their second.
  await tablet.locator(wayOut).evaluate((hidden: HTMLElement) => [1, 2, 3].forEach(() => hidden.click()));
  await tablet.getByPlaceholder('Password').fill(code);
  await tap(tablet, 'Exit');
  await tablet.getByPlaceholder('Password').waitFor({ state: 'detached' });
}

it("guests order and call at a table's tablet, which only the code leads out of", async () => {
  const world = await openWorld();
  const { documents } = world;
  const floor = { POSTYPE: 'table', resettime: 0, ...layout([table(5, 0, 0)]) };
  staffAtCafe(world, { ...floor, POS_options: { displayProcess: 4 }, clienttablet_options: { activation: true } });
  documents.set('list/cafe1/private/codes', { password_manage: '1234' });
  const [tablet, board] = await Promise.all([
    world.open('/home', { as: 'staff', screen: 'tablet', shell: 'android', stored: { savedcont: 'business' } }),
    openBoard(world, { as: 'staff' }),
  ]);
  const attract = tablet.locator('app-attract-screen');
  const panel = tablet.locator('app-tablet-side-panel');

  const otherTab = await tablet.context().newPage();
  await otherTab.goto('/checkinlist');

  // Staff set the tablet up, at first for a table that the shop does not have
  await tap(tablet, 'Customer Tablet');
  await tablet.getByPlaceholder('Table Number').fill('55');
  await tap(tablet, 'Enter');
  await exitWith(tablet, '1234', 'app-attract-screen [aria-label="Locked"]');
  await tap(tablet, 'Customer Tablet');
  await tablet.getByPlaceholder('Table Number').fill('5');
  await tap(tablet, 'Enter');
  await sees(attract, '5', 'Test Cafe', 'Touch anywhere to start');
  expect([await onDevice(tablet, 'clientTablet_number'), await onDevice(tablet, 'lock_clientTablet')]).toEqual([5, true]);

  // Neither the back button, another address nor another tab leads to the board
  await tablet.evaluate('shell.back()');
  await travel(tablet, '/orderrecords');
  await tablet.waitForURL(TABLET);
  await otherTab.waitForURL(TABLET);
  await otherTab.close();

  // Nor does it when the tablet has lost its storage, but not its sign-in
  const registered = () => documents.list<DeviceRegistration>({ collection: 'list/cafe1/Devices' }).map(({ data }) => data.storageData);
  await expect.poll(registered).toMatchObject([{ clientTablet_number: 5, lock_clientTablet: true }]);
  // Last of all, the device notes when it was copied.
  const copiedAt = registered()[0]?.storageData as Date;
  await expect.poll(() => onDevice(tablet, 'storageData')).toEqual({ $date: copiedAt.getTime() });
  // An app that still runs could note a copy after that, and the storage would not look lost.
  await tablet.goto('/policy.html');
  await tablet.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.startsWith('CapacitorStorage.')) localStorage.removeItem(key);
  });
  await tablet.goto('/home');
  await tablet.waitForURL(TABLET);
  await tap(attract, 'Touch anywhere to start');
  await sees(panel, 'Table. 5', 'Add menus', 'Tap menus to start order', 'Call Attendant', 'Checkout');

  // An order
  const latte = tablet.locator('app-menu-card', { hasText: 'Latte' });
  await latte.click();
  await tablet.locator('app-detail').getByText('Large').click();
  await tap(tablet, 'More');
  await tap(tablet.locator('app-detail'), /Add/);
  await sees(panel, 'Cart', 'Latte × 2', '$10.00', 'Size Large', '+$2.00', 'Total $12.00');
  await sees(latte.locator('.sv-no'), '2');
  await tap(panel, 'Place Order');
  await sees(panel, 'Your order has been placed!');
  await sees(panel.locator('.orderState1'), 'Latte × 2');
  await sees(panel.getByLabel('Progress'), '1', 'Preparing', 'Ready', 'Done');
  const [{ id, data }, ...others] = ordersAt(world, 'cafe1');
  expect(others).toEqual([]);
  expect(data).toMatchObject({
    orderinfo: { name: 'Table Order', contact: '', uid: null, ordertotal: 12, pickup: 'dinein', customerorder: true, pax: null },
    detail: { state: 1, tableno: 5, cooktime: null, processdone: null },
    itemstate: {},
  });

  // Staff confirm it
  await selectTable(board, 5);
  await tap(card(board, id), '15m');
  await panel.locator('.orderState2 header button').click();
  await sees(panel.locator('.orderState2'), `#${data.orderinfo.orderno}`);
  await expect.poll(() => panel.getByRole('timer').innerText()).toMatch(/^1[45]:\d\d$/);

  // A call, which staff clear by choosing the table anew
  await board.locator('[data-table="5"]').click();
  await tap(panel, 'Call Attendant');
  await tapTopmost(tablet, 'Confirm');
  await tablet.getByText('Requested an attendant').waitFor();
  await button(panel, 'Waiting').waitFor();
  await expect.poll(() => documents.get('list/cafe1/tablecall/5')).toMatchObject({ call: true, checkout: false });
  const calls = world.cloud.outbox.pushes.list(PROJECT).filter(({ body }) => body === 'from Table. 5');
  expect(calls).toMatchObject([{ topic: 'cafe1' }]);
  await board.locator('[data-table="5"]').getByLabel('Calls staff').click();
  await button(panel, 'Call Attendant').waitFor();

  // Staff lock the table and open it again
  await tap(board, 'Lock');
  await button(attract, 'Locked').waitFor();
  await attract.click();
  await tap(board, 'Open');
  await tap(attract, 'Touch anywhere to start');
  await attract.waitFor({ state: 'detached' });

  // The table is served, and pays
  for (const name of ['Prepared', 'Served']) await tap(card(board, id), name);
  const pay = await checkOut(board, 5);
  for (const name of ['$20', 'Pay Cash', 'Done']) await tap(pay, name);
  await tap(attract, 'Touch anywhere to start');

  // The way out
  await exitWith(tablet, '0000');
  expect(await onDevice(tablet, 'lock_clientTablet')).toBe(true);
  await exitWith(tablet, '1234');
  await tablet.waitForURL('/home');
  expect(await onDevice(tablet, 'lock_clientTablet')).toBe(null);
});
