/*
 * Follows orders at a till from entry to payment, and in one case back to a refund. Each journey
 * prepares the shop's documents before it opens the board, because the board is meant to start
 * with those settings. After that it alternates between taps on the board and looks into the
 * store, so that what staff see and what is kept are compared at each stage. Ids read from the
 * store are used to find the matching dockets on the screen.
 */
import { expect, it } from 'vitest';
import { menuItem } from '#testing/records';
import { card, openBoard, staffAtCafe, storedOrder, tab } from './board-steps';
import { cartPanel, entry, finishEntry, touch } from './entry-steps';
import { openWorld, PROJECT } from './open-world';
import { billsAt, checkOut, selectTable } from './pay-steps';
import { button, ordersAt, sees, tap, tapTopmost } from './steps';

// The sums build on each other: two Lattes and a Burger make 28, a second order adds a Latte for
// 33, and the Cake for 6.50 is cancelled before it is paid for.
it('a table orders twice, loses its cake and pays in cash', async () => {
  const world = await openWorld();
  const { documents } = world;
  const settings = { POSTYPE: 'table', gridSet: null, realTables: [], POS_options: {}, addorder_option: { onetouch: true } };
  staffAtCafe(world, { ...settings, printer_setting: [], printer_autokitchen: false });
  // Empties the seeded menu, so that the three items set below are the whole menu and their prices
  // give known sums.
  for (const { id } of documents.list({ collection: 'list/cafe1/menu' })) documents.delete(`list/cafe1/menu/${id}`);
  for (const [name, price_dinein] of Object.entries({ Latte: 5, Burger: 18, Cake: 6.5 }))
    documents.set(`list/cafe1/menu/${name}`, menuItem({ name, price_dinein }));
  const page = await openBoard(world, { as: 'staff' });
  const cell = page.locator('[data-table="5"]');

  await selectTable(page, 5);
  await tap(page, 'New Order');
  await sees(entry(page), 'Add menu to Table. 5');
  // Touching an item twice raises its quantity, so this gives one line of two Lattes and one of a
  // Burger: 2 × 5 + 18 = 28.
  await touch(page, 'Latte', 'Latte', 'Burger');
  await sees(cartPanel(page), 'Total $28');
  await finishEntry(page);
  await expect.poll(() => ordersAt(world, 'cafe1')).toHaveLength(1);
  const [{ id: first, data: placed }] = ordersAt(world, 'cafe1');
  // Used again after the Cake comes and goes, to show that these two lines stay as they were. The
  // comparison also demands the same number of lines, so an extra one would fail it.
  const item = [
    { menuname: 'Latte', quantity: 2, total: 10 },
    { menuname: 'Burger', quantity: 1, total: 18 },
  ];
  expect(placed).toMatchObject({
    orderinfo: { ordertotal: 28, customerorder: false, pickup: 'dinein', shortno: null, orderno: expect.stringMatching(/^\d{6}$/) },
    detail: { state: 1, tableno: 5, processdone: null, item },
  });
  await expect.poll(() => cell.innerText()).toMatch(/\dm/);

  await tap(card(page, first), 'Add items');
  await touch(page, 'Cake');
  await finishEntry(page, 'Add Menu to Order');
  await sees(card(page, first), '* Updated');
  // The Cake is a third line marked as modified, while the order's stored total still reads 28 and
  // not 34.50.
  expect(storedOrder(world, first)).toMatchObject({ orderinfo: { ordertotal: 28 }, detail: { item: [...item, { modified: true }] } });

  await tap(page, 'Add Menu');
  await touch(page, 'Latte');
  await finishEntry(page);
  await expect.poll(() => ordersAt(world, 'cafe1')).toHaveLength(2);
  // Found by not being the first, so the order in which the store lists them does not matter.
  const second = ordersAt(world, 'cafe1').find(({ id }) => id !== first)!.id;

  // Ticking the Cake narrows the cancellation to this line; the alert then names the item, not the
  // whole order.
  await card(page, first).getByRole('checkbox', { name: 'Cake' }).click();
  await tap(card(page, first), 'Cancel');
  await sees(page.locator('ion-alert'), 'Cancel Item', 'Table. 5', 'Cake x1');
  await page.getByRole('radio', { name: 'Out of Stock' }).click();
  await tap(page.locator('ion-alert'), 'Done');
  await sees(card(page, first), 'Shop: Out of stock');
  // A cancelled line is kept with its reason instead of being removed. It is the third, counted
  // from zero, hence item_2.
  expect(storedOrder(world, first)).toMatchObject({
    detail: { item: [...item, { canceled: 'outstock', cancelreason: 'Out of stock' }] },
    itemstate: { item_2: -1 },
  });

  const pay = await checkOut(page, 5);
  // The bill joins both orders: three Lattes at 5 make 15, the Burger 18, together 33. The
  // cancelled Cake adds nothing, and 50 in cash leaves 17 in change.
  await sees(pay, 'Table. 5', '(2)', '$15.00', '$18.00', 'Sub total $33.00');
  await tap(pay, '$50');
  await sees(pay, '$17.00 Change');
  await tap(pay, 'Pay Cash');
  await sees(pay, 'Payment completed!');
  // The payment is complete on the screen, but the shop has no bill in the store before the dialog
  // is finished below.
  expect(billsAt(world, 'cafe1')).toEqual([]);

  // Changes the closing button to 'Done & Clear', which also takes the orders off the table.
  await pay.getByText('Clear after Payment').click();
  await tap(pay, 'Done & Clear');
  await pay.waitFor({ state: 'detached' });
  const data = [{ total: 33, paidonbill: 33, paydone: true, paid: [{ type: 'Cash', received: 50, change: 17 }] }];
  await expect.poll(() => billsAt(world, 'cafe1')).toMatchObject([{ data: { orderkeyArr: [first, second], stateArr: [1, 1], data } }]);
  // A cleared order loses its table number but keeps it in tablenowas, so the history can still
  // tell where it was.
  const settled = { orderinfo: { paid: 'paid', groupbill: 2 }, detail: { state: 0, processdone: true, tableno: null, tablenowas: 5 } };
  await expect.poll(() => [first, second].map(id => storedOrder(world, id))).toMatchObject([settled, settled]);
  // The whole text has to be the bare number, so the minutes that the cell showed while the table
  // was taken must be gone.
  await expect.poll(() => cell.innerText().then(text => text.trim())).toBe('5');

  await selectTable(page, 5);
  await button(page, 'Docket History').first().click();
  await sees(page.locator(`[data-history="${first}"]`), '1 / 2', 'PAID');
  await sees(page.locator(`[data-history="${second}"]`), '2 / 2', 'PAID');
  await sees(page.locator('app-history-card .sv-line.canceled'), 'Cake');
});

it('an online payment is refunded from the docket history, behind the password and at the second try', async () => {
  const world = await openWorld();
  const { documents } = world;
  documents.update('list/till-table', { 'POS_options.lockCancelOrder': true });
  documents.update('list/till-table/private/codes', { password_manage: '4321' });
  // Picks a seeded order by its properties, not by a fixed id: one with a piid, without toMerchant
  // and in state 0. The seed data has to hold at least one.
  const { id } = ordersAt(world, 'till-table').find(
    ({ data: { orderinfo, detail } }) => orderinfo.piid && !orderinfo.toMerchant && detail.state === 0,
  )!;
  documents.update(`order/${id}`, { 'orderinfo.orderdate': new Date() });
  const page = await openBoard(world, { as: 'waiter' });
  // The first time, the board only asks whether the payment would go back.
  world.cloud.switches.add({ project: PROJECT, activity: 'function', target: 'refundpay', outcome: 'decline', times: 2 });

  await tab(page, 'Done').click();
  await button(page, 'Docket History').first().click();
  const docket = page.locator(`[data-history="${id}"]`);
  await tap(docket, 'Cancel & Refund');
  // The same password that was written to the shop's private codes before the board opened.
  await page.getByPlaceholder('Enter password').fill('4321');
  await tap(page.locator('ion-alert'), 'Confirm');
  await tap(page, 'Yes, cancel ALL and refund.');
  // The name is matched exactly, so the longer 'Yes, cancel ALL and refund.' does not count as a
  // match.
  await tapTopmost(page, 'Yes');
  await button(page, 'Try again').waitFor();
  // A declined refund must leave no mark on the order, or the docket would look refunded while the
  // money is still with the shop.
  expect(storedOrder(world, id).orderinfo.refunded).toBeUndefined();
  // Both declines are used up by now, one by the board's question and one by the first attempt, so
  // this call goes through.
  await tap(page, 'Try again');
  await sees(docket, 'Refunded', 'Cancelled');
  // Once refunded, the docket no longer offers the button, so the same payment cannot be sent back
  // twice from here.
  await button(docket, 'Cancel & Refund').waitFor({ state: 'detached' });
  expect(storedOrder(world, id)).toMatchObject({ orderinfo: { refunded: true }, detail: { state: -1 } });
});
