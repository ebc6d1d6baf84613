import { inject } from '@angular/core';
import type { Held } from '#platform';
import { Maps, positionAt } from '#platform/maps';
import type { Coordinates, GeoPosition, Shop } from '#records';
import { Messages } from '#ui';

const USUAL_ZONE = 'Australia/Brisbane';
/** The name under which the check in progress is held: releasing it drops the answers. */
const CHECK = 'address';

/** Where the shop is: its address, and what the maps service knows of it. */
export class ShopPlace {
  private readonly maps = inject(Maps);
  private readonly messages = inject(Messages);

  address = '';
  position?: GeoPosition;
  timeZoneId?: string;
  mapimg?: string;
  addressConfirmed = false;
  checkingLocation = false;

  constructor(private readonly held: Held) {}

  show(shop: Shop) {
    this.address = String(shop.address ?? '');
    this.position = shop.position ?? undefined;
    this.timeZoneId = shop.timeZoneId;
    const point = this.position?.geopoint;
    if (!point) return;
    this.addressConfirmed = true;
    void this.showMap(point);
    // A save would give an older shop the usual zone, wherever it stands.
    if (!this.timeZoneId) this.getTimezone(point).catch(error => console.warn("The shop's time zone was not found.", error));
  }

  get fields() {
    return { address: this.address.trim(), timeZoneId: this.timeZoneId || USUAL_ZONE, position: this.position } satisfies Shop;
  }

  /** The address is confirmed only once its zone is known too, or a quick save would store the zone of the old place. */
  async getLatLng() {
    const { held, messages } = this;
    this.checkingLocation = true;
    try {
      const places = await held.latest(CHECK, this.maps.find(this.address.trim()));
      if (places?.length) {
        await this.getTimezone(places[0]);
        this.position = positionAt(places[0]);
        this.addressConfirmed = true;
        void this.showMap(places[0]);
      } else {
        this.position = undefined;
        messages.toast(places ? 'Please enter valid address.' : 'Please enter valid address. - no results');
      }
    } catch (error) {
      console.warn('The address was not checked.', error);
      messages.toast('The address could not be checked. Please try again.', { color: 'danger' });
    }
    this.checkingLocation = false;
  }

  addressChanged() {
    this.held.release(CHECK);
    this.checkingLocation = this.addressConfirmed = false;
  }

  private async getTimezone(point: Coordinates) {
    this.timeZoneId = (await this.held.latest(CHECK, this.maps.timeZoneAt(point))) || this.timeZoneId;
  }

  private async showMap(point: Coordinates) {
    this.mapimg = undefined;
    this.mapimg = await this.held.latest('map', this.maps.pictureOf(point)).catch(() => undefined);
  }
}
