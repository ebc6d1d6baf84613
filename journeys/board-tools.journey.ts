/*
 * Tries the tools around the order board: alerts, automatic confirming, surcharges, starred tools,
 * the cash drawer, table codes and the link to a marketplace. Staff work at the test cafe, whose
 * settings lie in the shop document, so a change made on one device is looked for there or on a
 * second device. Helpers for the menu and for alerts wait until the layer has gone, so that the
 * next step does not meet one that is still closing. Paper and marketplace calls are read from the
 * world's cloud.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { findTable, type Order, type Shop, type TableOrderCode } from '#records';
import { textOf } from '../cloud/printers/read-job';
import { card, cards, openBoard, staffAtCafe, storedOrder, storeOrder, tab } from './board-steps';
import { openWorld, PROJECT, type World } from './open-world';
import { button, onDevice, sees, tap, tapTopmost } from './steps';

const tools = (page: Page) => page.locator('app-more');
const header = (page: Page) => page.locator('app-board-header');
/**
 * Read anew at each call, which lets `expect.poll` see changes.
 */
const cafe = ({ documents }: World) => documents.get<Shop>('list/cafe1')!;
/**
 * The lines of all jobs run together, so this tells that something was printed, but not on which
 * slip.
 */
const paper = ({ cloud }: World) => cloud.paperPrinter.jobs.flatMap(({ bytes }) => textOf(bytes)).join('\n');

async function useTool(page: Page, name: string) {
  await tap(page, 'Tools');
  await tools(page).getByText(name).click();
  await tools(page).waitFor({ state: 'detached' });
}

/** Taps a button of the alert that has it, and waits until that alert has gone. */
async function answer(page: Page, name: string) {
  // The handle stays with this one alert, whereas a locator would be looked up again and could
  // find the next. That matters where one "Done" leads to another alert with a "Done" of its own.
  // It has to be taken before the tap.
  const alert = await page.locator('ion-alert').last().elementHandle();
  await tapTopmost(page, name);
  await alert?.waitForElementState('hidden');
}

async function star(page: Page, name: string) {
  await tap(page, 'Tools');
  // Hovering scrolls the entry into view and waits until it stands still, so that the box measured
  // next is right for the raw mouse.
  await tools(page).getByText(name).hover();
  const { x, y, height } = (await tools(page).getByText(name).boundingBox())!;
  // The star appears after a swipe: from the left edge at half height, 100 pixels to the right.
  // The ten steps give the page moves to follow instead of one jump.
  await page.mouse.move(x, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + 100, y + height / 2, { steps: 10 });
  await page.mouse.up();
  await tap(page, `Star ${name}`);
  await page.keyboard.press('Escape');
  await tools(page).waitFor({ state: 'detached' });
}

it('staff are alerted to new orders, collect for a refused card, and let the till confirm by itself', async () => {
  const world = await openWorld();
  const shop = staffAtCafe(world, { printer_autokitchen: true, POS_options: { big_customerorder_noti: true } });
  const page = await openBoard(world, { as: 'staff' });

  storeOrder(world, 'card', { orderinfo: { customerorder: true, paid: 'payrequested', shortno: 41, name: 'Mia' }, detail: shop });
  const control = await world.open('/control#marketplace', { screen: 'tablet' });
  await control.locator('#tools select').selectOption('cafe1');
  await tap(control, 'Send a delivery order');
  const alert = page.locator('app-newordernoti');
  // One order came from the documents and one through the marketplace, and the alert counts both.
  await button(alert, '2').waitFor();
  await tap(alert, '2');
  await alert.waitFor({ state: 'detached' });

  // Confirming this order makes the requested payment fail. The order is cooked all the same, with
  // its 15 minutes, but staff are told on paper and on the screen to collect the money.
  await tap(card(page, 'card'), '15m');
  await expect.poll(() => paper(world)).toContain('PAY FAILED - No.41');
  await sees(page.locator('ion-alert'), 'Collect money required', 'PAY FAILED - No.41');
  await tap(page, 'OK');
  await expect
    .poll(() => storedOrder(world, 'card'))
    .toMatchObject({ orderinfo: { paid: 'pay-failed' }, detail: { state: 2, cooktime: 15 } });
  await tap(cards(page).filter({ hasText: 'Delivery Info' }), '20m');
  await tab(page, 'Preparing 2').click();
  await card(page, 'card')
    .getByText(/^1[45]m$/)
    .click();

  await tap(page, '10min');
  // The delay is added to the time given first: 15 and 10 make 25.
  await expect.poll(() => storedOrder(world, 'card').detail.cooktime).toBe(25);
  await tap(cards(page).filter({ hasText: 'Delivery Info' }), 'Prepared');
  await sees(control.locator('#content'), 'accept', 'ready');

  await useTool(page, 'Auto Confirm');
  await page.getByRole('radio', { name: 'Preparing' }).click();
  // The first answer opens a second alert, which asks for the minutes; `answer` waits for the
  // first to go before the next choice.
  await answer(page, 'Done');
  await page.getByRole('radio', { name: '15 mins' }).click();
  await answer(page, 'Done');
  await button(header(page), '15m').waitFor();
  storeOrder(world, 'auto', { detail: shop });
  const confirmer = ({ detail }: Order) => detail.confirmed?.name;
  // Nobody taps this order, so the name stored as its confirmer shows that the till did it. The
  // preparing time is stored as text, not as a number.
  await expect.poll(() => [confirmer(storedOrder(world, 'auto')), cafe(world).preparingTime]).toEqual(['Auto Confirm', '15']);
  // Two calls in all, the "accept" and the "ready" of the delivery order; confirming the till's
  // own orders has added none.
  expect(world.cloud.outbox.marketplace.list(PROJECT)).toHaveLength(2);
});

it('staff set a surcharge, star tools for every device, open the drawer and turn on order codes', async () => {
  const world = await openWorld();
  staffAtCafe(world, { showcashdrawer: true, preparingTime: 10 });
  // One waiting party, for the badge that the starred tool shows on the phone.
  world.documents.set('waitinglist/a', { shopkey: 'cafe1', status: 'wait', createdate: new Date() });
  const [page, phone] = await Promise.all([openBoard(world, { as: 'staff' }), openBoard(world, { as: 'staff', screen: 'phone' })]);

  await useTool(page, 'Set Surcharges');
  await page.getByPlaceholder('Only number').fill('10');
  await answer(page, 'Confirm');
  // Set on the tablet and seen on the phone, without a reload.
  await sees(header(phone), 'Surcharge : 10%');
  await star(page, 'Set Surcharges');
  await star(page, 'Waitlist Manage');
  await sees(header(phone).locator('ion-badge'), '1');
  // The starred tool is a switch: the first tap turns 10 percent off, and the second brings back
  // the same rate without asking again.
  for (const rate of [0, 10]) {
    await tap(phone, 'Surcharge');
    await expect.poll(() => cafe(world).surcharge).toBe(rate);
    await button(phone, 'Surcharge : 10%').waitFor({ state: rate ? 'visible' : 'detached' });
  }
  await useTool(page, 'Set Surcharges');
  await page.getByPlaceholder('Only number').click();
  // Typed as keys instead of filled in, with the earlier rate still in play: the digit has to
  // replace it and give 5, not 105.
  await page.keyboard.type('5');
  await answer(page, 'Confirm');
  await sees(header(phone), 'Surcharge : 5%');

  await useTool(page, 'Open Cashdrawer');
  await page.getByPlaceholder('Amount of Putting cash in').fill('50');
  await answer(page, 'Done');
  await expect.poll(() => world.documents.list({ collection: 'list/cafe1/cashinout' })).toMatchObject([{ data: { cashin: '50' } }]);

  await tap(phone, 'Tools');
  // The 10m comes from the `preparingTime` that this journey gave the cafe at its start.
  await tools(phone).getByText('10m').click();
  await tap(phone, '20 min');
  await phone.getByText('Preparing Time for Customer has been set 20 min').waitFor();

  await useTool(page, 'Order Code');
  await answer(page, 'Set Order Code');
  // Turning the codes on has to give table 12 a code of four digits.
  await expect.poll(() => world.documents.get('list/cafe1/tableOrder/12')).toMatchObject({ pwd: expect.stringMatching(/^\d{4}$/) });

  await useTool(page, 'Hall Screen');
  await tap(page, 'Tools');
  await tap(page, 'Hall sound on');
  await button(page, 'Hall sound off').waitFor();
});

it("a table's ticket carries its code, and the marketplace's sign-in links the shop", async () => {
  const world = await openWorld();
  // Copies the floor with one change, the name of table 12; the other cells are taken over as they
  // are.
  const gridSet = cafe(world).gridSet?.map(cell => (cell.tblno === 12 ? { ...cell, name: 'Uber' } : cell));
  staffAtCafe(world, { gridSet, setTableorderPassword: true, testfeature: { uber: true }, clienttablet_options: { activation: true } });
  // A slash, a space and a percent sign have a meaning of their own in addresses, so the links
  // followed below are tried with a difficult name.
  world.documents.update('user/staff', { shopname: 'Fish/Chips 50%' });
  world.documents.set('list/cafe1/private/roles', { staff: 'manager' });
  const page = await openBoard(world, { as: 'staff' });
  await page.locator('[data-table="12"]').click();
  await tap(page, 'RENEW CODE');
  await page.getByText('Updated the QR Password').waitFor();
  await tap(page, 'PRINT CODE');
  await page.getByText('Phones cannot open this code').waitFor();
  await answer(page, 'OK');
  // Read after the renewal, so the paper is compared with the new code and not an earlier one.
  const code = world.documents.get<TableOrderCode>('list/cafe1/tableOrder/12')!.pwd;
  await expect.poll(() => paper(world)).toContain(code);
  // A print job is raw bytes. Latin-1 turns each byte into one character, so the link can be found
  // among the printer's control bytes; with no link, the destructuring would throw.
  const [link] = /http:\S+ordercode=\d{4}/.exec(Buffer.from(world.cloud.paperPrinter.jobs[0].bytes).toString('latin1'))!;
  const guest = await world.open(link);
  // Opening the printed link is enough for the guest's device to keep the code along with its
  // shop.
  await expect.poll(() => onDevice(guest, 'ordercode')).toEqual({ shopid: 'cafe1', code });

  await tap(page, 'Lock');
  await expect.poll(() => findTable(cafe(world).gridSet, 12)?.clientTabletLock).toBe(true);

  await tap(page, 'Connect');
  await page.getByRole('link', { name: 'Allow' }).click();
  // Allowing access has to leave both the store and the time of the sign-in on the shop.
  await expect.poll(() => cafe(world).uber).toMatchObject({ storeId: 'store-one', loginDate: expect.any(Date) });
});
