/*
 * Measures how fast the admin's shop and user lists answer with thousands of records. The records
 * are stored before the page opens, then each step is timed from its action until the expected row
 * is attached.
 */
import type { Locator, Page } from 'playwright-core';
import { travel } from '../../journeys/addresses/travel';
import { button } from '../../journeys/steps';
import { World } from '../../journeys/world';
import { type Bench, report } from './figure';

const EACH = 5000;
/**
 * Counts shops, each with its user, so a batch holds 1000 writes. `EACH` must be a multiple of it,
 * because the inner loop fills every batch completely.
 */
const IN_A_COMMIT = 500;

/**
 * `delay` is the search field's typing pause, taken off so that only the work after it counts.
 */
async function timed(name: string, action: () => Promise<unknown>, shown: Locator, delay = 0) {
  const began = performance.now();
  await action();
  await shown.waitFor({ state: 'attached' });
  report(name, performance.now() - began - delay, 'ms', 1000);
}

/**
 * Returns a function, so that the click happens inside the timed span.
 */
const tab = (page: Page, name: string) => () => page.locator('ion-segment-button', { hasText: name }).last().click();

const bench: Bench = async browser => {
  const world = await World.start(browser);
  for (let first = 0; first < EACH; first += IN_A_COMMIT)
    world.documents.batch(batch => {
      for (let at = first; at < first + IN_A_COMMIT; at++) {
        const name = `bench${at}`;
        batch.set(`list/${name}`, { name, status: 0, searchKeyword: [name], lastupdate: new Date(Date.now() + at) });
        // Number 4321 gets the contact "+61494321", which is searched for below. Every hundredth
        // user has no shop, which makes 50 for the "Biz Unreg" tab.
        batch.set(`user/${name}`, { name, contact: `+6149${at}`, accounttype: 'Business', shopkey: at % 100 ? name : null });
      }
    });
  const page = await world.open('/myaccount', { as: 'admin', screen: 'tablet' });
  await page.getByText('Your account is activated.').waitFor();

  await travel(page, '/business');
  const shops = page.locator('app-shop-row');
  const searching = (text: string) => () => page.locator('ion-searchbar input').last().fill(text);
  await page.locator('ion-searchbar input').waitFor();
  await timed('One of 5,000 shops is found, after the typing pause', searching('bench4321'), shops.getByText('bench4321'), 1000);
  await timed('The first 30 recent shops of 5,000', tab(page, 'Recent'), shops.nth(29));
  await timed('The next 30', () => button(page, 'Load More').click(), shops.nth(59));

  await travel(page, '/user');
  const users = page.locator('app-user-card');
  await page.getByPlaceholder('contact').waitFor();
  await timed('One of 5,000 users is found, after the typing pause', searching('+61494321'), users.first(), 1000);
  await timed('The first business users without a shop, of 5,000', tab(page, 'Biz Unreg'), users.nth(1));
  await world.close();
};
export default bench;
