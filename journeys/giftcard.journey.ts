import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { GiftCard } from '#records';
import { travel } from './addresses/travel';
import { staffAtCafe } from './board-steps';
import { openGiftcardList, typeCard } from './giftcard-steps';
import { openWorld, PROJECT } from './open-world';
import { checkOut, dish, seatAtCafe } from './pay-steps';
import { ordersAt, sees, tap, tapTopmost } from './steps';

const alert = (page: Page) => page.locator('ion-alert').last();

async function checkBalance(page: Page, { barcodeNumber, cvv }: GiftCard) {
  await page.getByRole('textbox', { name: 'Card Number' }).fill(barcodeNumber.replaceAll(' ', ''));
  await page.getByRole('textbox', { name: 'CVV' }).fill(cvv);
  await tap(page, 'Check Giftcard Status');
}

it('an e-gift card is bought, spent, topped up, looked at, sent again and lost', async () => {
  const world = await openWorld();
  staffAtCafe(world, { 'testfeature.giftcard': true, 'testfeature.eGiftcard': true });
  const mails = () => world.cloud.outbox.mails.list(PROJECT);
  const codeIn = (at: number) => />(\d{3,4})<\/p>/.exec(mails()[at].content)![1];
  const cards = () => world.documents.list<GiftCard>({ collection: 'giftcard', where: [['shopkeys', 'array-contains', 'cafe1']] });
  const card = () => cards()[0].data;

  const buyer = await world.open('/home/list/shop/cafe1/Test Cafe');
  const sale = buyer.locator('app-giftcard-sale');
  await tap(buyer, /Now Available!/);
  await tap(sale, 'Start!');
  await sale.getByRole('textbox').fill('buyer@example.com');
  await tap(sale, 'Verify');
  await sees(sale, 'Verification Email Sent');
  await sale.getByRole('textbox').fill(codeIn(0));
  await tap(sale, 'Verify Code');
  await sale.getByRole('textbox', { name: 'Recipient Email' }).fill('anna@example.com');
  await tap(sale, 'Select Amount');
  await sees(sale, '$50');
  await buyer.goBack();
  await tap(sale, 'Select Amount');
  await tap(sale, '$50');
  await tap(sale, 'Checkout');
  await sees(sale, 'Gift Card Price $ 50.00', 'Processing Fee $ 2.50', 'Total $ 52.50');
  await sale.getByText('Choose a test card').click();
  await tap(sale, /Is approved/);
  await tap(sale, 'Pay $50.00');
  await sees(sale, 'Complete payment process!');
  expect(cards()).toMatchObject([
    { data: { amount: '50', isAppPurchase: true, shopkeys: ['cafe1'], purchaserEmail: 'buyer@example.com' } },
  ]);
  expect(mails().map(({ dest }) => dest)).toEqual(['buyer@example.com', 'anna@example.com', 'buyer@example.com']);
  expect(ordersAt(world, 'cafe1')).toEqual([]);

  seatAtCafe(world, 'lunch', 12, [dish('Platter', 20)]);
  const staff = await world.open('/orderrecords', { as: 'staff', screen: 'tablet', stored: { savedcont: 'business' } });
  await checkOut(staff, 12);
  await tap(staff, 'GiftCard');
  await tap(staff, 'Barcode Type In');
  await staff.getByPlaceholder('***').last().waitFor();
  await staff.goBack();
  await typeCard(staff, card());
  await tap(staff, 'Check Card');
  await tap(staff, 'Pay $20.00');
  await tap(staff, 'Done');
  await expect.poll(() => card().amount).toBe('30.00');
  await staff.locator('app-payatshop').waitFor({ state: 'detached' });

  await travel(staff, '/home');
  const list = await openGiftcardList(staff);
  await sees(list, 'Activated Cards 1', 'Total Balance $30.00', 'Customer anna@example.com');
  await tap(list, /anna@example.com/);
  await staff.getByPlaceholder('***').last().fill(card().cvv);
  await tap(staff, 'Check Barcode');
  await staff.getByRole('textbox', { name: 'Top-Up Amount' }).fill('25');
  await sees(staff.locator('app-giftcard-check'), 'Card Valid', 'Current Balance $30.00', 'Balance After Top-Up $55.00');
  await tap(staff, 'Top-Up Amount');
  await sees(alert(staff), 'Gift Card Activate');
  await tap(staff, 'OK');
  await sees(list, 'Total Balance $55.00');
  expect(card()).toMatchObject({ amount: '55', initAmount: '75' });

  await sees(alert(buyer), 'Purchase successful');
  await buyer.goto('/giftcard');
  await checkBalance(buyer, card());
  await tap(buyer, 'Transaction Detail');
  await sees(buyer.locator('app-gc-balance'), '$ 55.00', '+$25.00', '-$20.00');

  await buyer.goto(await buyer.evaluate(html => new DOMParser().parseFromString(html, 'text/html').links[0].href, mails()[2].content));
  await buyer.getByRole('textbox', { name: 'Verification Code' }).fill(codeIn(2));
  await tap(buyer, 'Check Code');
  await tap(buyer, /Rewrite/);
  await buyer.getByRole('textbox').fill('ben@example.com');
  await tap(buyer, 'Confirm');
  await expect.poll(() => mails().slice(3)).toMatchObject([{ dest: 'ben@example.com' }]);

  await tap(list, 'Deactivate');
  await staff.getByRole('radio', { name: '2. Lost gift card' }).click();
  await tapTopmost(staff, 'OK');
  await expect.poll(card).toMatchObject({ isActivated: false, deactivatedDetail: 'lost gift card' });
  await checkBalance(buyer, card());
  await sees(alert(buyer), 'It is not an activated gift card.');
});
