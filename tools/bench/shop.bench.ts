/*
 * Measures a large menu on a phone: how soon its dishes can be read on a slow network, how many
 * pictures are fetched before any scrolling, and how evenly it scrolls. It first builds a shop of
 * 300 items from the seeded restaurant. One cold start is thrown away, then five are measured, and
 * the first of these also scrolls through the menu.
 */
import type { Page } from 'playwright-core';
import { type MenuItem, type Shop, slugOf } from '#records';
import { World } from '../../journeys/world';
import { type Bench, MIDDLING, percentile, repeat, report } from './figure';

const ITEMS = 300;
const CATEGORIES = 15;

/** The restaurant's dishes over and over, with their options, each with a picture address of its own. */
function prepare({ documents }: World) {
  const dishes = documents.list<MenuItem>({ collection: 'list/wattle/menu' }).map(({ data }) => data);
  const names = Array.from({ length: CATEGORIES }, (_, at) => `Category ${at + 1}`);
  documents.batch(batch => {
    // The restaurant's own settings are kept, but its categories give way to fifteen new ones,
    // each of which gets 20 items.
    batch.set('list/big', { ...documents.get<Shop>('list/wattle'), newOrderedCate: names.map(name => ({ name, slug: slugOf(name) })) });
    batch.set('qrlink/big', { shopkey: 'big', do: '3' });
    for (let at = 0; at < ITEMS; at++) {
      const dish = dishes[at % dishes.length];
      // Item 17 is in 'Category 3', as 17 % 15 = 2. The item number in the address makes each
      // picture a separate request, and coldStart counts by it.
      const own = { name: `${dish.name} ${at}`, category: names[at % CATEGORIES], imgthumb: { url: `${dish.imgthumb?.url}&item=${at}` } };
      // Later keys win: the item's own values replace the dish's, and every item is on the menu
      // whatever its dish said.
      batch.set(`list/big/menu/item${at}`, { ...dish, ...own, menustatus: true, serviceType: {} });
    }
  });
}

/** Scans the table's code on a phone that has never seen the app. The time is that of the first frame with dishes in it. */
async function coldStart(world: World) {
  const page = await (await world.profile()).newPage();
  const network = await page.context().newCDPSession(page);
  await network.send('Network.enable');
  // Set before the page is opened, so that the very first request is slowed too.
  await network.send('Network.emulateNetworkConditions', MIDDLING);
  let pictures = 0;
  // Adds one for each request with an item number in its address, and listens before the first can
  // be sent.
  page.on('request', request => (pictures += Number(request.url().includes('&item='))));

  // Returns as soon as the answer begins to arrive, so the look-out for dishes starts early. Its
  // time still counts from the start of the navigation, as performance.now() does. The timeout
  // after the frame lets that frame be drawn first.
  await page.goto('/q/big', { waitUntil: 'commit' });
  const readable = await page.evaluate<number>(`new Promise(resolve => {
    const look = () => document.querySelector('.sv-item')?.offsetHeight ? setTimeout(() => resolve(performance.now())) : requestAnimationFrame(look);
    requestAnimationFrame(look);
  })`);
  // Gives pictures requested just after the first dishes time to be counted. The number returned
  // is fixed here, so later scrolling does not add to it.
  await page.waitForTimeout(2000);
  return { page, readable, pictures };
}

/** The ms between frames while the whole menu goes by at 60 px a frame. */
function scrollThrough(page: Page) {
  // Each step scrolls first and then waits for a frame, so the gap includes the work of showing
  // the next 60 px. It stops within 1 px of the end, because scroll positions can be fractions and
  // may never reach the exact sum.
  return page.evaluate<number[]>(`(async () => {
    const scroller = await document.querySelector('app-shop ion-content').getScrollElement();
    const frames = [];
    let last = await new Promise(requestAnimationFrame);
    while (scroller.scrollTop + scroller.clientHeight < scroller.scrollHeight - 1) {
      scroller.scrollTop += 60;
      const now = await new Promise(requestAnimationFrame);
      frames.push(now - last);
      last = now;
    }
    return frames;
  })()`);
}

const bench: Bench = async browser => {
  const world = await World.start(browser);
  prepare(world);
  // The first start is not measured. Waiting for the compressor afterwards keeps its work out of
  // the measured starts.
  await (await coldStart(world)).page.close();
  await world.cloud.web?.compressor.settled();

  const starts = await repeat(5, async round => {
    const { page, readable, pictures } = await coldStart(world);
    // Round 0 alone scrolls; the others return no frames.
    const frames = round ? [] : await scrollThrough(page);
    await page.close();
    return { readable, pictures, frames };
  });
  // Pictures and frames come from the first round, the readable time from the median of all five.
  const [{ pictures, frames }] = starts;
  report(
    `Menu of ${ITEMS} items readable, cold, 150 ms and 4 Mbit/s`,
    percentile(
      starts.map(start => start.readable),
      50,
    ),
    'ms',
    2000,
  );
  report('Its pictures fetched before any scrolling', pictures, 'pictures', 30);
  report('Frame while it scrolls, 95th percentile', percentile(frames, 95), 'ms', 20);
  report('Frame while it scrolls, longest', Math.max(...frames), 'ms', 50);
  await world.close();
};
export default bench;
