/*
 * Checks what customers see and do on a screen of their own while staff work at the till: they
 * follow a bill, or enter a phone number to collect points. Each journey drives two pages, till
 * and screen, and an action on one is checked on the other or in the stored documents. In the
 * first two journeys both pages belong to one browser context and share its storage; in the third
 * the screen is opened apart, as an Android device.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { CustomerDevice, CustomerScreenFeed, LoyaltyHistoryEntry, MemberBalance, Shop } from '#records';
import { card, openBoard, staffAtCafe, storeOrder } from './board-steps';
import { openWorld } from './open-world';
import { checkOut, dish, payPage, seatAtCafe } from './pay-steps';
import { switchFeatureOn } from './platform-steps';
import { sees, tap, tapTopmost } from './steps';

const stored = { savedcont: 'business', viewbillmode: [{ shopkey: 'cafe1', active: true }] };
const atCounter = { as: 'staff', screen: 'tablet', stored } as const;
const topAlert = (page: Page) => page.locator('ion-alert').last();

async function enterSecondScreen(page: Page) {
  await tap(page, /Customer Screen/);
  await tap(page, 'Confirm');
  await page.getByText('In use.').waitFor();
  await tap(page, 'OK');
}

it("a bill is shown on the customers' screen while it is paid", async () => {
  const world = await openWorld();
  staffAtCafe(world, { POSTYPE: 'table' });
  // The screen asks for this code before it lets anyone choose a background or go home.
  world.documents.set('list/cafe1/private/codes', { password_manage: '1234' });
  seatAtCafe(world, 'o1', 12, [dish('Latte', 5, { quantity: 2 })]);
  const till = await openBoard(world, atCounter);
  await checkOut(till, 12);
  // On the same computer's other monitor.
  const screen = await till.context().newPage();
  await screen.goto('/home');
  const [standby, bill] = [screen.locator('app-standby'), screen.locator('app-customer-bill-panel')];
  await enterSecondScreen(screen);
  // A window in this mode does not stay on a staff page: the address leads back to /cview.
  await screen.goto('/orderrecords');
  await screen.waitForURL(/\/cview/);
  await sees(bill, 'Table. 12', 'Latte x2 $10.00', 'Sub total $10.00');
  // Tabs stand for the shares of a split bill, so an unsplit one has none.
  expect(await bill.getByRole('tab').count()).toBe(0);

  await tap(till, /Split bill/);
  await tap(till, '2');
  await sees(bill, 'Table. 12 - 01', 'Split ÷ 2', 'Total $5.00');
  // The customer picks the other share on the screen itself. The cash taken next shows up as a
  // Paid tab, which has to be opened to see that 10 given for a share of 5 brings 5 back.
  await bill.getByRole('tab', { name: '$5.00 Pay Now' }).last().click();
  await sees(bill, 'Table. 12 - 02');

  await tap(payPage(till), '$10');
  await tap(till, /Pay Cash/);
  await sees(bill, '$5.00 Paid');
  await bill.getByRole('tab', { name: 'Paid' }).click();
  await sees(bill, 'Cash $10.00', 'Change $5.00');

  await till.goBack();
  await tap(till, 'Save and exit');
  await sees(standby, 'Test Cafe');
  expect(world.documents.get<CustomerScreenFeed>('list/cafe1/screen/customer')?.showbill).toBe(false);

  await tap(screen, 'Screen menu');
  await tap(screen, 'Background');
  await screen.getByPlaceholder('Enter password').fill('1234');
  // The file chooser proves that the code was accepted. Its wait has to start before the tap that
  // causes it.
  await Promise.all([screen.waitForEvent('filechooser'), tapTopmost(screen, 'Confirm')]);
  await tap(screen, 'Screen menu');

  // The wrong code comes first: its refusal must show, and must leave the screen usable for the
  // second round. There last() picks the newest field, in case the earlier alert is still in the
  // page.
  for (const password of ['0000', '1234']) {
    await tap(screen, 'Screen menu');
    await tap(screen, 'Home');
    await screen.getByPlaceholder('Enter password').last().fill(password);
    await tapTopmost(screen, 'Confirm');
    if (password === '0000') await screen.getByText('Not matched password').waitFor();
  }
  await screen.waitForURL(/\/home/);
});

it("a till hears of its own payment while the customers' screen in its browser has the connection", async () => {
  const world = await openWorld();
  storeOrder(world, 'o1', { detail: staffAtCafe(world, { POSTYPE: 'table' }) });
  const till = await openBoard(world, atCounter);
  const screen = await till.context().newPage();
  // The screen must be up before the till reloads, or no other window could take over the
  // connection.
  await screen.goto('/cview');
  await screen.locator('app-standby').waitFor();
  // Of a browser's windows only one talks to the server. A reload leaves that to the other.
  await till.reload();
  await tap(card(till, 'o1'), 'Unpaid');
  await tap(payPage(till), /Pay Cash/);
  await tap(till, 'Done');
  // Without exact the text would also match Unpaid, and the wait would end before the payment has
  // arrived.
  await card(till, 'o1').getByText('paid', { exact: true }).waitFor();
});

it('a customer collects points on the second screen, and a refund takes some back', async () => {
  const world = await openWorld();
  const { documents } = world;
  staffAtCafe(world, { POSTYPE: 'table' });
  await switchFeatureOn(world, 'cafe1', 'rewards');
  documents.set('list/cafe1/private/codes', { password_manage: '1234' });
  seatAtCafe(world, 'o1', 12, [dish('Platter', 45.5)]);
  const [till, screen] = await Promise.all([openBoard(world, atCounter), world.open('/home', { ...atCounter, shell: 'android' })]);
  // Reads the first registered device, so it must not be called before the registration below.
  const step = () => documents.list<CustomerDevice>({ collection: 'devices' })[0].data.currentStep;
  // As markup it would run at the till, and fail the journey.
  const name = 'Front <img src=x onerror=console.error(name)>';

  await tap(screen, /Loyalty Program/);
  await tap(screen, /Reward/);
  await tap(screen, 'Create Now');
  await screen.getByPlaceholder('Enter shop group name').last().fill('Test Group');
  await screen.getByRole('switch', { name: 'Enable Reward' }).click();
  await tap(screen, 'Save');
  await screen.locator('ion-segment-button', { hasText: 'Devices' }).click();
  await tap(screen, 'Register this device');
  await screen.getByLabel('Device Name').fill(name);
  await tap(screen, 'Register');
  await sees(screen.locator('app-reward-device'), name, 'READY');
  // Customers who hold it get no further than that screen.
  await tap(screen, 'Reward Screen');
  await tap(screen, 'Confirm');
  const rewards = screen.locator('app-loyalty-screen');
  await sees(rewards, 'Servora Rewards');
  await screen.goBack();
  await screen.waitForURL('/loyalty-screen');
  // Even a fresh load of another address ends at the reward screen. The way out is Home in the
  // screen menu, with the code.
  await screen.goto('/orderrecords');
  await sees(rewards, 'Servora Rewards');
  await tap(screen, 'Screen menu');
  await tap(screen, 'Home');
  await screen.getByPlaceholder('Enter password').fill('1234');
  await tapTopmost(screen, 'Confirm');
  await screen.waitForURL('/home');
  // The group got its id when it was created on the screen, so its path can be read from the shop
  // only now.
  const group = `shopGroups/${documents.get<Shop>('list/cafe1')?.shopGroupId}`;
  await screen.goto('/cview');

  await checkOut(till, 12);
  await tap(payPage(till), 'Card');
  await tap(till.locator('app-paycard'), /^Pay \$/);
  await tap(till, 'Rewards');
  // A payment of 45.50 earns 45 points: the cents do not count.
  await sees(till.locator('app-pop-up-modal'), 'Total Paid: $45.50 (45P)', 'Select a device');
  await till.locator('app-pop-up-modal ion-select').click();
  await till.getByRole('radio', { name }).click();
  await tap(till, 'Proceed');
  // Hands the form over to the chosen device. The till shows an app-earn-point of its own until
  // the customer is done.
  await tap(till, 'Customer Enter');
  await sees(till.locator('app-earn-point'), 'Information Request');

  const flow = screen.locator('app-earn-point');
  // The number is tapped key by key with its leading 0, but the balance is stored under +61 in
  // place of that 0.
  for (const digit of '0400000000') await tap(flow, digit);
  await tap(flow, 'Next');
  await sees(flow, 'Check points', 'Total Usable Points 0P');
  await tap(flow, 'Confirm');
  // Both sides have to close the form by themselves, and the device has to be back at wait-screen.
  // After that the balance is read without polling.
  await till.locator('app-earn-point').waitFor({ state: 'detached' });
  await flow.waitFor({ state: 'detached' });
  await expect.poll(step).toBe('wait-screen');
  const balance = () => documents.get<MemberBalance>(`loyaltyProgram/+61400000000/${group}`)?.totalUsablePoints;
  expect(balance()).toBe(45);
  // An array pattern fixes the length as well, so a second entry would fail here.
  expect(documents.list<LoyaltyHistoryEntry>({ collection: `${group}/loyaltyHistory` })).toMatchObject([
    { data: { type: 'earn', source: 'Card', totalPayable: 45.5 } },
  ]);
  // Asking again for the same payment must not give the points twice.
  await tap(till, 'Rewards');
  await sees(topAlert(till), 'Reward Points Already Earned');
  await tap(till, 'Confirm');

  await tap(till, 'Refund');
  await tap(till, 'Partial Refund');
  await till.getByText('This transaction has rewards history.').waitFor();
  await till.getByPlaceholder('REFUND AMOUNT').fill('10');
  await tap(topAlert(till), 'Refund');
  // The refund of 10 takes 10 points back: 45 - 10 = 35.
  await expect.poll(balance).toBe(35);
  await till.goto('/rewards');
  await till.locator('ion-segment-button', { hasText: 'History' }).click();
  await sees(till.locator('app-reward-history'), '0400-000-000 -10 Card $10 cancel', '0400-000-000 45 Card $45.5 earn');
});
