// A plain cash sale at a table: "Check Out", "Pay Cash", "Done".
import type { Page } from 'playwright-core';
import { layout, table } from '../../cloud/seed/shop-parts';
import { openBoard, staffAtCafe } from '../../journeys/board-steps';
import { billsAt, dish, payPage, seatAtCafe, selectTable } from '../../journeys/pay-steps';
import { tap } from '../../journeys/steps';
import { World } from '../../journeys/world';
import { type Bench, percentile, repeat, report } from './figure';
import { checksWhileIdle, setConnected } from './probes';

/**
 * One sale for each of these. Table 12 is seated as well but not sold, so that its pay page can be
 * opened for the idle check.
 */
const TABLES = [1, 2, 3, 4, 5];
const MEAL = Array.from({ length: 12 }, (_, at) => dish(`Dish ${at + 1}`, 9.5 + at));

/**
 * Ionic keeps pages that were left in the document and marks them as hidden, so finding the
 * element alone would not prove that its page is on the screen.
 */
const SHOWN = '.ion-page:not(.ion-page-hidden, .ion-page-invisible)';
const PAY_PAGE_USABLE = `document.querySelector('app-payatshop${SHOWN} app-tender-panel ion-button.button')`;
const BACK_ON_BOARD = `!document.querySelector('app-payatshop${SHOWN}') && document.querySelector('app-orderrecords${SHOWN}')`;

/** When a finger tapped. The journeys' taps say another time. */
const TAPPED_AT = `Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp').get.call(event)`;

/** Ms from the tap to the first frame in which the condition holds. The pages' slide is not counted: it is switched off. */
async function timeOf(page: Page, name: string, condition: string) {
  // The listener has to be in place before the tap, and in the capture phase it runs ahead of the
  // app's own handlers. The trailing `undefined` keeps `evaluate` from waiting for a promise that
  // the tap has yet to resolve. The `setTimeout` lets the frame in which the condition holds be
  // drawn first.
  await page.evaluate(`window.took = new Promise(resolve => addEventListener('click', event => {
    const look = () => (${condition}) ? setTimeout(() => resolve(performance.now() - ${TAPPED_AT})) : requestAnimationFrame(look);
    requestAnimationFrame(look);
  }, { capture: true, once: true })); undefined`);
  await tap(page, name);
  return page.evaluate<number>('took');
}

async function sales(world: World, page: Page, how: string, goal: number) {
  const times = await repeat(TABLES.length, async round => {
    await selectTable(page, TABLES[round]);
    const opened = await timeOf(page, 'Check Out', PAY_PAGE_USABLE);
    await tap(payPage(page), 'Pay Cash');
    return [opened, await timeOf(page, 'Done', BACK_ON_BOARD)];
  });
  // Turns pairs into columns: [[210, 90], [180, 80]] becomes opened [210, 180] and closed [90,
  // 80].
  const [opened, closed] = [0, 1].map(at => times.map(pair => pair[at]));
  report(`"Check Out" to a usable pay page, ${how}, median`, percentile(opened, 50), 'ms', goal);
  report('  the first time', opened[0], 'ms', goal);
  report('  "Done" back to the board, median', percentile(closed, 50), 'ms', goal);

  // Sales made without a network can reach the cloud from here on. They get about 30 seconds, 300
  // waits of 100 ms, and the loop ends early once five bills are there.
  await setConnected(page, true);
  for (let waited = 0; waited < 300 && billsAt(world, 'cafe1').length < TABLES.length; waited++) await page.waitForTimeout(100);
  // Three bills and seven bills both give 2.
  report('  bills missing or too many', Math.abs(billsAt(world, 'cafe1').length - TABLES.length), 'bills', 0);
}

const bench: Bench = async browser => {
  // Each pass has a world of its own, so the bills of the first cannot be counted in the second.
  for (const isOnline of [true, false]) {
    const world = await World.start(browser);
    // Six tables in two rows of three: the first is at 0, 0, the fifth at 5, 5 and table 12 at 10,
    // 5.
    staffAtCafe(world, {
      printer_setting: [],
      ...layout([...TABLES, 12].map((number, at) => table(number, (at % 3) * 5, at < 3 ? 0 : 5))),
    });
    for (const number of [...TABLES, 12]) seatAtCafe(world, `meal${number}`, number, MEAL);
    const page = await openBoard(world, { as: 'staff', shell: 'android' });
    // The board fetches the pay page ahead.
    await page.waitForTimeout(5000);
    // The network goes after the wait above, so that the app is loaded before it has to do
    // without.
    await setConnected(page, isOnline);
    await sales(world, page, isOnline ? 'online' : 'without network', isOnline ? 300 : 1000);
    if (isOnline) {
      await selectTable(page, 12);
      await tap(page, 'Check Out');
      report('  app checked in 10 idle seconds', (await checksWhileIdle(page)).inTenSeconds, 'times', 1);
    }
    await world.close();
  }
};
export default bench;
