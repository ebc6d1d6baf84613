/*
 * Measures how long order entry takes to open on a menu of 300 items, and how soon a tapped item
 * shows as a line in the cart. The entry is opened five times and stays open after the last,
 * because the taps go into that same cart. Twelve taps run at full speed, then twelve more with
 * the processor slowed down.
 */
import type { Page } from 'playwright-core';
import { type MenuItem, slugOf } from '#records';
import { openBoard } from '../../journeys/board-steps';
import { entry } from '../../journeys/entry-steps';
import { tap } from '../../journeys/steps';
import { World } from '../../journeys/world';
import { type Bench, medianOf, percentile, repeat, report } from './figure';
import { tapUntil } from './probes';

const ITEMS = 300;
const CATEGORIES = 15;
const SHOP = 'list/till-prepay';

/** The shop's dishes over and over, each added by one touch. */
function prepare({ documents }: World) {
  // The dishes are read before the batch deletes them, since they serve as patterns for the new
  // items.
  const dishes = documents.list<MenuItem>({ collection: `${SHOP}/menu` });
  const names = Array.from({ length: CATEGORIES }, (_, at) => `Category ${at + 1}`);
  documents.batch(batch => {
    batch.update(SHOP, { newOrderedCate: names.map(name => ({ name, slug: slugOf(name) })), addorder_option: { onetouch: true } });
    for (const { id } of dishes) batch.delete(`${SHOP}/menu/${id}`);
    for (let at = 0; at < ITEMS; at++) {
      // Starts again at the first dish when they run out: with 40 dishes, item 45 copies dish 5.
      // The shop needs at least one, as a remainder by zero finds none and the destructuring
      // throws.
      const { data: dish } = dishes[at % dishes.length];
      const own = { name: `${dish.name} ${at}`, category: names[at % CATEGORIES], menustatus: true, options: null };
      batch.set(`${SHOP}/menu/item${at}`, { ...dish, ...own });
    }
  });
}

async function opening(page: Page) {
  const tile = `[...document.querySelectorAll('button')].find(button => button.textContent.includes('Takeaway New Order'))`;
  const { ms } = await tapUntil(page, tile, `document.querySelector('app-menu-card')?.offsetHeight`);
  await page.waitForTimeout(500);
  return ms;
}

/**
 * The number of lines already in the cart must equal `first`, because button and line share one
 * index. With 12, the first round taps the thirteenth button and waits for the thirteenth line, so
 * every tap has to add a line of its own.
 */
const taps = (page: Page, first: number) =>
  repeat(12, async round => {
    await page.waitForTimeout(200);
    const at = first + round;
    return tapUntil(page, `document.querySelectorAll('app-menu-card button')[${at}]`, `document.querySelectorAll('app-cart-line')[${at}]`);
  });

const bench: Bench = async browser => {
  const world = await World.start(browser);
  prepare(world);
  const page = await openBoard(world, { as: 'prepay' });
  await page.waitForTimeout(4000);

  const openings = await repeat(5, async round => {
    // In round 0 no entry is open yet, so there is nothing to close.
    if (round) await tap(entry(page), 'Close');
    await page.waitForTimeout(500);
    return opening(page);
  });
  report(`Order entry with ${ITEMS} items opens`, percentile(openings, 50), 'ms', 300);
  const plain = await taps(page, 0);
  report('A tap shows its line after, median', medianOf(plain, 'frames'), 'frames', 1);
  report("A tap's line is drawn after, median", medianOf(plain, 'ms'), 'ms');
  // The slowdown stays in force on this page, so the taps at full speed have to come before it.
  await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  report('A tap shows its line, processor four times slower', medianOf(await taps(page, 12), 'ms'), 'ms', 100);
  await world.close();
};
export default bench;
