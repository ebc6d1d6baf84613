/*
 * Follows a guest from the search for a shop to the check-in at its table, and ends at the staff's
 * list of check-ins. Four shops are first placed at known distances, so that each change of order
 * type, range or search word has one exact list of names as its result. The steps build on each
 * other: the order type and range chosen early still hold when the search is cleared, and the
 * delivery search stays open while a driver starts work in a second session.
 */
import { expect, it } from 'vitest';
import { dayNames } from '#records';
import { geohashOf } from '#records/geo';
import { GeoPoint } from '../cloud/functions/documents';
import { travel } from './addresses/travel';
import { openWorld } from './open-world';
import { button, onDevice, sees, tap } from './steps';

/** "1 Test Street" */
const here = { latitude: -27.47, longitude: 153.02 };

/**
 * Counts about 111.2 km to a degree of latitude, so north(0.5) adds roughly 0.0045 degrees and the
 * longitude stays as it is. The geohash and the geopoint come from the same point and have to
 * agree.
 */
function north(km: number) {
  const point = { ...here, latitude: here.latitude + km / 111.2 };
  return { geohash: geohashOf(point), geopoint: new GeoPoint(point.latitude, point.longitude) };
}

/** Hours in the other half of the day. */
function closedNow() {
  // At 10:00 this gives the evening hours and at 15:00 the morning ones, so the shop is closed
  // whenever the journey runs. Noon itself counts as the second half.
  const text = new Date().getHours() < 12 ? 'PM 6:00~PM 9:00' : 'AM 6:00~AM 9:00';
  return dayNames.map(day => ({ day, text }));
}

it('finds a shop, and checks in there', async () => {
  const world = await openWorld();
  world.documents.batch(batch => {
    // Without a position this shop stays out of the lists below, which name every card exactly.
    batch.update('list/wattle', { position: null });
    batch.update('list/cafe1', { position: north(0.5), dineinable: true, deliverable: true, members: ['staff'] });
    batch.update('user/staff', { shopkey: 'cafe1' });
    // Drawings from elsewhere can keep the browser of everybody who searches busy for ever.
    const imgthumb = { path: '', url: 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>' };
    batch.set('list/bar', { name: 'Night Bar', status: 6, position: north(2), openhours: closedNow(), imgthumb });
    batch.set('list/diner', { name: 'Far Diner', status: 6, position: north(20), searchKeyword: ['diner'] });
  });
  const page = await world.open('/home/list', { position: here });
  const cards = page.locator('app-shop-cards .sv-item');
  // Compares all the names and their order, and polls until they fit. Called without names, it
  // waits for an empty list.
  const shows = (...names: string[]) => expect.poll(() => cards.locator('h3').allInnerTexts()).toEqual(names);
  const picker = page.locator('app-location');

  await shows('Test Cafe', 'Night Bar');
  await sees(cards.first(), '0.5km', 'Open 24 Hours');
  await sees(cards.last(), 'Open later');
  // The drawing stored for the bar must not be loaded; the card falls back to the placeholder
  // picture.
  expect(await cards.last().locator('img').getAttribute('src')).toBe('/assets/img/noimage.png');
  await button(page, 'Takeaway').waitFor();

  await tap(page, /^1 Test Street/);
  await sees(picker, 'Order Type', 'Address', 'Current Location', 'Range');
  await picker.getByRole('radio', { name: 'Dine in' }).click();
  await picker.getByRole('textbox', { name: 'Enter address' }).fill('120 edward');
  await picker.getByText('120 Edward Street').click();
  await tap(picker, '9km+');
  await tap(picker, 'Done');
  // The diner is 20 km away and now shows as well, although the range is stored as 12, so the
  // widest choice does not cut off at that figure.
  await shows('Test Cafe', 'Night Bar', 'Far Diner');
  const setting = { type: 'saved', range: 12, lat: -27.4703, lng: 153.0288 };
  const stored = await Promise.all(['ordertype', 'locsetting', 'loclist'].map(key => onDevice(page, key)));
  // toMatchObject lets the stored settings carry further fields; the two lists must still have
  // exactly these lengths.
  expect(stored).toMatchObject(['dinein', setting, [setting]]);

  await tap(page, 'Search');
  await page.getByRole('searchbox').fill('diner');
  await shows('Far Diner');
  await page.getByRole('searchbox').clear();
  await shows('Test Cafe', 'Night Bar', 'Far Diner');

  await tap(page, 'Dine-in');
  await picker.getByRole('radio', { name: 'Delivery' }).click();
  await tap(picker, 'Done');
  await page.getByText('All drivers are busy or').waitFor();
  // No driver is on the road yet, so even the cafe that delivers is missing. It appears without a
  // new search once the driver has started.
  await shows();
  const driver = await world.open('/home', { as: 'driver', shell: 'android', stored: { savedcont: 'driver' } });
  await tap(driver, 'Go for a drive');
  await shows('Test Cafe');

  await travel(page, '/qr/cafe1/5');
  await sees(page.locator('app-qraccess'), 'What would you like:', 'Order Menu');
  await tap(page, 'Check In');
  const checkins = () => world.documents.list({ collection: 'checkin' }).map(({ data }) => data);
  // The order of the properties matters: fill() pairs these values by position with its list of
  // labels.
  const guest = (name: string) => ({ name, contact: '0400 000 111', email: `${name}@example.com`, address: `${name} Street` });
  const fill = async (name: string) => {
    const values = Object.values(guest(name));
    // last() picks the field of the guest added most recently. The pattern for the address is tied
    // to the start of the label, as the plain word would also match "Email address".
    for (const [at, label] of ['Full Name', 'Mobile number', 'Email address', /^\s*Address/].entries())
      await page.getByRole('textbox', { name: label }).last().fill(values[at]);
  };
  await page.getByRole('textbox', { name: 'Full Name' }).fill('Ann');
  await tap(page, '1 Person Check in');
  await page.getByText('Please fill in all of the fields.').waitFor();
  // A form with nothing but a name is refused, and no check-in may have been stored for it.
  expect(checkins()).toEqual([]);

  await fill('Ann');
  await page.getByText('Remember details').click();
  await tap(page, 'Add Guest');
  // Waits for the fourth and last field of the second guest. If fill() ran earlier, last() could
  // still find Ann's fields and overwrite them.
  await page.getByRole('group', { name: 'Guest 2' }).getByRole('textbox').nth(3).waitFor();
  await fill('Bob');
  await tap(page, '2 People Check in');
  await sees(page.locator('app-qraccess'), 'You have been successfully checked-in.', 'Ann, Bob');
  expect(checkins()).toEqual([
    { shopkey: 'cafe1', shopname: 'Test Cafe', checkin: expect.anything(), customer: ['Ann', 'Bob'].map(guest) },
  ]);
  // Only the first guest's details are remembered on the device, although two people checked in.
  expect(await onDevice(page, 'checkininfo')).toEqual([guest('Ann')]);

  await tap(page, 'Order Menu');
  // The 5 at the end is the table from the scanned address, carried along through the check-in.
  await page.waitForURL('**/home/list/shop/cafe1/Test%20Cafe/5');
  await page.locator('app-shop button.sv-item', { hasText: 'Latte' }).getByText('$5.00').waitFor();

  const staff = await world.open('/checkinlist', { as: 'staff', screen: 'tablet' });
  await sees(staff.locator('app-checkinlist'), 'Covid 19 Check-in', 'Today');
  await sees(staff.locator('app-checkinlist article'), 'Ann Street', 'Bob Street');
});
