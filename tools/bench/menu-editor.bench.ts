import type { Page } from 'playwright-core';
import { type MenuItem, type Shop, slugOf } from '#records';
import { World } from '../../journeys/world';
import { type Bench, percentile, repeat, report } from './figure';

const ITEMS = 600;
const CATEGORIES = 40;

/** Every item is the cheeseburger, which has three option sets. */
function prepare({ documents }: World) {
  const burger = documents.get<MenuItem>('list/wattle/menu/classiccheeseburger');
  const names = Array.from({ length: CATEGORIES }, (_, at) => `Category ${at + 1}`);
  documents.batch(batch => {
    batch.update('list/wattle', { newOrderedCate: names.map(name => ({ name, slug: slugOf(name) })) } satisfies Shop);
    for (const { id } of documents.list({ collection: 'list/wattle/menu' })) batch.delete(`list/wattle/menu/${id}`);
    for (let at = 0; at < ITEMS; at++) {
      const category = names[at % CATEGORIES];
      batch.set(`list/wattle/menu/item${at}`, { ...burger, name: `Dish ${at}`, category, category_slug: slugOf(category) });
    }
  });
}

/** The ms from doing something in the page to the first frame in which `done` holds. */
function timeOf(page: Page, action: string, done: string) {
  return page.evaluate<number>(`new Promise(resolve => {
    const start = performance.now();
    const look = () => (${done}) ? setTimeout(() => resolve(performance.now() - start)) : requestAnimationFrame(look);
    ${action};
    requestAnimationFrame(look);
  })`);
}

/** The editor counts as open with the first frame in which it is filled in and sliding up. */
const bench: Bench = async browser => {
  const world = await World.start(browser);
  prepare(world);
  const page = await world.open('/q/takeaway', { as: 'owner', screen: 'tablet', animated: true });
  await page.getByRole('button', { name: 'Edit Dish 0' }).waitFor();
  // The menu fetches its next screens by itself; nobody finds an item to edit faster than that.
  await page.waitForTimeout(5000);

  const name = `document.querySelector('app-addmenu .name')`;
  const rounds = await repeat(7, async () => {
    const opening = await timeOf(
      page,
      `document.querySelector('[aria-label="Edit Dish 0"]').click()`,
      `${name}?.offsetHeight && ${name}.value`,
    );
    await page.locator('app-option-set').first().waitFor();
    const typing = await timeOf(page, `${name}.value += 'x'; ${name}.dispatchEvent(new Event('input'))`, 'true');
    await page.locator('app-addmenu').getByRole('button', { name: 'Close' }).click();
    await page.locator('app-addmenu').waitFor({ state: 'detached' });
    return { opening, typing };
  });
  const median = (figure: 'opening' | 'typing') =>
    percentile(
      rounds.map(round => round[figure]),
      50,
    );
  report(`Item editor opens among ${ITEMS} items, first time`, rounds[0].opening, 'ms', 300);
  report(`Item editor opens among ${ITEMS} items, median`, median('opening'), 'ms', 300);
  report('A letter typed in it is on the screen, median', median('typing'), 'ms', 50);
  await world.close();
};
export default bench;
