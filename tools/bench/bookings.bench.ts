/*
 * Times how fast a booking page becomes usable for a guest with an empty cache and how fast a
 * calendar of 1500 bookings turns from day to month, and sizes the calendar's script. Both timings
 * run three times against one world, whose bookings are written first and whose runner must be
 * idle before a guest arrives.
 */
import { dateAfter, HOUR_MS } from '#records';
import { bookingDate, bookingNow, bookingTime, dayOfBooking } from '#records/bookings';
import { World } from '../../journeys/world';
import { type Bench, MIDDLING, percentile, repeat, report } from './figure';
import { scriptAddedBy } from './scripts';

const BOOKINGS = 1500;

/** The page's time of the first frame in which this holds. */
const firstFrame = (condition: string) => `new Promise(resolve => {
  const look = () => ${condition} ? setTimeout(() => resolve(performance.now())) : requestAnimationFrame(look);
  requestAnimationFrame(look);
})`;

async function coldGuest(world: World) {
  // A new profile for every visit keeps files cached by an earlier round from shortening this one.
  const page = await (await world.profile()).newPage();
  const network = await page.context().newCDPSession(page);
  await network.send('Network.enable');
  await network.send('Network.emulateNetworkConditions', MIDDLING);
  await page.goto('/bk/jetty', { waitUntil: 'commit' });
  const usable = await page.evaluate<number>(firstFrame(`document.querySelector('app-booking .pill')?.offsetHeight`));
  await page.close();
  return usable;
}

/** From the tap on "Month" in the view of one day. */
async function openMonth(world: World) {
  const page = await world.open('/bookinglist', { as: 'bookings', screen: 'tablet', stored: { lastBookingViewType: 'timeGridDay' } });
  await page.locator('.fc-event').first().waitFor();
  const time = await page.evaluate<number>(`(async () => {
    const tapped = performance.now();
    document.querySelector('.fc-dayGridMonth-button').click();
    return (await ${firstFrame(`document.querySelectorAll('.fc-event.more').length >= 28`)}) - tapped;
  })()`);
  await page.close();
  return time;
}

const bench: Bench = async browser => {
  const world = await World.start(browser);
  // The day's first eight characters plus "01" give the first of the month in Brisbane, so
  // 2031-05-17 becomes 2031-05-01.
  const first = `${dayOfBooking(bookingNow({ timeZoneId: 'Australia/Brisbane' }, new Date())).slice(0, 8)}01`;
  world.documents.batch(batch => {
    for (let at = 0; at < BOOKINGS; at++) {
      // Twenty-eight days fit into any month, even February, and get 53 or 54 bookings each.
      // Starts run in half hours from 11:00 to 20:00: booking 30 falls on the third day (30 % 28 =
      // 2) at 16:30 (30 % 19 = 11 half hours).
      const start = bookingTime(dateAfter(first, at % 28), '11:00') + (at % 19) * (HOUR_MS / 2);
      const party = { name: `Guest ${at}`, adults: 2, children: at % 3, state: Number(at % 10 === 0), bookby: { shopmember: true } };
      batch.set(`booking/bench${at}`, { shopkey: 'jetty', bookingdate: bookingDate(start, start + HOUR_MS), ...party });
    }
  });
  await world.cloud.runner.idle();
  // This visit goes unreported. It requests the page's files once, so that the compressor has
  // finished with them before the measured visits.
  await coldGuest(world);
  await world.cloud.web?.compressor.settled();

  report('Booking page usable, cold, 150 ms and 4 Mbit/s', percentile(await repeat(3, () => coldGuest(world)), 50), 'ms', 3000);
  report(`Month of ${BOOKINGS} bookings on the calendar`, percentile(await repeat(3, () => openMonth(world)), 50), 'ms', 1000);
  report('Script that the calendar adds to the board', scriptAddedBy('app-bookinglist', ['app-root', 'app-orderrecords']), 'kB', 120);
  await world.close();
};
export default bench;
