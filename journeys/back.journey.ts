import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openWorld, type World } from './open-world';
import { cartWith, ordersAt, tap } from './steps';

const SHOP = '/q/table1';

/** As from a link in another app: the shop is all that the tab has. */
async function scan(world: World): Promise<Page> {
  const page = await world.open(SHOP);
  await page.locator('button.sv-item').first().waitFor();
  return page;
}

/** The phone's Back closes just this. */
async function backCloses(page: Page, name: string) {
  await page.goBack();
  await page.locator(name).waitFor({ state: 'detached' });
  expect(new URL(page.url()).pathname).toBe(SHOP);
}

it('a guest orders at a table, with Back at every step, and is still in the shop', async () => {
  const world = await openWorld();
  const page = await scan(world);
  await page.locator('button.sv-item').first().click();
  await page.locator('app-detail').waitFor();
  await backCloses(page, 'app-detail');

  const cart = await cartWith(page, 'Beetroot Burger');
  await cart.waitFor();
  await backCloses(page, 'app-cart');
  // What a reload has closed is no step either.
  await tap(page, 'Cart, 1');
  await cart.waitFor();
  await page.reload();
  await tap(page, 'Cart, 1');

  await tap(cart, 'Place order');
  await page.getByText('Order has done').waitFor();
  expect(ordersAt(world, 'wattle')).toHaveLength(1);
  await backCloses(page, 'app-cart');
  await page.goBack();
  await page.waitForURL('about:blank');
});
