/*
 * Measures the hall screen with 300 dockets: how often it is checked while idle, how many rows one
 * changed order redraws, whether a row under a held pointer moves, and how soon a served row is
 * struck out. The steps share one page and one list, and they count on the dockets standing in
 * order of time. The rows at the top are therefore used before any is served, and serving starts
 * from the bottom.
 */
import type { Page } from 'playwright-core';
import { line } from '#testing/records';
import { openBoard } from '../../journeys/board-steps';
import { placeOrder, prepareCafe } from '../../journeys/kitchen-steps';
import { World } from '../../journeys/world';
import { type Bench, repeat, report } from './figure';
import { checksWhileIdle } from './probes';

const DOCKETS = 300;
const item = [line({ menuname: 'Dumplings', quantity: 3 })];

/** Notes every row in which anything but the ticking age changes. */
const WATCH_ROWS = `(() => {
  window.redrawn = new Set();
  new MutationObserver(changes => {
    for (const { target } of changes) {
      const element = target.closest ? target : target.parentElement;
      if (!element?.closest('.time') && element?.closest('app-hall-row')) redrawn.add(element.closest('app-hall-row'));
    }
  }).observe(document.querySelector('app-hallscreen .list'), { subtree: true, childList: true, characterData: true, attributes: true });
})()`;

/** How many frames pass until a served row is struck out. */
const serveLast = (page: Page) =>
  page.evaluate<number>(`(async () => {
    const row = [...document.querySelectorAll('app-hall-row')].at(-1);
    const frame = () => new Promise(requestAnimationFrame);
    await frame();
    row.querySelector('.served').click();
    let frames = 0;
    do await frame().then(() => frames++); while (row.isConnected && !row.matches('.gone'));
    return frames;
  })()`);

const bench: Bench = async browser => {
  const world = await World.start(browser);
  const began = Date.now() - 3_600_000;
  // The time decides a docket's place in the list, and all dockets share the same single line.
  const place = (id: string, time: number) => placeOrder(world, id, new Date(time), { state: 3, item });
  prepareCafe(world);
  // One second apart from an hour ago, so docket n stands in row n and all lie in the past.
  for (let at = 0; at < DOCKETS; at++) place(`bench-${at}`, began + at * 1000);

  const page = await openBoard(world, { as: 'staff', screen: { width: 1920, height: 1080 }, stored: { hallMode: true } });
  await page.getByRole('button', { name: 'Hall screen' }).click();
  const rows = page.locator('app-hall-row');
  await rows.nth(DOCKETS - 1).waitFor({ state: 'attached' });
  report('Hall with 300 dockets, checked in 10 idle seconds', (await checksWhileIdle(page)).inTenSeconds, 'times', 1);

  await page.evaluate(WATCH_ROWS);
  // This is the third row. The observer has to be in place already, as it reports just what
  // changes after it was set up.
  world.documents.update('order/bench-2', { 'itemsplit.item_0': 1 });
  await rows.nth(2).locator('small').waitFor();
  // Leaves time for late redraws, which should count as well.
  await page.waitForTimeout(500);
  report('Rows redrawn by one changed order', await page.evaluate<number>('redrawn.size'), 'rows', 1);

  // A handle keeps to this very element. The locator would find another row as soon as a docket is
  // added above it.
  const touched = (await rows.nth(3).elementHandle())!;
  const top = async () => (await touched.boundingBox())!.y;
  const before = await top();
  await rows.nth(3).locator('.served').hover();
  // The button stays down until the position has been read again, since the figure is about a row
  // being touched while the list grows.
  await page.mouse.down();
  // A second before the earliest docket, so it belongs at the top, where it would push the others
  // down. The next wait, for index 300, ends when there are 301 rows.
  place('older', began - 1000);
  await rows.nth(DOCKETS).waitFor({ state: 'attached' });
  report('A touched row moves when an older docket comes', Math.abs((await top()) - before), 'px', 0);
  await page.mouse.up();

  // serveLast takes whichever row is last at that moment. Without the pause, that could still be
  // the one just served.
  const frames = await repeat(4, () => page.waitForTimeout(1500).then(() => serveLast(page)));
  report('A tap on "Served" shows after, at worst', Math.max(...frames), 'frames', 1);
  await world.close();
};
export default bench;
