/*
 * Drives browser pages to check how dialogs go away and what their text may do. The first two
 * journeys end in the same check that nothing covers the page any more, once after a finished
 * price update and once after leaving through the history. The third stores a script description
 * in a shop's settings and then orders as a guest, so that the alert has to show it as plain text.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openManager } from './category-steps';
import { openWorld } from './open-world';
import { cartWith, sees, tap } from './steps';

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
    // pushState by itself fires no popstate event, so the next line sends one for the app to
    // notice the new address.
    history.pushState(null, '', '/home');
    dispatchEvent(new PopStateEvent('popstate'));
  });
  await uncovered(page);
});

it("a shop's settings run nothing in its guests' app, whatever stands in the place of a text", async () => {
  const world = await openWorld();
  // How the control kit describes a script. It would fail the journey.
  const minimumOrderAlertTitle = { i: 0, S: 'script', j: [{ i: 0, p: 'console.error("It runs.")' }] };
  world.documents.update('list/wattle', { cart_option: { minimumOrderCount: 5, minimumOrderAlertTitle } });
  world.documents.update('list/wattle/menu/beetrootburger', { minimumOrder: true });
  const guest = await world.open('/q/table1');
  await tap(await cartWith(guest, 'Beetroot Burger'), 'Place order');
  // One burger is below the minimum of 5, which raises the alert. Its title, being an object,
  // appears only in its string form.
  await sees(guest.locator('ion-alert'), '[object Object]', 'Please order more menus.');
});
