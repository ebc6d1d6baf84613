import type { Page } from 'playwright-core';
import type { GiftCard } from '#records';
import { tap } from './steps';

/** From the home page, which is the only way there. */
export async function openGiftcardList(page: Page) {
  await tap(page, /Loyalty Program/);
  await tap(page, /Gift Card/);
  return page.locator('app-giftcard');
}

/** Where a card may also be scanned. */
export async function typeCard(page: Page, { barcodeNumber, cvv }: Pick<GiftCard, 'barcodeNumber' | 'cvv'>) {
  await tap(page, 'Barcode Type In');
  await page.getByPlaceholder('e.g. 1234').last().fill(barcodeNumber);
  await page.getByPlaceholder('***').last().fill(cvv);
}
