// The pickup board and the promotion slider, which nobody touches for weeks.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { staffAtCafe, storeOrder } from '../../journeys/board-steps';
import { World } from '../../journeys/world';
import { type Bench, percentile, report } from './figure';
import { framesDuring, memoryOf } from './probes';

const TV = { width: 1920, height: 1080 };
/**
 * Hours on the pages' own clocks, which are pushed forward, so the run takes far less than three
 * days.
 */
const HOURS = 72;
const RESTART_AT = 30;
const ORDERS_AN_HOUR = 25;
const SLIDES_AN_HOUR = 5;

/**
 * Each hour a batch of orders becomes ready and is then finished, and the board has to follow both
 * times. The slider is watched for the same hour afterwards, on its own clock.
 */
async function threeDays(browser: Browser) {
  const dataDir = await mkdtemp(join(tmpdir(), 'servora-screens-'));
  const world = await World.start(browser, { dataDir });
  try {
    staffAtCafe(world);
    const visit = { screen: TV, time: new Date() };
    const [board, slider] = await Promise.all([
      world.open('/oview', { ...visit, as: 'staff' }),
      world.open('/pview', { ...visit, as: 'owner' }),
    ]);
    const slide = () => slider.locator('article.current h2').innerText();
    // The count must match exactly, so a leftover order fails as much as a lost one. The wait
    // rejects after 90 seconds and the caller counts that.
    const lists = (count: number) =>
      board.waitForFunction(`document.querySelectorAll('.ready li').length === ${count}`, undefined, { timeout: 90_000 });
    let [missed, stuck, warm] = [0, 0, [0, 0]];

    for (let hour = 0; hour < HOURS; hour++) {
      if (hour === RESTART_AT) await world.restartCloud();
      // The board's clock runs ahead of the machine's by an hour a round, so orders are dated by
      // the board. By the machine's time, those of round 50 would be some two days old.
      const orderdate = new Date(await board.evaluate<number>('Date.now()'));
      const ids = Array.from({ length: ORDERS_AN_HOUR }, (_, count) => `h${hour}n${count}`);
      ids.forEach((id, at) => storeOrder(world, id, { orderinfo: { orderdate, shortno: at + 1 }, detail: { shopkey: 'cafe1', state: 3 } }));
      // A miss is counted and the run goes on. An hour can add two, one for the full list and one
      // for the emptied one.
      await lists(ORDERS_AN_HOUR).catch(() => missed++);
      for (const id of ids) world.documents.update(`order/${id}`, { 'detail.state': 0, 'detail.processdone': true });
      await lists(0).catch(() => missed++);
      await board.clock.fastForward(3_600_000);

      const seen = new Set<string>();
      // Five jumps of 720,000 ms, or 12 minutes, with the heading read before each. A single jump
      // of an hour would leave nothing to compare.
      for (let step = 0; step < SLIDES_AN_HOUR; step++) {
        seen.add(await slide());
        await slider.clock.fastForward(3_600_000 / SLIDES_AN_HOUR);
      }
      // One heading in all five readings means that the slider stood still.
      if (seen.size === 1) stuck++;
      // Memory is first read at the end of the second hour, so that what the pages load at the
      // start does not count as growth.
      if (hour === 1) warm = await Promise.all([board, slider].map(memoryOf));
    }
    report(`A pickup board for three days, ${HOURS * ORDERS_AN_HOUR} orders: wrong lists`, missed, 'times', 0);
    report('  growth of its memory', (await memoryOf(board)) - warm[0], 'MB', 20);
    report('A slider for three days: hours in which it stood still', stuck, 'hours', 0);
    report('  growth of its memory', (await memoryOf(slider)) - warm[1], 'MB', 20);
  } finally {
    // The world closes before its data directory is removed, since the cloud works in it until
    // then.
    await world.close();
    await rm(dataDir, { recursive: true });
  }
}

async function slowStick(browser: Browser) {
  const world = await World.start(browser);
  world.documents.update('user/owner', { developer: true });
  const page = await world.open('/pview', { as: 'owner', screen: TV, animated: true });
  await page.locator('article.current').waitFor();
  for (const name of ['Screen menu', 'off']) await page.getByRole('button', { name, exact: true }).click();
  // The brake goes on after the page has opened and both buttons are clicked, so only the 20
  // seconds of frames are measured under it. Such a session needs a Chromium browser.
  await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const frames = await framesDuring(page, () => page.waitForTimeout(20_000));
  report('Slider with effects, processor slowed 4 times: median frame', percentile(frames, 50), 'ms', 17);
  report('  95th percentile', percentile(frames, 95), 'ms', 34);
  await world.close();
}

/**
 * One after the other, so that the three days do not take processor time from the frames being
 * measured.
 */
const bench: Bench = async browser => {
  await slowStick(browser);
  await threeDays(browser);
};
export default bench;
