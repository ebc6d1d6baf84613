import type { Page } from 'playwright-core';
import { type Visit, World } from '../../journeys/world';
import { type Bench, percentile, repeat, report } from './figure';
import { scriptAddedBy } from './scripts';

const START_BUTTON = 'app-customer-panel ion-button.button';

/** Ms from the request for the page to the first frame that shows this. */
const shownAfter = (page: Page, selector: string) =>
  page.evaluate<number>(`new Promise(resolve => {
    const look = () => document.querySelector('${selector}')?.offsetHeight ? setTimeout(() => resolve(performance.now())) : requestAnimationFrame(look);
    requestAnimationFrame(look);
  })`);

/** The kB of script, as sent, that had arrived by a time. */
const scriptBy = (page: Page, time = Infinity) =>
  page.evaluate<number>(`performance.getEntriesByType('resource')
    .filter(file => file.name.endsWith('.js') && file.responseEnd <= ${time})
    .reduce((sum, file) => sum + file.encodedBodySize / 1000, 0)`);

/** Opens the app in a browser that has never seen it. */
async function coldStart(world: World, selector: string, visit?: Visit) {
  const page = await (await world.profile(visit)).newPage();
  await page.goto('/', { waitUntil: 'commit' });
  const usable = await shownAfter(page, selector);
  return { page, usable, script: await scriptBy(page, usable) };
}

async function medianStart(world: World, selector: string, visit?: Visit) {
  const starts = await repeat(5, async () => {
    const { page, ...figures } = await coldStart(world, selector, visit);
    await page.context().close();
    return figures;
  });
  const median = (figure: 'usable' | 'script') =>
    percentile(
      starts.map(start => start[figure]),
      50,
    );
  return { usable: median('usable'), script: median('script') };
}

/** The script that the home page goes on to fetch by itself, and what each page then adds to those before it. */
async function sizesAfterHome(world: World, addresses: string[]) {
  const { page, script } = await coldStart(world, START_BUTTON, { as: 'owner' });
  const sizes: number[] = [];
  await page.waitForTimeout(3000);
  const ahead = (await scriptBy(page)) - script;
  for (const address of addresses) {
    const before = await scriptBy(page);
    await page.evaluate(`history.pushState(null, '', '${address}'); dispatchEvent(new PopStateEvent('popstate'))`);
    await page.waitForTimeout(1500);
    sizes.push((await scriptBy(page)) - before);
  }
  await page.context().close();
  return { ahead, sizes };
}

function reportStaffScreens() {
  const firstPage = ['app-root', 'app-home'];
  // The home page fetches the shared controls while it stands open. This is one of them.
  const home = [...firstPage, 'ion-segment-button'];
  const board = [...home, 'app-orderrecords'];
  report('Script of the order board, after the home page', scriptAddedBy('app-orderrecords', home), 'kB', 120);
  report('  opened by its address, with the shared controls', scriptAddedBy('app-orderrecords', firstPage), 'kB');
  report('Script of the pay page, after the board', scriptAddedBy('app-payatshop', board), 'kB', 120);
  report('Script of order entry, after the board', scriptAddedBy('app-addorder', board), 'kB');
  report('Script of the kitchen display, after the home page', scriptAddedBy('app-kds', home), 'kB', 40);
}

const bench: Bench = async browser => {
  const world = await World.start(browser);
  const pages = ['/signin', '/register/printconfig', '/menusetting', '/home/list/addmenu', '/home/list/shop/wattle/Wattle'];
  const atWork: Visit = { as: 'owner', stored: { savedcont: 'business' } };

  // The cloud compresses a file thoroughly only after its first request.
  await (await coldStart(world, 'app-business-panel', atWork)).page.context().close();
  await sizesAfterHome(world, pages);
  await world.cloud.web?.compressor.settled();

  const visitor = await medianStart(world, START_BUTTON);
  const owner = await medianStart(world, 'app-business-panel .shop strong', atWork);
  const { ahead, sizes } = await sizesAfterHome(world, pages);
  report('First page usable, cold browser', visitor.usable, 'ms', 1000);
  report('Script before it, compressed', visitor.script, 'kB', 400);
  report("An owner's tools and shop shown, cold browser", owner.usable, 'ms', 1000);
  report('Script fetched while it stands open, shared controls too', ahead, 'kB');
  report('Script of a usual page after it, median', percentile(sizes, 50), 'kB', 40);
  pages.forEach((address, at) => report(`  ${address}`, sizes[at], 'kB'));
  reportStaffScreens();
  await world.close();
};
export default bench;
