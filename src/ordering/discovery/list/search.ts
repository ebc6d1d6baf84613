/*
 * Loads shops by distance or by keyword and turns them into the list for the page. `getlist` and
 * `searchlist` both end in `load`, which sets `loading`, `loadFailed` and `list` together. An
 * empty list with `loadFailed` false means that nothing was found.
 */
import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Doc, type Held } from '#platform';
import { listNearby } from '#platform/maps';
import { type Shop, shopsPath } from '#records';
import { forCustomers, searchesOfCustomers } from '#records/shop-search';
import type { Drivers } from './drivers';
import { type ListedShop, listedShops, radiusKm } from './listed-shop';
import type { SearchPlace } from './place';

/** Between the last key and the search. */
export const TYPING_PAUSE_MS = 1000;

/** Finds the shops around the place, or those of a keyword. */
export class ShopSearch {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);

  list: ListedShop[] = [];
  loading = true;
  loadFailed = false;
  searchStr = '';

  constructor(
    private readonly place: SearchPlace,
    private readonly drivers: Drivers,
    private readonly held: Held,
    private readonly noneAround: () => void,
  ) {}

  async getlist() {
    const centre = this.place.point;
    if (!centre) {
      await this.load([]);
      return;
    }
    this.drivers.followDrivers(centre);
    const circle = { field: 'position', centre, radiusKm: radiusKm(this.gv.locsetting.range) } as const;
    const loaded = await this.load(forCustomers({ collection: shopsPath }).map(query => listNearby(this.db, query, circle)));
    // A failed load also leaves the list empty, but it does not count as "none around".
    if (loaded && !this.list.length) this.noneAround();
  }

  typeKeyword(text: string) {
    this.searchStr = text;
    // Shown as loading during the pause already. Releasing "shops" keeps a load for the earlier
    // text from filling the list meanwhile.
    this.loading = true;
    this.held.release('shops');
    this.held.after('keywordPause', TYPING_PAUSE_MS, () => void this.searchlist());
  }

  async searchlist() {
    const searches = searchesOfCustomers(this.searchStr);
    // Text that yields no searches falls back to the shops around the place.
    await (searches.length ? this.load(searches.map(each => this.db.list(each))) : this.getlist());
  }

  /** Only the newest load counts. */
  private async load(readings: Promise<Doc<Shop>[]>[]) {
    this.loading = true;
    this.loadFailed = false;
    const found = await this.held.latest('shops', Promise.all(readings)).catch(error => console.warn('The shops were not read.', error));
    // Several queries may return the same shop, so they are merged by id. After a failure `found`
    // is undefined and the map is empty.
    const shops = new Map(found?.flat().map(shop => [shop.id, shop]));
    this.list = listedShops([...shops.values()], this.place.point, new Date());
    this.loading = false;
    this.loadFailed = !found;
    return !!found;
  }
}
