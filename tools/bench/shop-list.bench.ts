/*
 * Measures how long the shop list takes from receiving the phone's position to its first card,
 * with 5,000 shops stored. The shops are spread over ten cities, and the phone stands in the
 * middle of the first. A script put into the page before it loads takes both times by the page's
 * own clock, and the bench reads the difference once a card is visible. This is done for a near
 * and a far range.
 */
import { dayNames } from '#records';
import { geohashOf } from '#records/geo';
import { GeoPoint } from '../../cloud/functions/documents';
import { knownPlaces } from '../../cloud/runner/gazetteer';
import { World } from '../../journeys/world';
import { type Bench, report } from './figure';

/**
 * The report's label spells this number out and has to be changed with it.
 */
const SHOPS = 5000;
const [here] = knownPlaces;
const cities = [here, ...knownPlaces.slice(-9)];
const openhours = dayNames.map(day => ({ day, text: 'AM 7:00~PM 9:00' }));

/** A tenth of the shops in each city, spread evenly over 20 km around its middle. */
function positionOf(at: number) {
  // Shop 23 goes to the city at index 3.
  const city = cities[at % cities.length];
  // The root keeps the density even, as the area grows with the square of the distance. Shop 1250
  // is a quarter of the way through and gets 0.18 * 0.5 = 0.09 degrees, about 10 km, half the full
  // distance.
  const degrees = 0.18 * Math.sqrt(at / SHOPS);
  const point = { latitude: city.latitude + degrees * Math.sin(at), longitude: city.longitude + degrees * Math.cos(at) };
  return { geohash: geohashOf(point), geopoint: new GeoPoint(point.latitude, point.longitude) };
}

/** Notes when the browser hands out its position, and when the first card stands. */
const STOPWATCH = `
  const ask = navigator.geolocation.getCurrentPosition.bind(navigator.geolocation);
  navigator.geolocation.getCurrentPosition = (take, ...rest) => ask(position => { window.began = performance.now(); take(position); }, ...rest);
  new MutationObserver(() => {
    if (document.querySelector('app-shop-cards .sv-item')) window.took ??= performance.now() - window.began;
  }).observe(document, { childList: true, subtree: true });`;

const bench: Bench = async browser => {
  const world = await World.start(browser);
  world.documents.batch(batch => {
    for (let at = 0; at < SHOPS; at++)
      batch.set(`list/bench${at}`, { name: `Shop ${at}`, shortinfo: 'Coffee and cake', status: 6, openhours, position: positionOf(at) });
  });
  // The first value is the stored setting, not always kilometres: 12 stands for 100 km. The far
  // range has no goal.
  for (const [range, name, goal] of [
    [9, 'within 9 km', 500],
    [12, 'within 100 km', undefined],
  ] as const) {
    const position = { latitude: here.latitude, longitude: here.longitude };
    // Each range gets a profile of its own, so the second does not profit from what the first has
    // loaded.
    const page = await (await world.profile({ position, stored: { locsetting: { type: 'currentloc', range } } })).newPage();
    // Must come before the page is opened, or the app could ask for the position before the call
    // is wrapped.
    await page.addInitScript(STOPWATCH);
    await page.goto('/home/list');
    await page.locator('app-shop-cards .sv-item').first().waitFor();
    report(`Of 5,000 shops, from the position to those ${name}`, await page.evaluate<number>('window.took'), 'ms', goal);
  }
  await world.close();
};
export default bench;
