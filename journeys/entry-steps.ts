// What staff do in order entry.
import type { Page } from 'playwright-core';
import { tap } from './steps';

export const entry = (page: Page) => page.locator('app-addorder');
export const cartPanel = (page: Page) => page.locator('app-cart-panel');
export const menuCard = (page: Page, name: string) => page.locator('app-menu-card', { hasText: name }).getByRole('button');

/** For a shop with one-touch adding, and items without options. */
export async function touch(page: Page, ...names: string[]) {
  for (const name of names) await menuCard(page, name).click();
}

/** Taps the button that ends order entry, and waits for the board. */
export async function finishEntry(page: Page, how = 'Place Order') {
  await tap(entry(page), how);
  await entry(page).waitFor({ state: 'detached' });
}
