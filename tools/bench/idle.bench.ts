import type { Page } from 'playwright-core';
import { type Visit, World } from '../../journeys/world';
import { type Bench, report } from './figure';

const SETTLE_MS = 8000;
const IDLE_MS = 30_000;

/** Counts the timers, answers and events that run inside Angular's zone. After each of them the whole app is checked. */
const COUNT_CHECKS = `(() => {
  window.causesOfChecks = [];
  let last = 0;
  for (const way of ['runTask', 'run']) {
    const enter = Zone.prototype[way];
    Zone.prototype[way] = function (work, ...rest) {
      // What runs within one frame shares a check.
      if (this.get('isAngularZone') && performance.now() - last > 16) {
        last = performance.now();
        causesOfChecks.push(work.source ?? 'zone.run');
      }
      return enter.call(this, work, ...rest);
    };
  }
})()`;

async function checksWhileIdle(page: Page) {
  await page.waitForTimeout(SETTLE_MS);
  await page.evaluate(COUNT_CHECKS);
  await page.waitForTimeout(IDLE_MS);
  return page.evaluate<string[]>('causesOfChecks');
}

const screens: [name: string, path: string, shows: string, visit: Visit][] = [
  ["a guest's menu", '/q/table1', '.sv-item', {}],
  ["a customer's home page", '/', 'app-home', { as: 'customer' }],
  ["an owner's home page in the shell", '/', 'app-home', { as: 'owner', shell: 'android' }],
];

const bench: Bench = async browser => {
  const world = await World.start(browser);
  await Promise.all(
    screens.map(async ([name, path, shows, visit]) => {
      const page = await world.open(path, visit);
      await page.locator(shows).first().waitFor();
      const causes = await checksWhileIdle(page);
      const checks = (causes.length * 10_000) / IDLE_MS;
      report(`App checked in 10 idle seconds, ${name}`, checks, 'times', 1);
      if (checks > 1) console.log(`  caused by ${[...new Set(causes)].join(', ')}`);
    }),
  );
  await world.close();
};
export default bench;
