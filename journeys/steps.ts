// What people do in more than one journey.
import type { Locator, Page, Request } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#records';
import type { World } from './world';

export const button = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name, exact: true });

export const tap = (within: Page | Locator, name: string | RegExp) => button(within, name).click();

/** Of several buttons with that name, the one in the dialog that lies on top. */
export const tapTopmost = (page: Page, name: string | RegExp) => button(page, name).last().click();

/** Waits until all these words stand in a part of the screen. */
export async function sees(part: Locator, ...texts: string[]) {
  for (const text of texts) await expect.poll(async () => (await part.innerText()).replace(/\s+/g, ' ')).toContain(text);
}

/** What the device's storage holds under a key. */
export const onDevice = async (page: Page, key: string): Promise<unknown> =>
  JSON.parse((await page.evaluate(name => localStorage.getItem(`CapacitorStorage.${name}`), key)) ?? 'null');

export const ordersAt = ({ documents }: World, shopkey: string) =>
  documents.list<Order>({ collection: 'order', where: [['detail.shopkey', '==', shopkey]] });

/** On the shop page: adds these items as they are, and opens the cart. */
export async function cartWith(page: Page, ...names: string[]) {
  for (const name of names) {
    await page.locator('button.sv-item', { hasText: name }).first().click();
    await page.getByRole('button', { name: 'Add to Cart' }).click();
    await page.locator('app-detail').waitFor({ state: 'detached' });
  }
  await page.getByRole('button', { name: `Cart, ${names.length}` }).click();
  return page.locator('app-cart');
}

/** In the cart. */
export async function payByCard(page: Page, amount: string) {
  await page.getByText('Choose a test card').click();
  await tap(page, /Is approved/);
  await tap(page, `Pay ${amount}`);
}

/** Waits until the page has asked for no further script for a while. */
export async function scriptsFetched(page: Page) {
  const isScript = (request: Request) => request.resourceType() === 'script';
  while (await page.waitForRequest(isScript, { timeout: 4000 }).catch(() => undefined));
}

/** With the seed data's code, on the home page of a shop's staff. */
export async function openStaffLock(page: Page) {
  await button(page, 'Hold to unlock').hover();
  await page.mouse.down();
  await page.getByPlaceholder('Unlock Code').fill('0000');
  await page.mouse.up();
  await button(page, 'Confirm').click();
}
