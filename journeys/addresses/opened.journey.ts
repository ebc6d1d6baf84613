// Pages and dialogs that their address alone does not show, as they need a bill, a table or a party.
import type { Locator, Page } from 'playwright-core';
import { it } from 'vitest';
import { openBoard, staffAtCafe } from '../board-steps';
import { openWorld } from '../open-world';
import { checkOut, dish, payPage, seatAtCafe, selectTable } from '../pay-steps';
import { button, tap } from '../steps';
import { type } from '../waitlist-steps';
import { expectNoFaults } from './usable';

/**
 * Waits first, because the search for faults takes whatever is on show: without the wait it could
 * pass on the page beneath before the dialog has come. A string is taken as a selector. Either way
 * it must match one element only, as Playwright refuses to wait for several.
 */
async function expectUsableOnceOpen(page: Page, part: string | Locator) {
  await (typeof part === 'string' ? page.locator(part) : part).waitFor();
  await expectNoFaults(page);
}

// The steps share one world but use three pages, each opened in another role.
it('staff can use what opens from the board', async () => {
  const world = await openWorld();
  // The café and its bill are set up before the board is opened, and the table number 12 must be
  // the same here and at the checkout.
  staffAtCafe(world, { printer_setting: [] });
  seatAtCafe(world, 'o1', 12, [dish('Burger', 20), dish('Cake', 8)]);
  const page = await openBoard(world, { as: 'staff' });
  await checkOut(page, 12);
  await expectNoFaults(page);
  await tap(payPage(page), 'Split bill');
  await expectUsableOnceOpen(page, 'app-divide');
  // The split dialog has to go before the next tap, which is meant for the payment page under it.
  await page.keyboard.press('Escape');
  await tap(payPage(page), 'Card');
  await expectUsableOnceOpen(page, 'app-paycard');

  // A new page in another role, so nothing that is still open on the first one is in the way.
  const buffet = await openBoard(world, { as: 'buffet' });
  await selectTable(buffet, 5);
  await buffet.getByRole('button', { name: 'Table-Timer' }).click();
  await expectUsableOnceOpen(buffet, 'app-table-timer-option');
  await tap(buffet, 'Close');
  await tap(buffet, 'Docket History');
  await expectUsableOnceOpen(buffet, 'app-dockethistory');
  await buffet.keyboard.press('Escape');
  await tap(buffet, 'Tools');
  await expectUsableOnceOpen(buffet, 'app-more');
  await buffet.getByText('Table Setting').click();
  await tap(buffet, 'Edit Table 4');
  await expectUsableOnceOpen(buffet, 'app-tableedit');

  // This one opens by its address, but only the reference and the shop in the query tell it which
  // payment to show.
  const payment = '/orderrecords/summary/transaction-detail?ref=PSP1001&shop=till-table';
  const till = await world.open(payment, { as: 'till', screen: 'tablet' });
  // Waits for words from the details instead of the page's element.
  await expectUsableOnceOpen(till, till.getByText('Card Details'));
});

it("guests can use a table's tablet", async () => {
  const world = await openWorld();
  // Stored before the app starts, so that the tablet opens for table 5 and already locked.
  const stored = { savedcont: 'business', clientTablet_number: 5, lock_clientTablet: true };
  const tablet = await world.open('/orderrecords/clienttablet', { as: 'till', screen: 'tablet', stored });
  const start = button(tablet, 'Touch anywhere to start');
  // The start screen is checked before the tap that takes it away.
  await expectUsableOnceOpen(tablet, start);
  await start.click();
  await tablet.locator('app-menu-card').first().click();
  await tap(tablet.locator('app-detail'), /Add/);
  await expectUsableOnceOpen(tablet, button(tablet, 'Place Order'));
});

it('parties and staff can use what opens from the waitlist and the bookings', async () => {
  const world = await openWorld();
  const guest = await world.open('/queuesystem-qr/qw');
  const form = guest.locator('app-queuesystem-qr');
  await type(form, '0498765432');
  // One after the other, since each tap needs the step that the one before has led to.
  for (const name of ['Next', 'Next', 'Submit']) await tap(form, name);
  await expectUsableOnceOpen(guest, 'app-timeout');

  const host = await world.open('/queuesetting', { as: 'host', screen: 'tablet' });
  await tap(host.locator('app-party-row').first(), 'Done');
  await expectUsableOnceOpen(host, 'app-cnc');
  // Closes the dialog over the list, so that the segment button behind it can be reached.
  await host.keyboard.press('Escape');
  await host.locator('ion-segment-button', { hasText: 'SMS Balance' }).click();
  await host.locator('app-sms-balance .days button').first().click();
  await expectUsableOnceOpen(host, 'app-smsbalance-tolist-byday');

  const diary = await world.open('/bookinglist', { as: 'bookings', screen: 'tablet' });
  await diary.locator('.fc-event').first().click();
  await expectUsableOnceOpen(diary, 'app-bookingdetail');
});

// Two separate ways through one world: the customer's rating opens from the home page, the owner's
// choice of recipients only from within a new message.
it('customers can rate an order, and owners choose who gets a message', async () => {
  const world = await openWorld();
  const customer = await world.open('/home', { as: 'regular' });
  await customer.getByText('How was your order?').first().click();
  await expectUsableOnceOpen(customer, 'app-tips');

  const owner = await world.open('/sms', { as: 'owner', screen: 'tablet' });
  await tap(owner, 'Send message');
  await tap(owner, 'Add Recipients');
  await expectUsableOnceOpen(owner, 'app-extract-data');
});
