/*
 * Measures the kitchen display with 300 dockets: its checks while idle, the cards that one changed
 * order redraws, the delay until a tapped dish changes its look, and whether a card under a held
 * pointer moves. All steps use the same page and address cards by position, so the dockets must
 * stand in order of time. The docket that shifts those positions comes last for that reason.
 */
import type { Page } from 'playwright-core';
import { line, order } from '#testing/records';
import { World } from '../../journeys/world';
import { type Bench, medianOf, repeat, report } from './figure';
import { checksWhileIdle, tapUntil } from './probes';

const DOCKETS = 300;
/**
 * One dish in each of four categories gives every docket four lines.
 */
const item = ['Grill', 'Stews', 'Fryer', 'Drinks'].map(category => line({ menuname: `Dish of ${category}`, category }));

/** Notes every card in which anything but the ticking age changes. */
const WATCH_CARDS = `(() => {
  window.redrawn = new Set();
  new MutationObserver(changes => {
    for (const { target, addedNodes } of changes)
      for (const node of [target, ...addedNodes]) {
        const card = (node.closest ? node : node.parentElement)?.closest('app-kds-docket');
        if (card && !target.closest?.('.facts') && !target.matches?.('.sv-docket')) redrawn.add(card);
      }
  }).observe(document.querySelector('.strip'), { subtree: true, childList: true, characterData: true, attributes: true });
})()`;

/** Taps a card's first line until that has its new look. */
function tapLine(page: Page, card: number) {
  // An expression in text, which the page evaluates both to find the line to tap and to test its
  // look. It looks the card up anew, so it still works if the element has been replaced.
  const dish = `document.querySelectorAll('app-kds-docket')[${card}].querySelector('.sv-line')`;
  return tapUntil(page, dish, `${dish}.matches('.preparing')`);
}

const bench: Bench = async browser => {
  const world = await World.start(browser);
  const { documents } = world;
  const began = Date.now() - 3_600_000;
  const place = (id: string, time: number) => {
    // The date is set over the one that the record comes with, while the rest of its order
    // information stays.
    const placed = order({ shopkey: 'hanok', state: 2, item });
    documents.set(`order/${id}`, { ...placed, orderinfo: { ...placed.orderinfo, orderdate: new Date(time) } });
  };
  // The day began twelve hours ago in Brisbane.
  documents.update('list/hanok', { resettime: (new Date().getUTCHours() + 22) % 24 });
  // Docket n is placed n seconds after the first, so it becomes card n, and even the last is about
  // 55 minutes old.
  for (let at = 0; at < DOCKETS; at++) place(`bench-${at}`, began + at * 1000);

  const page = await world.open('/kds', { as: 'cook', screen: { width: 1920, height: 1080 } });
  const cards = page.locator('app-kds-docket');
  await cards.nth(DOCKETS - 1).waitFor({ state: 'attached' });
  report('Kitchen with 300 dockets, checked in 10 idle seconds', (await checksWhileIdle(page)).inTenSeconds, 'times', 1);

  await page.evaluate(WATCH_CARDS);
  // Changes one dish of the third card. The wait for "ready" on that card shows that the change
  // has arrived, and the half second after it catches redraws that lag behind.
  documents.update('order/bench-2', { 'itemstate.item_1': 3 });
  await cards.nth(2).locator('.ready').waitFor();
  await page.waitForTimeout(500);
  report('Cards redrawn by one changed order', await page.evaluate<number>('redrawn.size'), 'cards', 1);

  // The round serves as the card's index, so six different cards are tapped and none has its first
  // line tapped twice.
  const taps = await repeat(6, card => page.waitForTimeout(500).then(() => tapLine(page, card)));
  report('A tap on a dish shows after, median', medianOf(taps, 'frames'), 'frames', 1);
  report('A tap on a dish is drawn after, median', medianOf(taps, 'ms'), 'ms');

  // Tied to the element itself, because index 3 will mean a different card once one is added in
  // front.
  const touched = (await cards.nth(3).elementHandle())!;
  const left = async () => (await touched.boundingBox())!.x;
  // The count is taken before the new docket: with 300 cards, waiting for index 300 means waiting
  // for the 301st.
  const [before, count] = [await left(), await cards.count()];
  await cards.nth(3).locator('.sv-line').nth(2).hover();
  // Held down until the card's position has been read a second time, as letting go earlier would
  // end the touch that is being measured.
  await page.mouse.down();
  // Older than all the others by at least a second, so its place is at the front, where it would
  // push every card along.
  place('older', began - 1000);
  await cards.nth(count).waitFor({ state: 'attached' });
  report('A touched card moves when an older docket comes', Math.abs((await left()) - before), 'px', 0);
  await page.mouse.up();
  await world.close();
};
export default bench;
