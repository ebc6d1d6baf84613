import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { MenuItem } from '#records';
import { line, menuItem } from '#testing/records';
import { openBoard, storedOrder } from './board-steps';
import { hall, row, serve } from './hall-steps';
import { cookAtTwoStations, placeOrder, prepareCafe } from './kitchen-steps';
import { openWorld, type World } from './open-world';
import { button, onDevice, sees, tap, tapTopmost } from './steps';

const lists = (page: Page, ...names: string[]) => expect.poll(() => page.locator('app-hall-row strong').allInnerTexts()).toEqual(names);

async function openHall(world: World, rows: number) {
  const page = await openBoard(world, { as: 'staff', stored: { hallMode: true } });
  await sees(page.locator('app-board-header ion-button', { has: page.locator('[name=tv]') }), String(rows));
  await tap(page, 'Hall screen');
  await sees(hall(page), 'Hall Serving List');
  return page;
}

it('an order goes from two stations to the table, and is paid', async () => {
  const world = await openWorld();
  const becomes = (expected: object) => expect.poll(() => storedOrder(world, 'o2')).toMatchObject(expected);
  for (const station of Object.values(await cookAtTwoStations(world))) await station.close();

  const page = await openHall(world, 2);
  await lists(page, 'Burger', 'Beer');
  await sees(row(page, 'Beer'), 'Table. 5');
  await tap(page, '2 left');
  await button(row(page, 'Beer'), '1 left').waitFor();
  await becomes({ itemsplit: { item_1: 1 } });

  await serve(page, 'Burger');
  await serve(page, 'Beer');
  await sees(hall(page), 'No items to dispaly');
  await becomes({ itemstate: { item_0: 0, item_1: 0 }, detail: { state: 0, tableno: 5 } });

  await tap(page, 'Undo');
  await tap(page, /Table. 5] Beer x 2/);
  await becomes({ itemstate: { item_0: 0, item_1: 3 }, detail: { state: 3 } });
  await serve(page, 'Beer');
  await becomes({ detail: { state: 0 } });

  await tap(hall(page), 'Close');
  await page.locator('[data-table="5"] button').click();
  await tap(page, 'Check Out');
  await tap(page, /Pay Cash/);
  await tapTopmost(page, 'Done');
  await becomes({ detail: { processdone: true, tableno: null, tablenowas: 5 } });
  await page.locator('[data-table="5"] .colWhite').waitFor({ state: 'detached' });
});

it('a waiter serves unit by unit, prepares, answers a call and looks at the docket', async () => {
  const world = await openWorld();
  const becomes = (expected: object) => expect.poll(() => storedOrder(world, 'a')).toMatchObject(expected);
  prepareCafe(world);
  const extra = [
    { title: 'Sauce', name: 'None', price: 0 },
    { title: 'Size', name: 'Small', price: -0.5 },
  ];
  const item = [line({ menuname: 'Hotpot', hallprepare: true, hallpreparetext: 'Burner' }), line({ menuname: 'Beer', quantity: 3, extra })];
  placeOrder(world, 'a', new Date(), { state: 3, item });
  const [page, guest] = await Promise.all([openHall(world, 2), world.open('/q/t12')]);
  await tap(guest, 'Call staff');
  await tap(guest, 'Call');

  const beer = row(page, 'Beer');
  for (const left of [3, 2, 1]) await tap(beer, `${left} left`);
  await page.getByText('Quantity cannot split anymore.').waitFor();
  await button(beer, '1 left').hover();
  await page.mouse.down();
  await button(beer, '2 left').waitFor();
  await page.mouse.up();

  await tap(page, /Burner/);
  await tap(page, /Calls staff/);
  await sees(hall(page), 'Partly Prepare Menus appear here', 'Customer calls appear here');
  await becomes({ itemsplit: { item_1: 1 }, detail: { itemprepare: { 0: true } } });
  await button(guest, 'Call staff').waitFor();

  await beer.getByText('Table. 5').click();
  await sees(page.locator('app-viewdocket .framed'), 'Beer x3', 'Size - Small -$1.50');
  expect(await page.locator('app-viewdocket').innerText()).not.toContain('Sauce');
});

it('the settings being edited outlast a new order', async () => {
  const world = await openWorld();
  prepareCafe(world);
  placeOrder(world, 'a', new Date(), { state: 3 });
  world.documents.set('list/cafe1/menu/rice', menuItem({ name: 'Rice', mustHallScreen: true }));
  const page = await openHall(world, 2);
  await tap(page, 'Hall Screen Setting');
  await page.locator('app-hall-setting').waitFor();
  await page.goBack();
  await page.locator('app-hall-setting').waitFor({ state: 'detached' });
  await tap(page, 'Hall Screen Setting');
  await page.getByRole('checkbox', { name: 'Bar' }).click();
  await tap(hall(page), 'Food');
  await tap(hall(page), '12');
  placeOrder(world, 'b', new Date(), { state: 3, tableno: 12 });
  await lists(page, 'Burger', 'Beer', 'Burger', 'Beer');

  await tap(hall(page), 'Rice');
  await tapTopmost(page, 'Off');
  await button(hall(page), 'Rice').waitFor({ state: 'detached' });
  await expect.poll(() => world.documents.get<MenuItem>('list/cafe1/menu/rice')?.mustHallScreen).toBe(false);

  await tap(page, 'Save');
  await lists(page, 'Burger *');
  expect(await onDevice(page, 'hallSetting')).toMatchObject({ priorityCat: ['Food'], delistCat: ['Bar'] });
});

it('a hall without a network says so, keeps its taps, and is right again by itself', async () => {
  const world = await openWorld({ expectedErrors: /ERR_INTERNET_DISCONNECTED|Could not reach|cleardot/ });
  prepareCafe(world);
  placeOrder(world, 'a', new Date(), { state: 3 });
  const page = await openHall(world, 2);
  const warning = hall(page).getByText('No connection to new orders');

  await page.context().setOffline(true);
  await warning.waitFor();
  await serve(page, 'Burger');
  await serve(page, 'Beer');
  placeOrder(world, 'b', new Date(), { state: 3, item: [line({ menuname: 'Soup' })] });

  await page.context().setOffline(false);
  await warning.waitFor({ state: 'detached' });
  await lists(page, 'Soup');
  await expect.poll(() => storedOrder(world, 'a').detail.state).toBe(0);
});
