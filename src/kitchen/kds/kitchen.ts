import type { Shop } from '#records';
import { optionsOf } from './setting/options';
import { Station } from './station/station';

/** What this display shows: whose orders, for which station, and how. */
export class Kitchen {
  /** Empty until somebody with a shop is signed in. */
  shopkey = '';
  shop: Shop = {};
  options = optionsOf({});
  station = new Station('', { ordertype: [], shopCate: [], tableSet: [] });
  loading_getdata = true;

  get selectedKitchen() {
    return this.station.name;
  }

  get printStatus() {
    return !!this.shop.printer_setting?.some(({ docket, ip }) => docket && ip);
  }
}
