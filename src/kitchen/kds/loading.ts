import { deviceKeys } from '#app';
import { keepWatchingDoc } from '#platform';
import { categoriesOf, isEqual, type Shop, shopPath } from '#records';
import { watchNewOrder } from './feed';
import { readLocalHistory } from './history/local-history';
import { setKdsHistory } from './history/shop-history';
import type { KdsPage } from './kds.page';
import { optionsOf } from './setting/options';
import { takeOptions } from './setting/quick-options';
import { restoreStation } from './station/stations';

const RELOAD_PAUSE_MS = 5000;

/** Loads the options and the station. What other devices save of the station counts from the next load. */
export function getdata(page: KdsPage) {
  const { held, shopkey } = page;
  page.loading_getdata = true;
  page.feedSubject = undefined;
  if (!shopkey) return held.release('shop', 'station', 'day', 'orders', 'history');

  let isConfirmed = false;
  held.open('shop', () =>
    keepWatchingDoc(page.db, shopPath(shopkey), {
      next: (shop, { fromCache }) => {
        if (!shop) page.loading_getdata = false;
        else if (isConfirmed) followShop(page, shop);
        else void load(page, shop);
        isConfirmed ||= !fromCache;
      },
      live: isLive => page.connection.note('shop', isLive),
    }),
  );
  setKdsHistory(page);
}

async function load(page: KdsPage, shop: Shop) {
  page.shop = shop;
  page.options = optionsOf(shop.KDS_options);
  if (page.options.printAddlInfos) page.gv.printAddlInfos = true;
  await readLocalHistory(page);
  page.categoryListing = !!(await page.held.latest('listing', page.storage.get(deviceKeys.categoryListing)));
  await restoreStation(page);
  page.loading_getdata = false;
}

/** Printers, options, the reset hour and the shop's own categories are always the present ones. */
function followShop(page: KdsPage, shop: Shop) {
  const before = page.shop;
  page.shop = shop;
  if (page.loading_getdata) return;
  if (!isEqual(before.KDS_options, shop.KDS_options)) takeOptions(page, optionsOf(shop.KDS_options));
  // A renamed category is renamed in the stations too, and its dishes would stop coming to one that kept the old name.
  if (!isEqual(categoriesOf(before), categoriesOf(shop))) void restoreStation(page);
  else if (before.resettime !== shop.resettime) watchNewOrder(page);
}

export function reload(page: KdsPage) {
  const left = (page.lastReload ?? 0) + RELOAD_PAUSE_MS - Date.now();
  if (left > 0) return page.presentToast(`Please retry in ${Math.ceil(left / 1000)}s`);
  page.lastReload = Date.now();
  getdata(page);
}
