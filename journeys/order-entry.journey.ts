/*
 * Checks how staff enter orders at the till, from the touch on a dish to the stored order. Each
 * journey adjusts a seeded shop in the store, starts watching that shop for new orders, and only
 * then opens the board and works on it. The watching function is what tells that nothing was
 * ordered too early and that nothing was ordered twice. The later journeys cut the network,
 * silence the server or close the page in the middle, and expect the orders to arrive all the
 * same.
 */
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { card, cards, openBoard } from './board-steps';
import { cartPanel, entry, finishEntry, menuCard, touch } from './entry-steps';
import { openWorld, type World } from './open-world';
import { ordersAt, scriptsFetched, sees, tap } from './steps';

/**
 * The dotted key sets one field inside addorder_option and leaves the others there alone. With it,
 * a touch on Berry Bowl puts it on the order directly, while Flat White still opens its details.
 */
const oneTouch = { 'addorder_option.onetouch': true };

/** Gives the orders that a shop has got since. */
function newOrdersAt(world: World, shopkey: string) {
  // The ids are taken when this is called, so call it before the journey places anything. The
  // returned function reads the store anew each time and can be polled.
  const seeded = ordersAt(world, shopkey).map(({ id }) => id);
  return () => ordersAt(world, shopkey).filter(({ id }) => !seeded.includes(id));
}

/**
 * The whole text of the button must be the number: a plain search for table 1 would also find 10
 * or 14.
 */
const selectTable = (page: Page, number: number) => page.locator('button.sv-table', { hasText: new RegExp(`^\\s*${number}\\s*$`) }).click();

it("a waiter takes a table's order, and adds to it", async () => {
  const world = await openWorld();
  world.documents.update('list/till-table', oneTouch);
  const placed = newOrdersAt(world, 'till-table');
  const page = await openBoard(world, { as: 'waiter', shell: 'android' });
  await selectTable(page, 14);
  await tap(page, 'New Order');
  await touch(page, 'Berry Bowl', 'Berry Bowl', 'Berry Bowl');

  await tap(entry(page), 'Add menu to Table. 14');
  // The search ignores case and the space, so "flatw" finds Flat White.
  await page.getByRole('searchbox').fill('flatw');
  await expect.poll(() => page.locator('app-menu-card').count()).toBe(1);
  await menuCard(page, 'Flat White').click();
  await page.locator('app-detail').getByRole('button', { name: /Add$/ }).click();
  // The Escape below is meant for the search box, so the details have to be gone first.
  await page.locator('app-detail').waitFor({ state: 'detached' });
  await page.getByRole('searchbox').press('Escape');
  await menuCard(page, 'Berry Bowl').waitFor();

  await tap(cartPanel(page), /Berry Bowl x3/);
  await tap(cartPanel(page), 'Separate');
  // Takes one of the three bowls onto a line of its own, at 16.50 each: two for 33.00 and one for
  // 16.50.
  await tap(page.locator('app-divideitem'), '1');
  await sees(cartPanel(page), 'Berry Bowl x2 $33.00 2 Berry Bowl x1 $16.50 3 Flat White x1');
  await page.evaluate('shell.back()');
  // Going back asks before it discards the order. Cancel keeps it, and the entry is finished with
  // all its lines.
  await tap(page.locator('ion-alert', { hasText: 'discard all changes' }), 'Cancel');
  await finishEntry(page);
  // The array must match in length too, so this also says that there is exactly one new order.
  await expect.poll(placed).toMatchObject([{ data: { orderinfo: { pickup: 'dinein', customerorder: false }, detail: { tableno: 14 } } }]);

  await tap(card(page, placed()[0].id), 'Add items');
  await touch(page, 'Ricotta Pancakes');
  await finishEntry(page, 'Add Menu to Order');
  await sees(card(page, placed()[0].id), 'Ricotta Pancakes');
  // Only the line that was added to the placed order is marked as modified. The double negation
  // turns a missing mark into false.
  expect(placed()[0].data.detail.item.map(({ quantity, modified }) => [quantity, !!modified])).toEqual([
    [2, false],
    [1, false],
    [1, false],
    [1, true],
  ]);
});

it('on a phone, an order that is to be paid first waits while the pay page is open', async () => {
  const world = await openWorld();
  world.documents.update('list/till-prepay', oneTouch);
  const placed = newOrdersAt(world, 'till-prepay');
  const page = await openBoard(world, { as: 'prepay', screen: 'phone' });
  await tap(page, /Takeaway New Order/);
  await touch(page, 'Berry Bowl');
  // On the phone the cart is opened through the total.
  await tap(entry(page), /Total \$16.5/);
  await tap(entry(page), 'Checkout');
  await sees(page.locator('app-payatshop'), 'Berry Bowl', '$16.50');
  await page.locator('app-payatshop').getByRole('button').first().waitFor();

  await page.goBack();
  await sees(cartPanel(page), 'Berry Bowl x1');
  // Opening the pay page must not place the order. It is placed when the entry is finished after
  // coming back.
  expect(placed()).toEqual([]);
  await finishEntry(page);
  await expect.poll(placed).toMatchObject([{ data: { orderinfo: { pickup: 'pickup', ordertotal: 16.5 } } }]);
});

it('after "Checkout" and "Back", a table\'s order is on the screen as it was, and nothing was ordered', async () => {
  const world = await openWorld();
  // The kitchen display and automatic kitchen printing are on, and a direct checkout is offered,
  // so the detour over the pay page runs with all of them active.
  world.documents.update('list/till-table', { ...oneTouch, KDS: true, printer_autokitchen: true, showdirectcheckout: true });
  const placed = newOrdersAt(world, 'till-table');
  const page = await openBoard(world, { as: 'waiter' });
  await selectTable(page, 14);
  await tap(page, 'New Order');
  await touch(page, 'Berry Bowl');
  await tap(cartPanel(page), 'Checkout');
  await sees(page.locator('app-payatshop'), 'Berry Bowl', '$16.50');
  // Printing the bill does not place the order either, as the empty list below shows.
  await tap(page.locator('app-payatshop'), 'Print bill');
  await tap(page.locator('app-payatshop'), 'Back');
  await sees(cartPanel(page), 'Berry Bowl x1');
  expect(placed()).toEqual([]);
  await finishEntry(page);
  await expect.poll(placed).toMatchObject([{ data: { orderinfo: { paid: null }, detail: { state: 2, tableno: 14 } } }]);
});

it("staff of a shop without a floor key in a takeaway through the customer's cart, also after hours", async () => {
  const world = await openWorld();
  // Closed on all seven days and strict about it. Staff must be able to order nevertheless.
  const hours = { strictopenhour: true, openhours: Array(7).fill({ text: 'Closed' }) };
  world.documents.update('list/till-basic', { ...oneTouch, ...hours });
  // The two prices differ so that the total tells which one was used: 15 is the takeaway price,
  // 16.50 would be the one for the table.
  world.documents.update('list/till-basic/menu/berrybowl', { price_pickup: 15, price_dinein: 16.5 });
  const placed = newOrdersAt(world, 'till-basic');
  const page = await openBoard(world, { as: 'basic', screen: 'phone' });
  await tap(page, 'New Takeaway');
  await touch(page, 'Berry Bowl');
  await tap(entry(page), /Total \$15/);
  await tap(page.locator('app-cart'), /Place order/);
  // The order went through the customer's cart but must still count as one made by staff.
  await expect.poll(placed).toMatchObject([{ data: { orderinfo: { pickup: 'pickup', ordertotal: 15, customerorder: false } } }]);
});

it('a till without network takes twenty orders, is closed and opened again, works on, and delivers each once', async () => {
  const world = await openWorld({ expectedErrors: /ERR_INTERNET_DISCONNECTED|Could not reach|cleardot\.gif/ });
  world.documents.update('list/till-prepay', { ...oneTouch, 'addorder_option.useshortno': true });
  const placed = newOrdersAt(world, 'till-prepay');
  // Reassigned after the restart. The helper below reads this variable at each call and so works
  // on whichever page is current.
  let page = await openBoard(world, { as: 'prepay', shell: 'android' });
  // The browser context outlives the page and keeps its local storage, as a device does when the
  // app is closed.
  const till = page.context();
  const takeOrder = async (note: string) => {
    await tap(page, /Takeaway New Order/);
    await touch(page, 'Berry Bowl');
    await tap(cartPanel(page), 'Note');
    await page.locator('textarea:focus').fill(note);
    await finishEntry(page);
  };
  // Order entry has never been opened on this device: the board fetches it ahead.
  await scriptsFetched(page);

  // Must come after the scripts are fetched, or order entry could not be opened offline.
  await till.setOffline(true);
  const notes = Array.from({ length: 20 }, (_, at) => `order ${at + 1}`);
  for (const note of notes) await takeOrder(note);
  await page.getByText('order 20').waitFor();
  expect(placed()).toEqual([]);
  await page.close();

  // The shell holds the app's own files; all else stays out of reach.
  await till.route('**/*', route =>
    ['fetch', 'xhr'].includes(route.request().resourceType()) && !route.request().url().includes('/assets/')
      ? route.abort('internetdisconnected')
      : route.continue(),
  );
  // The routes above are already in place at this point. Going online before them would leave a
  // gap in which the waiting orders could be sent.
  await till.setOffline(false);
  page = await till.newPage();
  page.once('dialog', question => void question.accept());
  await page.goto('/orderrecords?shell=android');
  // "order 20" fits one card only, whereas "order 2" would fit this one as well. The order has not
  // reached the server yet and can still be added to.
  await tap(cards(page).filter({ hasText: 'order 20' }), 'Add items');
  await touch(page, 'Ricotta Pancakes');
  await finishEntry(page, 'Add Menu to Order');
  await takeOrder('after the restart');
  await page.getByText('after the restart').waitFor();
  expect(placed()).toEqual([]);

  await till.unrouteAll();
  const delivered = () => placed().map(({ data }) => `${data.orderinfo.comment}: ${data.detail.item.length}`);
  // Order 20 has two lines because of the pancakes; the others have one.
  const expected = [...notes, 'after the restart'].map(note => `${note}: ${note === 'order 20' ? 2 : 1}`);
  // The orders may arrive in any sequence, so both lists are sorted. With 21 entries expected, an
  // order delivered twice would make 22 and fail.
  await expect.poll(() => delivered().sort(), { timeout: 30_000 }).toEqual(expected.sort());
  // Once delivered, an order must also leave the device's storage, or it could be sent again
  // later.
  await expect.poll(() => page.evaluate(() => Object.keys(localStorage).filter(key => key.includes('unsentOrder')))).toEqual([]);
}, 180_000);

it('an order survives when the till is closed while the server keeps silent', async () => {
  const world = await openWorld();
  world.documents.update('list/till-prepay', { ...oneTouch, 'addorder_option.useshortno': true });
  const placed = newOrdersAt(world, 'till-prepay');
  const page = await openBoard(world, { as: 'prepay' });
  // The handler neither answers nor passes on the request, so it hangs without an error, unlike a
  // lost network.
  await page.route('**/newOrder', () => undefined);
  await tap(page, /Takeaway New Order/);
  await touch(page, 'Berry Bowl');
  await finishEntry(page);
  await page.close();

  // The route belonged to the closed page, so requests from this one get through. It shares the
  // storage and has to send the order that was left behind.
  await (await page.context().newPage()).goto('/orderrecords');
  await expect.poll(placed, { timeout: 30_000 }).toMatchObject([{ data: { orderinfo: { ordertotal: 16.5 } } }]);
});

it('a line with two unnamed sets of the same drinks keeps its choices and its price when it is opened and saved', async () => {
  const world = await openWorld();
  // The sets have no name, so randomkey is what distinguishes them.
  function drinks(randomkey: string, costs: Record<string, number>) {
    return { randomkey, name: '', items: Object.entries(costs).map(([name, addtionalcost]) => ({ name, addtionalcost })) };
  }
  // Cola is free in the first set and costs 3.50 in the second. Choices matched by name alone
  // could therefore land in the wrong set and change the price.
  const options = [drinks('with', { None: 0, Cola: 0, Beer: 4.15 }), drinks('more', { None: 0, Cola: 3.5, Beer: 9 })];
  world.documents.update('list/till-table/menu/berrybowl', { options });
  const placed = newOrdersAt(world, 'till-table');
  const page = await openBoard(world, { as: 'waiter' });
  const detail = page.locator('app-detail');
  const saveUnchanged = async (line: Locator, within: Locator) => {
    await line.click();
    await tap(within, 'Option');
    // The price in the pattern singles out the Cola of the second set, and it must still be the
    // checked one.
    await detail.getByRole('radio', { name: /Cola.*3\.50/, checked: true }).waitFor();
    await tap(detail, /Edit$/);
    await detail.waitFor({ state: 'detached' });
  };
  await selectTable(page, 14);
  await tap(page, 'New Order');
  await touch(page, 'Berry Bowl');
  await detail.getByRole('radio', { name: /Cola.*3\.50/ }).click();
  await tap(detail, /Add$/);
  // Once from the cart before the order is placed, and below once more from the docket of the
  // stored order.
  await saveUnchanged(cartPanel(page).getByRole('button', { name: /Berry Bowl x1/ }), cartPanel(page));
  await finishEntry(page);
  await expect.poll(placed).toHaveLength(1);

  const docket = card(page, placed()[0].id);
  await saveUnchanged(docket.getByRole('checkbox', { name: /Berry Bowl/ }), docket);
  // 16.50 for the bowl and 3.50 for the Cola.
  await sees(docket, 'Total : $20.00');
  expect(placed()[0].data.detail.item).toMatchObject([{ total: 20 }]);
});
