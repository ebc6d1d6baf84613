/*
 * Holds the point and address that shops are searched around, and copies each new point into the
 * shared `locsetting`, with the address filled in later if it has to be looked up.
 */
import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import type { Held } from '#platform';
import { Maps, positionAt } from '#platform/maps';
import type { Coordinates } from '#records';

/** Where shops are looked for. */
export class SearchPlace {
  private readonly gv = inject(GlobalVarService);
  private readonly maps = inject(Maps);

  curlat?: number;
  curlng?: number;
  address?: string;
  searchtype?: string;

  constructor(private readonly held: Held) {}

  get point(): Coordinates | undefined {
    // Both halves are needed; 0 counts as a coordinate.
    return this.curlat == null || this.curlng == null ? undefined : { latitude: this.curlat, longitude: this.curlng };
  }

  /** The cart takes the place of a delivery from the setting. */
  takePoint(point: Coordinates, address: string | undefined) {
    this.curlat = point.latitude;
    this.curlng = point.longitude;
    this.address = address;
    // The spread keeps the other settings, such as type and range.
    this.gv.locsetting = { ...this.gv.locsetting, address, lat: point.latitude, lng: point.longitude, position: positionAt(point) };
  }

  async getAddress(point: Coordinates) {
    const address = await this.held.latest('address', this.maps.addressAt(point)).catch(error => console.warn('No address.', error));
    // Ends the "address" entry after a failure too, so that the page can tell "not found" from
    // "still looking".
    this.held.release('address');
    if (address) this.takePoint(point, address);
  }
}
