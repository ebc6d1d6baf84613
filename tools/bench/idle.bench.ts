/*
 * Counts how often the app is checked on three screens that nobody touches, and how long the
 * processor is busy meanwhile.
 */
import { type Visit, World } from '../../journeys/world';
import { type Bench, report } from './figure';
import { checksWhileIdle } from './probes';

const screens: [name: string, path: string, shows: string, visit: Visit][] = [
  ["a guest's menu", '/q/table1', '.sv-item', {}],
  ["a customer's home page", '/', 'app-home', { as: 'customer' }],
  ["an owner's home page in the shell", '/', 'app-home', { as: 'owner', shell: 'android' }],
];

const bench: Bench = async browser => {
  const world = await World.start(browser);
  // The screens are measured side by side, so their order in the output can vary. Nothing is
  // awaited between one screen's lines, which keeps those together.
  await Promise.all(
    screens.map(async ([name, path, shows, visit]) => {
      const page = await world.open(path, visit);
      await page.locator(shows).first().waitFor();
      const { causes, inTenSeconds: checks, busyMs } = await checksWhileIdle(page);
      report(`App checked in 10 idle seconds, ${name}`, checks, 'times', 1);
      report("  the page's processor time, outside the zone too", busyMs, 'ms');
      // Printed when the goal of one check is missed, with repeated causes named once.
      if (checks > 1) console.log(`  caused by ${[...new Set(causes)].join(', ')}`);
    }),
  );
  await world.close();
};
export default bench;
