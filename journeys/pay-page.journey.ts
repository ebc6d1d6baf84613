/*
 * Checks the pay page with one seated table per journey, following the amounts from the order
 * through discounts, split parts and payments to the stored bill. The first journey pays in two
 * parts with a break, then refunds part of it; the second sets prices, counts plates, gives a tip
 * and splits by people. Each step changes the amounts that the next one expects, so a changed
 * price or step shifts the figures after it. At the end the bill and the order are read from the
 * store.
 */
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Shop } from '#records';
import { openBoard, staffAtCafe, storedOrder } from './board-steps';
import { openWorld } from './open-world';
import { billsAt, checkOut, dish, seatAtCafe } from './pay-steps';
import { button, onDevice, sees, tap } from './steps';

/**
 * Amounts are looked for among the tabs alone, because the same figure may stand elsewhere on the
 * page.
 */
const tabs = (pay: Locator) => pay.getByRole('tablist');

/**
 * Moves one dish to a part of its own, which then becomes the part being paid.
 */
async function separate(pay: Locator, name: string) {
  await tap(pay, 'Separate');
  await pay.getByRole('checkbox', { name }).click();
  await tap(pay, 'Separate item');
}

it('lets a table pay in parts, with a break in between', async () => {
  const world = await openWorld();
  staffAtCafe(world, { printer_setting: [], POS_options: { cardSurcharge: 1.5 } });
  seatAtCafe(world, 'o1', 12, [dish('Burger', 20), dish('Cake', 8), dish('Beer', 11, { quantity: 2, category: 'Bar' })]);
  const page = await openBoard(world, { as: 'staff' });
  // This locator is resolved at each use, so it also serves when the pay page is opened again
  // later.
  const pay = await checkOut(page, 12);
  // 20 for the burger, 8 for the cake and twice 11 for the beer.
  await sees(pay, 'Table. 12', '#123456', 'Sub total $50.00');

  await tap(pay, 'Adjust');
  await pay.getByLabel('Discount name').fill('Staff');
  await pay.getByLabel('Percent').fill('10');
  await tap(pay, 'Apply & Save');
  await sees(pay, 'Discount (Staff 10%) -$5.00', 'Total $45.00');
  await expect.poll(() => world.documents.get<Shop>('list/cafe1')?.discountList).toEqual([{ name: 'Staff', rate: 10, type: '%' }]);

  await separate(pay, 'Cake');
  // The discount is spread over the parts: the cake is 8 less 10 percent, which is 7.20, and 37.80
  // of the 45.00 remains.
  await sees(pay, '$37.80 Pay Now $7.20 Now Paying', '(2/2)');
  await tap(pay, '$10');
  await sees(pay, '$2.80 Change');
  await tap(pay, 'Pay Cash');
  await sees(pay, 'Payment completed!');

  await tap(pay, 'Back');
  await sees(page.locator('ion-alert'), 'Save changes', 'to this device');
  await tap(page, 'Save and exit');
  await pay.waitFor({ state: 'detached' });
  // The half-paid bill is kept on the device until the table is checked out again.
  expect(await onDevice(page, 'savedbill')).toMatchObject([{ tableno: 12 }]);
  await checkOut(page, 12);
  await sees(pay, 'Saved Bill Applied', '$7.20 Paid');

  await pay.getByRole('tab').first().click();
  await tap(pay, 'Card');
  // 1.5 percent of 37.80 is 0.567, rounded to 0.57, which makes 38.37.
  await sees(page.locator('app-paycard'), 'Card fee 1.5% added', '+ $0.57');
  await tap(page.locator('app-paycard'), /^(\$[\d.]+ )?Pay/);
  await sees(pay, 'Card (No card info) $38.37');

  await tap(pay, 'Done');
  await pay.waitFor({ state: 'detached' });
  // The parts are stored in the order of the tabs, not in the order of payment: the cake was paid
  // first but comes second.
  const data = [38.37, 7.2].map(total => ({ total, paydone: true }));
  expect(billsAt(world, 'cafe1')).toMatchObject([{ data: { orderkeyArr: ['o1'], ordernoArr: ['123456'], stateArr: [2], data } }]);
  expect(storedOrder(world, 'o1')).toMatchObject({
    orderinfo: { paid: 'paid', groupbill: 1, paydate: expect.anything() },
    detail: { tableno: 12, tablenowas: 12, state: 2 },
  });
  // The saved bill must be gone once the table has paid. A missing entry counts as empty.
  await expect.poll(() => onDevice(page, 'savedbill').then(saved => saved ?? [])).toEqual([]);

  await tap(page, 'Tools');
  await page.getByText('Search/History').click();
  await sees(page.locator('app-history'), '#123456', 'Table.12', 'Burger(+1)', '$45.57', 'Split 2');
  await tap(page, 'Open #123456');
  await tap(pay, 'Refund');
  await tap(page, 'Partial Refund');
  await page.getByPlaceholder('REFUND AMOUNT').fill('10');
  await tap(page.locator('ion-alert'), 'Refund');
  await sees(pay, 'Refunded to Card -$10.00', '$28.37*');
  await expect.poll(() => storedOrder(world, 'o1').orderinfo).toMatchObject({ refundamount: 10, refundcount: 1 });
  // The refund is noted on the card payment it was taken from, and 38.37 less 10 leaves the 28.37
  // shown above.
  expect(billsAt(world, 'cafe1')[0].data.data[0].paid).toMatchObject([{ refunded: 10 }]);
});

it('prices a dish, counts plates and splits by people, on a phone', async () => {
  const world = await openWorld();
  staffAtCafe(world, { plateitem: true, plateitemList: [{ key: 'red', name: 'Red', price: 4.5, color: '#cf2a1a' }] });
  seatAtCafe(world, 'o1', 12, [dish('Steak', 30), dish('Fish', 0, { quantity: 2, requirePrice: true, requirePriceKey: 'k' })], {
    surcharge: 10,
  });
  const page = await openBoard(world, { as: 'staff', screen: 'phone' });
  const pay = await checkOut(page, 12);
  // Used twice, since Reset also discards the price. The surcharge of 10 percent turns 50.00 into
  // 55.00.
  const setPrice = async () => {
    await tap(pay, 'Set amount of Fish');
    await page.getByPlaceholder('Price (total)').fill('20');
    await tap(page, 'Confirm');
    await sees(pay, 'Sub total $50.00', 'Total $55.00');
  };

  await tap(pay, 'Adjust');
  await page.getByText('Price required item included. Please set amount first.').waitFor();
  await setPrice();
  await tap(pay, 'Reset');
  await tap(page.locator('ion-alert'), 'Reset');
  // Without the price of the fish, the steak's 30 and its surcharge remain.
  await sees(pay, 'Total $33.00');
  await setPrice();

  await separate(pay, 'Fish');
  await sees(tabs(pay), '$33.00', '$22.00');
  await tap(pay, 'Add Plate');
  await pay.getByLabel('Red plates').fill('2');
  await tap(pay, 'More Red');
  // Two plates typed and one tapped make three, at 4.50 each. With the surcharge that is 14.85 on
  // top of the fish's 22.00.
  await sees(tabs(pay), '$33.00', '$36.85');

  for (const note of ['$50', '$20', '$50']) await tap(pay, note);
  await sees(button(pay, '$50'), '2');
  // Takes back the last note only, so 70 of the 120 is left. Less 36.85, the change is 33.15.
  await tap(pay, 'Undo');
  await tap(pay, '$33.15 Change');
  await sees(pay, '$33.15 Tip');
  await tap(pay, 'Pay Cash');
  await sees(pay, 'Tip (Cash) $33.15', 'Paid Total $70.00');

  await pay.getByRole('tab').first().click();
  await pay.getByLabel('Received Cash').fill('1.2.3');
  await tap(pay, 'Pay Cash');
  await page.getByText('Please enter numbers only').last().waitFor();
  await pay.getByLabel('Received Cash').fill('13');
  // Two quick clicks must count as one payment of 13.
  await button(pay, 'Pay Cash').dblclick();
  await tap(pay, 'Split bill');
  await tap(page.locator('app-divide'), '2');
  // After the 13, 20 of the first part's 33 is still open, and two people pay 10 each.
  await sees(pay, 'Pay at other bill -$13.00', '÷ 2', '$10.00 Now Paying $10.00 Pay Now $13.00 Paid');
  await tap(pay, 'Pay Cash');
  await pay.getByRole('tab').nth(1).click();
  await tap(pay, 'Pay Cash');

  // The click is forced, because Playwright would otherwise wait for a button that cannot be
  // clicked normally.
  await button(pay, 'Reset').click({ force: true });
  await page.getByText('Please refund all payments first.').waitFor();
  await tap(pay, 'Done');
  await pay.waitFor({ state: 'detached' });
  // The four parts add up to 69.85, which is 33.00 and 36.85. The tip is not part of these totals.
  expect(billsAt(world, 'cafe1')).toMatchObject([{ data: { data: [10, 10, 13, 36.85].map(total => ({ total })) } }]);
  // The 20 was entered for both portions together, so each one is stored at 10.
  expect(storedOrder(world, 'o1').detail.item).toMatchObject([{ total: 30 }, { menuprice: 10, total: 20 }]);
});
