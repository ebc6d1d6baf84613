import type { Shop } from '#records';
import { optionsOf } from './setting/options';
import { stationsOf } from './station/device-choice';
import { setupOf, Station } from './station/station';

/** What this display shows: whose orders, for which station, and how. */
export class Kitchen {
  /** Empty until somebody with a shop is signed in. */
  shopkey = '';
  shop: Shop = {};
  options = optionsOf({});
  station = new Station('', { ordertype: [], shopCate: [], tableSet: [] }, {});
  loading_getdata = true;

  get selectedKitchen() {
    return this.station.name;
  }

  /** The other saved stations. What shows on a display with a set-up of its own, only that one knows. */
  get otherStations() {
    const others = stationsOf(this.shop, this.shopkey).filter(({ name }) => name !== this.selectedKitchen);
    return others.map(station => new Station(station.name, setupOf(station, this.shop), this.shop));
  }

  get printStatus() {
    return !!this.shop.printer_setting?.some(({ docket, ip }) => docket && ip);
  }
}
