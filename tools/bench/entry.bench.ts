import type { Page } from 'playwright-core';
import { type MenuItem, slugOf } from '#records';
import { openBoard } from '../../journeys/board-steps';
import { entry } from '../../journeys/entry-steps';
import { tap } from '../../journeys/steps';
import { World } from '../../journeys/world';
import { type Bench, percentile, repeat, report } from './figure';

const ITEMS = 300;
const CATEGORIES = 15;
const SHOP = 'list/till-prepay';

/** The shop's dishes over and over, each added by one touch. */
function prepare({ documents }: World) {
  const dishes = documents.list<MenuItem>({ collection: `${SHOP}/menu` });
  const names = Array.from({ length: CATEGORIES }, (_, at) => `Category ${at + 1}`);
  documents.batch(batch => {
    batch.update(SHOP, { newOrderedCate: names.map(name => ({ name, slug: slugOf(name) })), addorder_option: { onetouch: true } });
    for (const { id } of dishes) batch.delete(`${SHOP}/menu/${id}`);
    for (let at = 0; at < ITEMS; at++) {
      const { data: dish } = dishes[at % dishes.length];
      const own = { name: `${dish.name} ${at}`, category: names[at % CATEGORIES], menustatus: true, options: null };
      batch.set(`${SHOP}/menu/item${at}`, { ...dish, ...own });
    }
  });
}

/**
 * Taps `target` just after a frame was drawn, as a finger does: in which of the following frames `shown` is there, and the ms until
 * that one is drawn. Both are expressions of the page.
 */
function timeOfTap(page: Page, target: string, shown: string) {
  return page.evaluate<{ frames: number; ms: number }>(`(async () => {
    const frame = () => new Promise(requestAnimationFrame);
    const drawn = () => new Promise(resolve => setTimeout(resolve));
    await frame().then(drawn);
    const start = performance.now();
    ${target}.click();
    let frames = 0;
    do await frame().then(() => frames++); while (!${shown});
    await drawn();
    return { frames, ms: performance.now() - start };
  })()`);
}

async function opening(page: Page) {
  const tile = `[...document.querySelectorAll('button')].find(button => button.textContent.includes('Takeaway New Order'))`;
  const { ms } = await timeOfTap(page, tile, `document.querySelector('app-menu-card')?.offsetHeight`);
  await page.waitForTimeout(500);
  return ms;
}

async function taps(page: Page, first: number) {
  const times = await repeat(12, async round => {
    await page.waitForTimeout(200);
    const at = first + round;
    return timeOfTap(page, `document.querySelectorAll('app-menu-card button')[${at}]`, `document.querySelectorAll('app-cart-line')[${at}]`);
  });
  return {
    frames: Math.max(...times.map(({ frames }) => frames)),
    ms: percentile(
      times.map(({ ms }) => ms),
      50,
    ),
  };
}

const bench: Bench = async browser => {
  const world = await World.start(browser);
  prepare(world);
  const page = await openBoard(world, { as: 'prepay' });
  await page.waitForTimeout(4000);

  const openings = await repeat(5, async round => {
    if (round) await tap(entry(page), 'Close');
    await page.waitForTimeout(500);
    return opening(page);
  });
  report(`Order entry with ${ITEMS} items opens`, percentile(openings, 50), 'ms', 300);
  const { frames, ms } = await taps(page, 0);
  report('A tap shows its line after, at worst', frames, 'frames', 1);
  report("A tap's line is drawn after, median", ms, 'ms');
  await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  report('A tap shows its line, processor four times slower', (await taps(page, 12)).ms, 'ms', 100);
  await world.close();
};
export default bench;
