// The counter's second screen, which nobody touches for weeks.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { staffAtCafe } from '../../journeys/board-steps';
import { dish } from '../../journeys/pay-steps';
import { World } from '../../journeys/world';
import { type Bench, report } from './figure';
import { memoryOf } from './probes';

const HOURS = 72;
const RESTART_AT = 30;
const BILLS_AN_HOUR = 5;
/**
 * The page is driven by these two documents alone: the feed carries the bill, the device the step
 * that its guest is at.
 */
const FEED = 'list/cafe1/screen/customer';
const DEVICE = 'devices/front';

/**
 * Twelve dishes at 5 make the 60 that is also the total and the sum received. The name replaces
 * that of the first dish, which gives each bill a text of its own to look for.
 */
function paidBill(name: string) {
  const item = Array.from({ length: 12 }, (_, at) => dish(at ? `Dish ${at}` : name, 5));
  const paid = [{ type: 'Card', received: 60, payResponse: { result: 'APPROVED', transactionReference: name } }];
  const tbldata = [{ orderinfo: { pickup: 'dinein' }, detail: { tableno: 12 } }];
  return { mode: 'bill', showbill: true, splitselected: 1, tbldata, splitbill: [{ item, subtotal: 60, total: 60, paid }] };
}

const bench: Bench = async browser => {
  const dataDir = await mkdtemp(join(tmpdir(), 'servora-second-screen-'));
  const world = await World.start(browser, { dataDir });
  try {
    // The group id must match the shopGroups document below, which holds the reward rate.
    staffAtCafe(world, { shopGroupId: 'g' });
    world.documents.set('shopGroups/g', { shopKeys: ['cafe1'], rewardRate: 1 });
    world.documents.set(DEVICE, { shopID: 'cafe1', deviceId: 'front', currentStep: 'wait-screen' });
    const stored = { viewbillmode: [{ shopkey: 'cafe1', active: true }] };
    const page = await world.open('/cview', { as: 'staff', shell: 'android&device=front', screen: 'tablet', stored, time: new Date() });
    let [missed, warm] = [0, 0];
    // Waits until the text is there, or gone if wanted is false. It never rejects: a timeout adds
    // one to missed. The text is put between single quotes in the script, so it must contain none.
    const shows = (text: string, wanted = true) =>
      page
        .waitForFunction(`document.body.innerText.includes('${text}') === ${wanted}`, undefined, { timeout: 90_000 })
        .catch(() => missed++);

    for (let hour = 0; hour < HOURS; hour++) {
      // The page is not reloaded, so the bills of hour 30 show whether it finds its way back to
      // the cloud by itself.
      if (hour === RESTART_AT) await world.restartCloud();
      for (let count = 0; count < BILLS_AN_HOUR; count++) {
        world.documents.set(FEED, paidBill(`Bill ${hour}-${count}`));
        // Hour and count make the text unique, so a screen still showing the previous bill cannot
        // pass.
        await shows(`Bill ${hour}-${count}`);
      }
      // The question must come and go again, which also leaves the device at the step it started
      // from.
      for (const currentStep of ['request-client', 'wait-screen']) {
        world.documents.update(DEVICE, { currentStep });
        await shows('Enter your phone number', currentStep === 'request-client');
      }
      // Hides the bill until the next hour's first one, which replaces the whole feed and has
      // showbill set again.
      world.documents.update(FEED, { showbill: false });
      await shows('Sub total', false);
      await page.clock.fastForward(3_600_000);
      // The baseline is taken after two full hours, once everything the page shows has been loaded
      // and shown.
      if (hour === 1) warm = await memoryOf(page);
    }
    // Eight waits an hour, five for bills, two for the steps and one for the hidden bill, so at
    // most 576 can be missed.
    report(`A second screen for three days, ${HOURS * BILLS_AN_HOUR} bills and ${HOURS} earnings: wrong screens`, missed, 'times', 0);
    report('  growth of its memory', (await memoryOf(page)) - warm, 'MB', 20);
  } finally {
    await world.close();
    await rm(dataDir, { recursive: true });
  }
};
export default bench;
