/*
 * Follows payments from check-out to the stored bill, through a crash, a lost network and two
 * tills at one table, and then through the history where bills are mailed, printed and voided.
 * Orders are put into the world's documents or taken from its examples, and what the screens show
 * is compared with what is stored. A crash closes the page but keeps its browser context, so a
 * payment can survive only through what the device or the cloud has kept.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type Bill, HOUR_MS } from '#records';
import { openBoard, storedOrder, storeOrder } from './board-steps';
import { openWorld, PROJECT, type World } from './open-world';
import { billsAt, checkOut, dish, payPage } from './pay-steps';
import { button, onDevice, ordersAt, scriptsFetched, sees, tap } from './steps';

/**
 * Errors that count as expected in the two journeys that take a device offline.
 */
const NO_NETWORK = /ERR_INTERNET_DISCONNECTED|WebChannelConnection|Could not reach Cloud Firestore|cleardot/;
/**
 * Spread into the visits of the tills whose card payments `approveCard` answers.
 */
const withTerminal = { stored: { eftPOS: 'servora' } };

/** Table 14 of the example shop is free; its guests owe 50.00. */
function seat(world: World) {
  storeOrder(world, 'o1', { orderinfo: { ordertotal: 50 }, detail: { tableno: 14, state: 2, item: [dish('Platter', 50)] } });
  // The result is a function, so each call reads the bills as they are then. It keeps those with
  // this order's key, as the example shop has bills of its own.
  return () => billsAt(world, 'till-table').filter(({ data }) => data.orderkeyArr.includes('o1'));
}

async function approveCard(page: Page, { cloud: { terminals } }: World) {
  await tap(payPage(page), 'Card');
  await tap(page.locator('app-paycard'), /^Pay \$/);
  // The request reaches the terminal some time after the tap. Waiting for exactly one makes sure
  // that the first entry exists and is the one to approve.
  await expect.poll(() => terminals.waiting(PROJECT)).toHaveLength(1);
  terminals.press(PROJECT, terminals.waiting(PROJECT)[0].id, 'approve');
}

/** The page ends without a word to the app, and the board is opened anew on the same device. */
async function crash(page: Page) {
  // The context holds the storage of the device and outlives the page, so the new page finds what
  // the old one had saved.
  const device = page.context();
  await page.close({ runBeforeUnload: false });
  // A journey may have left the device offline; the board is loaded with the network back.
  await device.setOffline(false);
  const reopened = await device.newPage();
  await reopened.goto('/orderrecords');
  return reopened;
}

it('a card payment outlives the end of the app at every step up to "Done"', async () => {
  const world = await openWorld({ expectedErrors: NO_NETWORK });
  const bills = seat(world);
  let page = await openBoard(world, withTerminal);
  await checkOut(page, 14);
  await approveCard(page, world);

  // As the answer comes in, and again once it stands on the bill.
  for (let turn = 0; turn < 2; turn++) {
    // The first crash follows the approval at once, with no wait for the screen. In both turns,
    // checking out the same table has to show the payment already made instead of asking for
    // another.
    page = await crash(page);
    await sees(await checkOut(page, 14), 'Card (xxxx1234)', 'Payment completed!');
  }
  // Offline before "Done", so the finished bill cannot reach the cloud; the empty list below
  // confirms that it has stayed on the device.
  await page.context().setOffline(true);
  await tap(page, 'Done');
  await payPage(page).waitFor({ state: 'detached' });
  expect(bills()).toEqual([]);

  page = await crash(page);
  await expect.poll(() => storedOrder(world, 'o1').orderinfo.paid, { timeout: 30_000 }).toBe('paid');
  // `toMatchObject` also compares the length of arrays, so this demands one bill with one payment,
  // even after three crashes.
  expect(bills()).toMatchObject([{ data: { data: [{ total: 50, paid: [{ type: 'Card', received: 50 }] }] } }]);
  // Once the bill has arrived, the device must not keep a copy that could be sent again. A missing
  // entry counts as empty.
  expect((await onDevice(page, 'savedbill')) ?? []).toEqual([]);
});

it('cash outlives the end of the app, and a till that began without network mails once it is back', async () => {
  const world = await openWorld({ expectedErrors: NO_NETWORK });
  seat(world);
  let page = await openBoard(world);
  await tap(await checkOut(page, 14), '$100');
  await tap(page, 'Pay Cash');
  await sees(payPage(page), 'Payment completed!');

  page = await crash(page);
  await page.locator('app-board-header .date').waitFor();
  await scriptsFetched(page);
  await page.context().setOffline(true);
  await sees(await checkOut(page, 14), 'Cash $100.00 Change $50.00');
  // The first round is tried offline and has to report the failure. The network returns at its
  // end, so the second round, from the same page, gets through.
  for (const answer of ['The tax invoice was not sent', 'Email has sent!']) {
    await tap(page, 'Email receipt');
    await page.getByPlaceholder('name@example.com').fill('guest@example.com');
    await tap(page, 'Send');
    await page.getByText(answer).waitFor();
    await page.context().setOffline(false);
  }
});

it('an order that a card has paid for is placed after the app has ended', async () => {
  const world = await openWorld();
  world.documents.update('list/till-prepay', { 'addorder_option.onetouch': true });
  // Ids that start with "till-" are left out, so that the list holds just the order placed by this
  // journey.
  const placed = () => ordersAt(world, 'till-prepay').filter(({ id }) => !id.startsWith('till-'));
  let page = await openBoard(world, { as: 'prepay', ...withTerminal });
  await tap(page, /Takeaway New Order/);
  await page.locator('app-addorder .sv-tile', { hasText: 'Berry Bowl' }).first().click();
  await tap(page, 'Checkout');
  await approveCard(page, world);
  await sees(payPage(page), 'Payment completed!');

  // This second board of the shop is opened while the first still stands at a paid order that
  // nobody has placed.
  const other = await openBoard(world, { as: 'prepay' });
  // Boards would tell of those that found no driver, too.
  for (const { id } of world.documents.list({ collection: 'delivery' })) world.documents.delete(`delivery/${id}`);
  // Moves the world's time on by two hours, so that the overdue order is reported without a real
  // wait.
  await world.cloud.runner.advance(PROJECT, 2 * HOUR_MS);
  await sees(other.locator('ion-alert'), '$16.50 was taken for an order that has not been placed');
  await tap(other, 'OK');
  // Confirming the alert has to remove the stored check as well.
  await expect.poll(() => world.documents.list({ collection: 'list/till-prepay/checks' })).toEqual([]);

  // The alert was answered on the other board only. The till that took the card must still offer
  // to finish the order after its crash.
  page = await crash(page);
  await sees(page.locator('ion-alert'), 'Order not completed', '$16.50');
  await tap(page, 'Open payment');
  await tap(payPage(page), 'Place Order');
  await expect.poll(placed).toMatchObject([{ data: { orderinfo: { paid: 'paid' }, detail: { item: [{ menuname: 'Berry Bowl' }] } } }]);
  // `placed()[0]` is there, since the poll above has just seen one order. The bill is found by
  // that order's key.
  const bill = billsAt(world, 'till-prepay').find(({ data }) => data.orderkeyArr[0] === placed()[0].id);
  expect(bill?.data.data).toMatchObject([{ paid: [{ type: 'Card', received: 16.5 }] }]);
});

it('two tills check out one table, and it is billed once', async () => {
  const world = await openWorld();
  const bills = seat(world);
  const [first, second] = await Promise.all([openBoard(world), openBoard(world, { as: 'waiter' })]);
  // Both tills have the unpaid bill open before either takes money, which is what makes double
  // billing possible.
  for (const till of [first, second]) await checkOut(till, 14);
  await tap(payPage(first), /Pay Cash/);
  await button(payPage(second), /Pay Cash/).waitFor({ state: 'detached' });
  await tap(first, 'Done');
  await payPage(first).waitFor({ state: 'detached' });
  await sees(second.locator('ion-alert'), 'already been paid');
  await tap(second.locator('ion-alert'), 'OK');
  await payPage(second).waitFor({ state: 'detached' });
  expect(bills()).toHaveLength(1);
});

it('the owner finds a bill in the history, mails, prints and voids it', async () => {
  const world = await openWorld();
  const page = await world.open('/orderrecords/history', { as: 'till', screen: 'tablet' });
  const row = (text: string) => page.locator('app-history-row', { hasText: text });
  // The example bills are of the last hours, and the business day may have begun since.
  await row('#').first().waitFor();
  await tap(page, 'Load More');
  await sees(row('#481999'), '(Void)');
  await sees(row('Split 2'), 'Multi 2');

  // Takes the first example bill whose order has a refund amount; without such a bill the
  // destructuring would throw.
  const [{ id, data }] = billsAt(world, 'till-table').filter(bill => bill.data.tbldata[0].orderinfo.refundamount);
  await tap(page, 'Search');
  await page.getByRole('searchbox').fill(data.ordernoArr[0]);
  await expect.poll(() => row('#').count()).toBe(1);
  await sees(row('#'), 'Refund $5.00');
  await tap(page, /^Open #/);
  await tap(payPage(page), 'Email receipt');
  await page.getByPlaceholder('name@example.com').fill('guest@example.com');
  await tap(page, 'Send');
  await page.getByText('Email has sent!').waitFor();
  await tap(page, 'Print receipt');
  const paper = (await world.open('/control#paper')).getByAltText(/TAX INVOICE/);
  // The printed text is read from the picture's alt text. `[^]+` also matches line breaks, so the
  // refund mark may stand lines above the order number.
  expect(await paper.getAttribute('alt')).toMatch(new RegExp(`REFUNDED[^]+#${data.ordernoArr[0]}`));
  await tap(payPage(page), 'Back');

  // Held for 900 ms, as a long press and not a tap.
  await button(page, 'Void bills').click({ delay: 900 });
  await page.getByText('Mark as void bill').waitFor();
  await row('#').getByRole('checkbox').click();
  await tap(page, 'Void the ticked bills');
  await page.getByText('Removed bill and order(s)').waitFor();
  // Voiding deletes neither record: the bill and the order, which share an id here, both move to
  // the shop key with "cc_" in front.
  expect([world.documents.get<Bill>(`bill/${id}`)?.shopkey, storedOrder(world, id).detail.shopkey]).toEqual([
    'cc_till-table',
    'cc_till-table',
  ]);
});

it('a payment in the app shows its fee and its refund', async () => {
  const page = await (await openWorld()).open('/orderrecords/summary/transaction-detail?ref=PSP1001&shop=till-table', { as: 'till' });
  const detail = page.locator('app-transaction-detail');
  await sees(detail, 'APP PAY', 'Card Fee GST', 'NOT YET', '•••4242', 'Refunded : -A$5.00');
});
