import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openManager } from './category-steps';
import { openWorld } from './open-world';
import { tap } from './steps';

const SHOP = '/home/list/shop/wattle/Wattle';

/** No dialog is left, and a screen reader finds the page again. */
async function uncovered(page: Page) {
  await expect.poll(() => page.locator('ion-modal, ion-loading, ion-alert').count()).toBe(0);
  await expect.poll(() => page.locator('ion-router-outlet').first().getAttribute('aria-hidden')).toBeNull();
}

it('a price tool closes its loading notice and the category manager, and gives the page back', async () => {
  const page = await (await openWorld()).open(SHOP, { as: 'admin' });
  await tap(await openManager(page), 'Dinein Prices');
  await page.getByPlaceholder('ammount').fill('1');
  await tap(page, '+ as $');
  await tap(page, "No, they don't.");
  await page.getByText('prices updated.').waitFor();
  await uncovered(page);
});

it('a page that is left takes along its modal and the one above that', async () => {
  const page = await (await openWorld()).open(SHOP, { as: 'owner' });
  await page.locator('button.sv-item').first().click();
  await tap(page.locator('app-detail'), 'Edit menu');
  await page.locator('app-addmenu').waitFor();

  // As the browser's back button does.
  await page.evaluate(() => {
    history.pushState(null, '', '/home');
    dispatchEvent(new PopStateEvent('popstate'));
  });
  await uncovered(page);
});
