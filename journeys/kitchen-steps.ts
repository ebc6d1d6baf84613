// A café whose food and drinks are made at two stations.
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order, Shop } from '#records';
import { line, order } from '#testing/records';
import { layout, table } from '../cloud/seed/shop-parts';
import { sees, tap, tapTopmost } from './steps';
import type { Visit, World } from './world';

const burger = line({ menuname: 'Burger', category: 'Food', menuprice: 20 });
const beer = line({ menuname: 'Beer', category: 'Bar', menuprice: 11, quantity: 2 });

/** Burger and two beers for table 5, being prepared. */
export function placeOrder({ documents }: World, id: string, orderdate = new Date(), fields: Parameters<typeof order>[0] = {}) {
  const placed = order({ state: 2, tableno: 5, customerorder: false, item: [burger, beer], ...fields });
  documents.set(`order/${id}`, { ...placed, orderinfo: { ...placed.orderinfo, orderdate } });
}

/** Makes "Test Cafe" the staff's shop. Unless told otherwise, its day began twelve hours ago in Brisbane. */
export function prepareCafe({ documents }: World, fields: Shop = {}) {
  documents.update('user/staff', { shopkey: 'cafe1', shopname: 'Test Cafe' });
  documents.update('list/cafe1', {
    POSTYPE: 'table',
    KDS: true,
    resettime: (new Date().getUTCHours() + 22) % 24,
    newOrderedCate: ['Food', 'Bar'].map(name => ({ name, slug: name.toLowerCase() })),
    ...layout([table(5, 0, 0), table(12, 5, 0)]),
    ...fields,
  } satisfies Shop);
}

export const openKitchen = (world: World, visit: Visit = {}) => world.open('/kds', { as: 'staff', screen: 'tablet', ...visit });
export const titled = (page: Page, title: string) => expect.poll(() => page.locator('app-kds h1').innerText()).toBe(title);
export const bump = (page: Page) => page.locator('app-kds-docket .head').first().click();

async function openStation(world: World, name: string, without: string) {
  const page = await openKitchen(world);
  await titled(page, '1 Order');
  await tap(page, 'Kitchen View Setting');
  await page.getByRole('checkbox', { name: without }).click();
  await tap(page, 'Apply');
  await page.locator('app-station-panel').waitFor({ state: 'detached' });
  await tap(page, '1 Order');
  await page.getByRole('radio', { name: '+ New kitchen' }).click();
  await tapTopmost(page, 'Done');
  await page.getByPlaceholder('Kitchen Name').fill(name);
  await tapTopmost(page, 'Save');
  await titled(page, `1 Order - ${name}`);
  return page;
}

/** Sets up the stations "Grill" and "Drinks", which then cook the order `o2` until it is ready. */
export async function cookAtTwoStations(world: World) {
  const stored = () => world.documents.get<Order>('order/o2');
  prepareCafe(world);
  placeOrder(world, 'o2');
  const grill = await openStation(world, 'Grill', 'Bar');
  const drinks = await openStation(world, 'Drinks', 'Food');
  expect(world.documents.get<Shop>('list/cafe1')?.kitchenList?.map(({ name }) => name)).toEqual(['Grill', 'Drinks']);

  const dish = grill.locator('.sv-line');
  expect(await dish.locator('strong').allInnerTexts()).toEqual(['Burger']);
  for (const [look, state] of [
    ['preparing', 2],
    ['ready', 3],
  ] as const) {
    await dish.click();
    await grill.locator(`.sv-line.${look}`).waitFor();
    await expect.poll(() => stored()?.itemstate).toEqual({ item_0: state });
  }
  await expect.poll(() => world.documents.get('list/cafe1/kitchenHistory/o2')).toMatchObject({ itemstate: { item_0: 3 } });

  await bump(grill);
  await titled(grill, 'Grill');
  await sees(grill.locator('app-kds'), 'Waiting new order');
  await expect.poll(stored).toMatchObject({ nextstate: true, detail: { state: 2 } });

  await sees(drinks.locator('app-kds-docket'), 'Table 5', 'Beer');
  await bump(drinks);
  await expect.poll(stored).toMatchObject({ itemstate: { item_1: 3 }, detail: { state: 3 } });
  return { grill, drinks };
}
