/*
 * Plays what happens when tables are moved, merged or timed while several devices look at them.
 * One page makes the change, and the journey then waits for it on another till or on a guest's
 * phone, neither of which is reloaded. The store is read in between to check where an order or a
 * timer really stands. The steps depend on their order: a guest's page has to be open before the
 * change, since one opened later would show the new state anyway.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { card, openBoard, staffAtCafe, storedOrder, storeOrder } from './board-steps';
import { finishEntry, touch } from './entry-steps';
import { openWorld } from './open-world';
import { checkOut } from './pay-steps';
import { button, cartWith, ordersAt, sees, tap } from './steps';

/**
 * Nothing is looked up until the locator is used, so it fits any till and stays valid when the
 * floor is drawn anew.
 */
const cell = (page: Page, table: number) => page.locator(`[data-table="${table}"]`);
const floor = { POSTYPE: 'table', gridSet: null, realTables: [] };

it('a waiter moves a table, takes the move back, and moves it again', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { ...floor, POS_options: {} });
  // The table number comes after the spread, so it wins over one that the shop's details might
  // carry.
  storeOrder(world, 'a', { detail: { ...shop, tableno: 5 } });
  const page = await openBoard(world, { as: 'staff' });
  await cell(page, 5).click();

  // Both rounds start from table 5, as the undo brings the docket back there. The second note says
  // '2nd', so the number of moves is remembered although the first was undone.
  for (const note of ['Move from Table. 5', '2nd move from Table. 5']) {
    await tap(page, 'Move Table');
    await page.getByText('Select a table to move 1 docket').waitFor();
    await cell(page, 7).click();
    await expect.poll(() => storedOrder(world, 'a').detail.tableno).toBe(7);
    // Matches part of a text, so it also covers the longer prompt with the number of dockets. The
    // taps on the card come after it has gone.
    await page.getByText('Select a table to move').waitFor({ state: 'detached' });
    await card(page, 'a').getByText('Table.7').click();
    await sees(card(page, 'a'), note);
    await tap(page, 'Undo Table Move');
    // The undo selects table 5 again, and the next round's 'Move Table' relies on that selection.
    await cell(page, 5).locator('.colSelected').waitFor();
    expect(storedOrder(world, 'a').detail).toMatchObject({ tableno: 5, tablenowas: null });
  }
});

// Three guests of table 12 order one Latte each: one before the move, one after being told of it,
// and one whose device was offline meanwhile. A fourth comes after the move and belongs to table
// 12 again.
it('a party is moved while one of its guests still chooses and another has no network, and its bill has what all of them order', async () => {
  const world = await openWorld({
    expectedErrors: /ERR_INTERNET_DISCONNECTED|WebChannelConnection|Could not reach Cloud Firestore|cleardot/,
  });
  staffAtCafe(world, { ...floor, POS_options: { uQRcontrol: true, blockTableOrderUrl: true } });
  const open = () => world.open('/q/t12');
  // The pages open side by side, but the results keep the order of the list, so each name gets its
  // own page.
  const [till, other, first, choosing, offline] = await Promise.all([
    openBoard(world, { as: 'staff' }),
    openBoard(world, { as: 'staff' }),
    ...[open(), open(), open()],
  ]);
  const order = async (guest: Page) => {
    await tap(guest, /Place order/);
    await guest.getByText('Order has done').waitFor();
  };
  await cartWith(first, 'Latte');
  await order(first);
  await cartWith(offline, 'Latte');
  // Cut off with a full cart and before the move, so this guest cannot learn of it. The switch
  // acts on the page's whole browser context.
  await offline.context().setOffline(true);

  await cell(till, 12).click();
  await tap(till, 'Move Table');
  await cell(till, 5).click();
  await sees(choosing.locator('app-shop'), 'Table. 5');
  // The same address leads to table 12 again: the move took along the guests who were there, not
  // the link.
  const newGuest = await open();
  await sees(newGuest.locator('app-shop'), 'Table. 12');
  await sees(await cartWith(choosing, 'Latte'), 'You have moved to Table. 5. Your order goes there.');
  await order(choosing);
  await offline.context().setOffline(false);
  await order(offline);
  await cartWith(newGuest, 'Latte');
  await order(newGuest);

  // Checks that both tables occur among the orders, not how many each has; the bill below settles
  // that for table 5.
  expect(ordersAt(world, 'cafe1').map(({ data }) => data.detail.tableno)).toEqual(expect.arrayContaining([5, 12]));
  // Checked out on the till that did not make the move. The three are those of the first, the
  // choosing and the offline guest; a fourth would mean that the new guest's order had followed
  // the move.
  await sees(await checkOut(other, 5), 'Latte x3');
});

it('a guest of a merged table stays there when its code is renewed, and comes back when the merge is undone', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { ...floor, POS_options: { uQRcontrol: true }, testfeature: { mergeTable: true, tablePax: true } });
  // Gives table 5 a link of its own, so that the guest does not come by the code of table 12,
  // which is renewed later.
  world.documents.set('qrlink/five', { ...shop, do: '5' });
  const page = await openBoard(world, { as: 'staff' });
  const guest = await world.open('/q/five');
  await sees(guest.locator('app-shop'), 'Table. 5');

  await cell(page, 5).click();
  await tap(page, 'Merge Table');
  await cell(page, 12).click();
  await tap(page, 'Okay');
  await sees(guest.locator('app-shop'), 'Table. 12');
  // Stored for table 5 while the merge holds, as from someone who knows nothing of it; the board
  // has to show it at table 12.
  storeOrder(world, 'late', { detail: { ...shop, tableno: 5 } });
  await sees(card(page, 'late'), 'Table.12');

  await tap(page, 'Setup');
  await tap(page, 'RENEW');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Renew' }).click();
  await page.getByText('Generated unique QR Code. cafe1_').waitFor();
  // Renewing replaces the link, so the old document is gone. The guest must still be at table 12
  // afterwards.
  expect(world.documents.get('qrlink/t12')).toBeUndefined();

  await tap(page, 'Table.5');
  await sees(guest.locator('app-shop'), 'Table. 12');
  await tap(page, 'Undo Merge');
  await sees(guest.locator('app-shop'), 'Table. 5');
  // Undoing the merge brings the guest back, while the late order is sent to table 5 by this tap
  // of its own.
  await tap(page, 'Move to Table.5');
  await expect.poll(() => storedOrder(world, 'late').detail.tableno).toBe(5);
});

it('a timer runs on two tills, and starts and ends with the buffet', async () => {
  const world = await openWorld();
  const [page, other] = await Promise.all([openBoard(world, { as: 'buffet' }), openBoard(world, { as: 'buffet', screen: 'phone' })]);
  // Reads the stored timer anew at each call, and gives undefined while there is none.
  const timer = () => world.documents.get('list/sizzle/tableTimer/5');
  await cell(page, 5).click();
  await cell(other, 5).click();

  await tap(page, '3 guests');
  await tap(page, 'Set Time');
  await page.getByRole('button', { name: '1 hour', exact: true }).click();
  // An hour that has just begun shows as 59 full minutes. Seeing it on the other till also means
  // that it is stored, so the check below needs no polling.
  await sees(other.locator('app-timer-bar'), '59m');
  expect(timer()).toMatchObject({ timervalue: 60, pax: 3 });
  await tap(other, 'Stop');
  await button(page, 'Set 60 min').waitFor();
  expect(timer()).toBeUndefined();

  await page.getByRole('button', { name: 'Table-Timer' }).click();
  await page.locator('ion-segment-button', { hasText: 'LOCAL' }).click();
  await tap(page, 'Okay');
  await page.getByText('Timer works for all devices with synced time.').waitFor();
  await page.getByText('Auto Start with buffet').click();
  await tap(page, 'Save');
  // Opened before the buffet starts, so that the refills have to appear, and later vanish, on a
  // page that is already showing.
  const guest = await world.open('/q/sizzle5');
  await guest.getByText('By The Plate').first().waitFor();
  // The button bears the present state, not the action: tapping 'OFF' switches the buffet on, and
  // tapping 'ON' below ends it.
  await tap(page, 'OFF');
  await other.locator('app-timer-bar').waitFor();
  await guest.getByText('Brisket Refill').first().waitFor();
  await tap(page, 'ON');
  await other.locator('app-timer-bar').waitFor({ state: 'detached' });
  await guest.getByText('Brisket Refill').first().waitFor({ state: 'detached' });

  await tap(page, 'Number of guests');
  await page.locator('app-pax-keypad').getByText('7', { exact: true }).click();
  await expect.poll(timer).toMatchObject({ pax: 7 });
  await tap(page, 'New Order');
  await touch(page, 'Brisket Refill');
  await tap(page, 'Timer');
  await finishEntry(page);
  // The guests were counted before this timer started, so the start has to keep the 7 and not
  // write over it.
  await expect.poll(timer).toMatchObject({ timervalue: 60, pax: 7 });
});
