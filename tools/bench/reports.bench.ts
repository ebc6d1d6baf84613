// The sales report of a busy shop: a day of 500 orders, and a month of 9,000 that nobody has looked at yet.
import type { Locator } from 'playwright-core';
import { seedPastTrade, storeTrade, tradeOn, traderOf } from '../../cloud/seed/past-trade';
import { openBoard, staffAtCafe, storeOrder } from '../../journeys/board-steps';
import { button } from '../../journeys/steps';
import { World } from '../../journeys/world';
import { type Bench, percentile, report } from './figure';
import { scriptAddedBy } from './scripts';

/**
 * Brisbane keeps +10:00 all year, so the fixed offset fits the shop's time zone: `04-01` is 14:00
 * UTC on 31 March.
 */
const midnight = (date: string) => new Date(`2024-${date}T00:00+10:00`);

/** Ms from the tap to the first frame that shows the figures. */
async function timeOf(control: Locator) {
  // Must be called while a total can still change: the page remembers the element that shows it at
  // the click and waits for a different one. Comparing elements rather than text also notices a
  // new total of the same amount. No total at all, as while loading, does not count.
  const page = control.page();
  await page.evaluate(`window.shown = new Promise(resolve => addEventListener('click', () => {
    const before = document.querySelector('app-chart-card .total');
    const look = () => ![before, null].includes(document.querySelector('app-chart-card .total'))
      ? setTimeout(resolve) : requestAnimationFrame(look);
    requestAnimationFrame(look);
  }, { capture: true, once: true })); undefined`);
  // The page's own clock stands still.
  const began = performance.now();
  // Taken in Node, the time includes the round trips to the page for the click and for `shown`.
  await control.click();
  await page.evaluate('shown');
  return performance.now() - began;
}

const bench: Bench = async browser => {
  const world = await World.start(browser);
  const { documents } = world;
  const { shopkey, shopname } = staffAtCafe(world, { printer_setting: [], resettime: 4, timeZoneId: 'Australia/Brisbane' });
  documents.update('user/owner', { shopkey, shopname });
  const trader = traderOf(documents, shopkey, shopname);
  // 30 days of 300 orders make the 9,000 of April.
  for (let day = 1; day <= 30; day++) storeTrade(documents, tradeOn(midnight(`04-${String(day).padStart(2, '0')}`), 300, trader));
  storeTrade(documents, tradeOn(midnight('05-01'), 500, trader));

  const till = await openBoard(world);
  const page = await world.open('/saleresult', { as: 'owner', screen: 'tablet' });
  // At noon on 2 May, "Previous" leads to the 500 orders of 1 May, and in the monthly view to
  // April. The reload lets the app start with this clock.
  await page.clock.setFixedTime(midnight('05-02').getTime() + 12 * 3_600_000);
  await page.reload();
  await page.getByText('Total Payments').waitFor();
  const move = (name: string) => button(page.locator('app-date-bar:not(.compact)'), name);
  report('a day of 500 orders, computed', await timeOf(move('Previous')), 'ms', 500);
  await timeOf(page.locator('ion-segment-button', { hasText: 'Monthly' }));

  let took: number | undefined;
  // Deliberately not awaited: the month is computed while the loop below stores orders, and `took`
  // tells the loop when to stop.
  const filling = timeOf(move('Previous')).then(ms => (took = ms));
  const waits: number[] = [];
  // The condition comes last, so at least one order is measured even if the month is ready at
  // once. The 300 ms between orders are outside the measured wait.
  do {
    const [id, began] = [`beside${waits.length}`, performance.now()];
    storeOrder(world, id, { detail: { tableno: 2 } });
    await till.waitForFunction(`document.querySelector('[data-order="${id}"]')`);
    waits.push(performance.now() - began);
    await till.waitForTimeout(300);
  } while (took === undefined);
  report('a month of 9,000 orders, never computed', await filling, 'ms', 10_000);
  report('  a new order on a till beside it, 95th percentile', percentile(waits, 95), 'ms', 300);
  // Goes back to May, so that the next "Previous" asks for April again, now with a goal of 500 ms
  // instead of 10,000.
  await timeOf(move('Next'));
  report('  the second time', await timeOf(move('Previous')), 'ms', 500);

  const began = performance.now();
  // Nothing is awaited here, so the figure is the time that the call itself holds up this process.
  seedPastTrade(documents);
  report('storing the 60 example days', performance.now() - began, 'ms', 3000);
  report('Script of the sales report', scriptAddedBy('app-saleresult', ['app-root', 'app-home', 'ion-chip']), 'kB', 40);
  await world.close();
};
export default bench;
