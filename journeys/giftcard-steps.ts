import type { Page } from 'playwright-core';
import { tap } from './steps';

/** From the home page, which is the only way there. */
export async function openGiftcardList(page: Page) {
  await tap(page, /Loyalty Program/);
  await tap(page, /Gift Card/);
  return page.locator('app-giftcard');
}
