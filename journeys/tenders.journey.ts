/*
 * Pays bills by card terminal, voucher, gift card and by hand, including the awkward endings:
 * declined, late, cancelled and offline. Most journeys begin with an unpaid order of 50.00 at
 * table 14, open its checkout on a till and let a simulated terminal answer. The terminal belongs
 * to the world and not to the page, so it can still answer after the till was closed. The results
 * are read from the payment page and, where the amounts matter, from the stored bill.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Bill, GiftCard, Order, Voucher } from '#records';
import type { TerminalKey } from '../cloud/runner/terminals';
import { openBoard, storeOrder } from './board-steps';
import { typeCard } from './giftcard-steps';
import { openWorld, PROJECT, type World } from './open-world';
import { checkOut, payPage } from './pay-steps';
import { button, scriptsFetched, sees, tap, tapTopmost } from './steps';

const cardDialog = (page: Page) => page.locator('app-paycard');
/**
 * Alerts can lie over each other; the last in the document is taken as the top one, looked up
 * afresh at each use.
 */
const topAlert = (page: Page) => page.locator('ion-alert').last();

/**
 * Gives the first bill of the shop that includes the order, or undefined if there is none, so it
 * can be polled before the bill exists. The bill's own data field is a list, which is why callers
 * go on to its first entry.
 */
const billOf = ({ documents }: World, shopkey: string, orderkey: string) =>
  documents
    .list<Bill>({
      collection: 'bill',
      where: [
        ['shopkey', '==', shopkey],
        ['orderkeyArr', 'array-contains', orderkey],
      ],
    })
    .at(0)?.data;

/**
 * Stands in for the customer at the terminal. The till sends its request some time after the tap,
 * so this waits for it. Exactly one may be waiting, otherwise the key could go to the wrong
 * purchase.
 */
async function atTerminal({ cloud: { terminals } }: World, key: TerminalKey) {
  await expect.poll(() => terminals.waiting(PROJECT)).toHaveLength(1);
  terminals.press(PROJECT, terminals.waiting(PROJECT)[0].id, key);
}

/** Table 14 of the example shop is free; its guests owe 50.00. */
async function worldWithGuests(options?: Parameters<typeof openWorld>[0]) {
  const world = await openWorld(options);
  // The line's total, the order's total and the amounts in the journeys have to agree on 50.
  const item = [{ menukey: 'platter', menuname: 'Platter', category: 'Food', menuprice: 50, quantity: 1, total: 50 }];
  storeOrder(world, 'o1', { orderinfo: { ordertotal: 50 }, detail: { tableno: 14, state: 2, item } });
  return world;
}

/**
 * Takes whatever amount the dialog proposes, which is the open rest of the bill. The tap does not
 * wait for an answer, so callers can decide what the terminal does.
 */
async function payByCard(page: Page) {
  await tap(payPage(page), 'Card');
  await tap(cardDialog(page), /^Pay \$/);
}

// The bowl costs 16.50. The fee of 1.5% is 0.2475, rounded to 0.25, so the card is charged 16.75.
it('an order is paid by terminal before it is placed', async () => {
  const world = await openWorld();
  const settings = { 'addorder_option.onetouch': true, 'addorder_option.useshortno': true, 'POS_options.cardSurcharge': 1.5 };
  world.documents.update('list/till-prepay', settings);
  const page = await openBoard(world, { as: 'prepay', stored: { eftPOS: 'servora' } });
  // The ids of the seeded orders begin with 'till-'; leaving them out keeps just what this journey
  // has placed.
  const paidFirst = () =>
    world.documents
      .list<Order>({ collection: 'order', where: [['detail.shopkey', '==', 'till-prepay']] })
      .filter(({ id }) => !id.startsWith('till-'));
  await tap(page, /Takeaway New Order/);
  await page.locator('app-addorder .sv-tile', { hasText: 'Berry Bowl' }).first().click();
  await tap(page, 'Checkout');
  await tap(payPage(page), 'Card');
  await sees(cardDialog(page), 'Card fee 1.5% added', '+ $0.25', 'Pay with SERVORA eftPOS');

  const control = await world.open('/control#terminals', { screen: 'tablet' });
  await tap(cardDialog(page), 'Pay $16.75');
  await sees(control.locator('table'), '$16.75');
  await tap(control, 'Decline');
  await sees(topAlert(page), 'TRANSACTION FAILED', '[INSUFFICIENT] FUNDS');
  await tap(page, 'OK');
  // After the decline the dialog still asks for 16.75: the fee is not added a second time.
  await tap(cardDialog(page), 'Pay $16.75');
  await atTerminal(world, 'approve');
  await sees(payPage(page), 'Card (xxxx1234)', 'Payment completed!');
  // The money is in, yet no order exists before 'Place Order' is tapped.
  expect(paidFirst()).toEqual([]);

  await tap(payPage(page), 'Place Order');
  // The wait ends when neither of the two is left, since the first match is gone only when nothing
  // matches.
  await page.locator('app-payatshop, app-addorder').first().waitFor({ state: 'detached' });
  // The fee belongs to the bill and not to the order: the order stays at 16.50, while the bill
  // below has 16.75 with 0.25 listed apart.
  await expect.poll(paidFirst).toMatchObject([{ data: { orderinfo: { paid: 'paid', ordertotal: 16.5, shortno: expect.any(Number) } } }]);
  expect(billOf(world, 'till-prepay', paidFirst()[0].id)?.data).toMatchObject([
    {
      total: 16.75,
      adjusttotal: [{ name: 'Card surcharge', amount: 0.25 }],
      paid: [{ received: 16.75, payResponse: { eftPOSType: 'servora' } }],
    },
  ]);
});

it('a card that is approved after its till went down is on the bill at the next checkout, and can be refunded', async () => {
  const world = await worldWithGuests();
  const first = await openBoard(world, { stored: { eftPOS: 'servora' } });
  await checkOut(first, 14);
  await payByCard(first);
  // This answer leaves the purchase waiting, so the till can be closed before the approval
  // arrives.
  await atTerminal(world, 'late');
  await first.close();
  await atTerminal(world, 'approve');

  // A new page in the same browser context shares its storage, so this is the same device with the
  // same terminal, started again.
  const page = await first.context().newPage();
  await page.goto('/orderrecords');
  // No card is charged here: the approval given while the till was closed has to turn up by
  // itself.
  await checkOut(page, 14);
  await sees(payPage(page), 'Card (xxxx1234)', 'Payment completed!');

  await tap(page, 'Refund');
  await tap(page, 'Partial Refund');
  await page.getByPlaceholder('REFUND AMOUNT').fill('12.5');
  await tap(topAlert(page), 'Refund');
  await atTerminal(world, 'approve');
  await sees(payPage(page), 'Refunded to xxxx1234', '-$12.50');
  await tap(page, 'Done');
  // The payment keeps its 50 and notes the 12.50 beside it; the bill's total falls to 37.50.
  await expect
    .poll(() => billOf(world, 'till-table', 'o1')?.data)
    .toMatchObject([{ total: 37.5, paid: [{ received: 50, refunded: 12.5 }] }]);
});

it('a purchase that staff tap away is booked when it is approved all the same', async () => {
  const world = await worldWithGuests();
  const page = await openBoard(world, { stored: { eftPOS: 'servora' } });
  await checkOut(page, 14);
  await payByCard(page);
  await atTerminal(world, 'late');
  // A click lands in the middle by default, where the loading box lies; the corner makes sure that
  // it hits the backdrop.
  await page.locator('ion-loading ion-backdrop').click({ position: { x: 20, y: 20 } });
  await sees(cardDialog(page), 'Cancelling...');
  // The approval comes after staff asked to cancel. The customer has paid, so the bill has to
  // count it.
  await atTerminal(world, 'approve');
  await sees(payPage(page), 'Payment completed!');
});

it('a till without network records a card by hand at its very first checkout', async () => {
  const world = await worldWithGuests({ expectedErrors: /ERR_INTERNET_DISCONNECTED|Could not reach|cleardot/ });
  const page = await openBoard(world);
  // The order has to reach the till before the network goes. Either element will do, as the board
  // may show dockets or tables.
  await page.locator('[data-order="o1"], [data-table="14"]').first().waitFor();
  // The checkout has not been opened yet, so its scripts must be fetched beforehand; without a
  // network they could not be loaded on demand.
  await scriptsFetched(page);
  await page.context().setOffline(true);
  await checkOut(page, 14);
  await payByCard(page);
  await sees(payPage(page), 'Card (No card info)', 'Payment completed!');
});

// The voucher gives 10 and the gift card 30, which leaves 10 of the 50. The card pays 11.15, so
// 1.15 of it is a tip.
it('on a phone, a scanned voucher, a typed gift card and a Tyro terminal pay one bill', async () => {
  const world = await worldWithGuests();
  const stored = { eftPOS: 'tyro', tyroID: { mid: '1', tid: '1', integrationKey: 'paired' } };
  const page = await openBoard(world, { screen: 'phone', shell: 'android', stored });
  await checkOut(page, 14);

  await tap(page, 'Voucher');
  // The browser dialog takes the camera's place and returns the code. The listener comes before
  // the tap, because Playwright dismisses a dialog that nobody listens for.
  page.once('dialog', camera => void camera.accept('TENFLAT222222'));
  await tap(page, 'Voucher Scan');
  await sees(payPage(page), 'TENFLAT222222');

  const giftcard = page.locator('app-giftcard-pay');
  await tap(page, 'GiftCard');
  await typeCard(page, { barcodeNumber: '9000000000000001', cvv: '123' });
  await tap(page, 'Check Card');
  // The card could cover the open 40 and would keep 10. The journey then enters 30, so 20 remain
  // on it.
  await sees(giftcard, 'Current Balance $ 50.00', 'After checkout $ 10.00', 'A printed card. Ask to see it');
  await giftcard.getByLabel('Enter amount').fill('30');
  await tap(giftcard, 'Pay $30.00');

  await tap(payPage(page), 'Card');
  await cardDialog(page).getByLabel('Enter amount').click();
  // Typed key by key, as a number with two points can arise on a keypad. It is turned down with a
  // message and nothing is paid.
  await cardDialog(page).getByLabel('Enter amount').pressSequentially('1.2.3');
  await tap(cardDialog(page), /^Pay \$/);
  await page.getByText('The amount should be a number.').waitFor();
  await cardDialog(page).getByLabel('Enter amount').click();
  // The third decimal is cut off and not rounded: 11.159 becomes 11.15, not 11.16.
  await cardDialog(page).getByLabel('Enter amount').pressSequentially('11.159');
  await sees(cardDialog(page), 'Tip included $1.15');
  await tap(cardDialog(page), 'Pay $11.15');
  await tap(page, 'Ask for a signature');
  await tapTopmost(page, 'YES');
  await button(page, 'Done').click();

  // The card payment is split in two, 10 for the bill and 1.15 for the tip, so the tip does not
  // hide in the amount owed.
  await expect.poll(() => billOf(world, 'till-table', 'o1')?.data[0].paid?.map(({ received }) => received)).toEqual([10, 30, 10, 1.15]);
  expect(world.documents.get<GiftCard>('giftcard/till-1')?.amount).toBe('20.00');
  expect(world.documents.get<Voucher>('voucher/TENFLAT222222')?.used).toBe(true);
});

it("a device keeps its choice of the terminal's receipts", async () => {
  const page = await (await openWorld()).open('/tyrosetting', { as: 'till' });
  // The terminal's own page sits in a frame and loads separately; its heading shows that it has
  // arrived.
  await page.frameLocator('app-tyrosetting iframe').getByRole('heading').waitFor();
  await tap(page, 'Print setting');
  await page.getByRole('switch', { name: 'Print Merchant copy' }).click();
  // Loads another page afresh, so the switch there can show the choice only if it was kept beyond
  // the first page.
  await page.goto('/eftpossetting');
  await page.getByRole('switch', { name: 'Print Merchant copy', checked: true }).waitFor();
});
