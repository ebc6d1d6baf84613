/*
 * Measures how fast the settings hub opens from the home page, how smoothly its search takes
 * typing, how often it is checked while idle and how much script it brings. One page goes through
 * it all, returning home between openings and staying in the hub after the sixth.
 */
import type { Page } from 'playwright-core';
import { tap } from '../../journeys/steps';
import { World } from '../../journeys/world';
import { type Bench, percentile, repeat, report } from './figure';
import { checksWhileIdle, framesDuring } from './probes';
import { scriptAddedBy } from './scripts';

/** The ms from a tap on the home page's entry to the first frame with the hub's switches. */
async function openHub(page: Page) {
  const entry = page.getByRole('button', { name: 'Settings', exact: true });
  // Kept on window so that the script below can click it by name. Clicking and timing both happen
  // inside the page, which leaves the way between bench and browser out of the figure.
  await entry.evaluate(button => ((window as { entry?: Element }).entry = button));
  return page.evaluate<number>(`(async () => {
    const began = performance.now();
    entry.click();
    do await new Promise(requestAnimationFrame);
    while (!document.querySelector('app-register:not(.ion-page-invisible) ion-toggle')?.offsetWidth);
    return performance.now() - began;
  })()`);
}

const bench: Bench = async browser => {
  const world = await World.start(browser);
  world.documents.update('user/owner', { admin: true, developer: true });
  const page = await world.open('/home', { as: 'owner', screen: 'tablet', stored: { savedcont: 'business' } });
  // The first opening is kept apart from the five that follow, whose median is the third fastest.
  // Round 0 starts on the home page, so it skips the way back.
  const [first, ...again] = await repeat(6, async round => {
    if (round) await tap(page, 'Home');
    await page.waitForTimeout(2000);
    return openHub(page);
  });
  report('The hub with all its sections opens, the first time', first, 'ms');
  report('  again, median', percentile(again, 50), 'ms', 300);

  await tap(page, 'Search');
  // Fourteen keys 200 ms apart spread the typing over nearly three seconds of frames.
  const typing = await framesDuring(page, () => page.getByRole('searchbox').pressSequentially('customer order', { delay: 200 }));
  report('Frame while its search is typed in, 95th percentile', percentile(typing, 95), 'ms', 20);
  report('  the longest', Math.max(...typing), 'ms', 100);

  await tap(page, 'Close search');
  report('The open hub is checked in 10 idle seconds', (await checksWhileIdle(page)).inTenSeconds, 'times', 1);
  // The list names what is loaded before the hub, so script shared with it isn't counted again.
  report('Its script, after the home page', scriptAddedBy('app-register', ['app-root', 'app-home', 'ion-segment-button']), 'kB', 120);
  await world.close();
};
export default bench;
