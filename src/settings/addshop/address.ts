import { positionAt } from '#platform/maps';
import type { Coordinates } from '#records';
import type { AddshopPage } from './addshop.page';

/** The name under which the check in progress is held: releasing it drops the answers. */
const CHECK = 'address';

/** The address is confirmed only once its zone is known too, or a quick save would store the zone of the old place. */
export async function getLatLng(page: AddshopPage) {
  const { held, messages } = page;
  page.checkingLocation = true;
  try {
    const places = await held.latest(CHECK, page.maps.find(page.address.trim()));
    if (places?.length) {
      await getTimezone(page, places[0]);
      page.position = positionAt(places[0]);
      page.addressConfirmed = true;
      void showMap(page, places[0]);
    } else {
      page.position = undefined;
      messages.toast(places ? 'Please enter valid address.' : 'Please enter valid address. - no results');
    }
  } catch (error) {
    console.warn('The address was not checked.', error);
    messages.toast('The address could not be checked. Please try again.', { color: 'danger' });
  }
  page.checkingLocation = false;
}

export function addressChanged(page: AddshopPage) {
  page.held.release(CHECK);
  page.checkingLocation = page.addressConfirmed = false;
}

export function showStoredPlace(page: AddshopPage) {
  const point = page.position?.geopoint;
  if (!point) return;
  page.addressConfirmed = true;
  void showMap(page, point);
  // A save would give an older shop the usual zone, wherever it stands.
  if (!page.timeZoneId) getTimezone(page, point).catch(error => console.warn("The shop's time zone was not found.", error));
}

async function getTimezone(page: AddshopPage, point: Coordinates) {
  page.timeZoneId = (await page.held.latest(CHECK, page.maps.timeZoneAt(point))) || page.timeZoneId;
}

async function showMap(page: AddshopPage, point: Coordinates) {
  page.mapimg = undefined;
  page.mapimg = await page.held.latest('map', page.maps.pictureOf(point)).catch(() => undefined);
}
