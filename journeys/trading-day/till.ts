// What happens at the counter, where the owner has the board open.
import type { Page } from 'playwright-core';
import { typeCard } from '../giftcard-steps';
import { checkOut, payPage } from '../pay-steps';
import { sees, tap } from '../steps';

/**
 * Returns only when the payment page is gone, so that the next check-out finds the board and not
 * the bill before it.
 */
async function close(till: Page) {
  await tap(till, 'Done');
  await payPage(till).waitFor({ state: 'detached' });
}

/**
 * Records cash that came in without an order. The trading day enters the 50 dollars of the gift
 * card this way, and they are part of the 280.25 expected at the end.
 */
export async function putInDrawer(till: Page, amount: number, purpose: string) {
  await tap(till, 'Tools');
  await till.locator('app-more').getByText('Open Cashdrawer').click();
  await till.getByPlaceholder('Amount of Putting cash in').fill(String(amount));
  await till.getByPlaceholder('Purpose (optional)').fill(purpose);
  await tap(till.locator('ion-alert'), 'Done');
  await till.locator('ion-alert').waitFor({ state: 'detached' });
}

/** Two guests share the bill: one pays cash, the other by card. */
export async function payInHalves(till: Page, table: number, half: string, note: string, change: string) {
  // The amounts are texts with their dollar sign. Table 5 owes 24.50, so each half is $12.25, and
  // a $20 note gives $7.75 back.
  const pay = await checkOut(till, table);
  await tap(pay, /Split bill/);
  await tap(till, '2');
  await sees(pay, `${half} Now Paying`, `${half} Pay Now`);
  await tap(pay, note);
  await tap(pay, 'Pay Cash');
  await sees(pay, 'Payment completed!', `${change} Change`);
  // The second half stays under its own tab and has to be chosen after the first is paid.
  await pay.getByRole('tab', { name: `${half} Pay Now` }).click();
  await tap(pay, 'Card');
  await tap(till.locator('app-paycard'), `Pay ${half}`);
  await sees(pay, 'Card (No card info)', 'Payment completed!');
  await close(till);
}

/**
 * Total and remainder come without a dollar sign, which the expected texts add themselves. A card
 * of 50.00 that pays 33.60 keeps 16.40.
 */
export async function payByGiftcard(till: Page, table: number, card: Parameters<typeof typeCard>[1], total: string, left: string) {
  await tap(await checkOut(till, table), 'GiftCard');
  await typeCard(till, card);
  await tap(till, 'Check Card');
  await sees(till.locator('app-giftcard-pay'), `After checkout $ ${left}`);
  await tap(till, `Pay $${total}`);
  await sees(payPage(till), 'Payment completed!');
  await close(till);
}

/**
 * Note and change carry their dollar sign: $50 for a bill of 22.80 gives $27.20.
 */
export async function payCash(till: Page, table: number, note: string, change: string) {
  const pay = await checkOut(till, table);
  await tap(pay, note);
  await tap(pay, 'Pay Cash');
  await sees(pay, `${change} Change`);
  await close(till);
}

/** Of the last bill, which has been closed. */
export async function refund(till: Page, amount: string, left: string) {
  // Takes the first row of the history, so the bill meant must be the latest one. The amount has
  // no dollar sign but the remainder does: 22.80 less "4.80" leaves "$18.00".
  await tap(till, 'Tools');
  await till.locator('app-more').getByText('Search/History').click();
  await till
    .locator('app-history-row')
    .first()
    .getByRole('button', { name: /^Open / })
    .click();
  await tap(till, 'Refund');
  await tap(till, 'Partial Refund');
  await till.getByPlaceholder('REFUND AMOUNT').fill(amount);
  // Several alerts can be in the page at once; the last one is the one that asks for the amount.
  await tap(till.locator('ion-alert').last(), 'Refund');
  await sees(payPage(till), `Refunded to Cash -$${amount}`, left);
  await tap(till, 'Done');
  await payPage(till).waitFor({ state: 'detached' });
  await tap(till, 'Back');
}
