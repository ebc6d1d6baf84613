import { deviceKeys } from '#app';
import { keepWatchingDoc } from '#platform';
import { type Docket, followOrders } from '#pos/orders';
import { categoriesOf, isEqual, OrderState, type Shop, shopPath } from '#records';
import { countfunc, dishOf, isInChip, isValidOrder, type KdsDocket, type KdsLine, matchCategory, openLines } from './dockets/kds-docket';
import { readLocalHistory } from './history/local-history';
import { refreshHistoryState, setKdsHistory } from './history/shop-history';
import type { KdsPage } from './kds.page';
import { optionsOf } from './setting/options';
import { restoreStation, takeStation } from './station/stations';

/** Ready orders are not shown; the history follows their state. */
const watchDocketState = [OrderState.preparing, OrderState.ready, OrderState.cancelled];
const RELOAD_PAUSE_MS = 5000;

/** A card, or with a line a row of item control. */
export interface Shown {
  key: string;
  docket: KdsDocket;
  line?: KdsLine;
  /** The docket's position in the station's list, hidden ones counted. */
  position: number;
}

/** Loads the options and the station. They then stay until the next load, whatever other devices save. */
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

/** Printers, the reset hour and the shop's own categories are always the present ones. */
function followShop(page: KdsPage, shop: Shop) {
  const before = page.shop;
  page.shop = shop;
  if (page.loading_getdata) return;
  if (before.resettime !== shop.resettime || !isEqual(categoriesOf(before), categoriesOf(shop)))
    takeStation(page, page.station.name, page.station.setup);
}

/** Shows the day's orders as the present station and options have it. */
export function watchNewOrder(page: KdsPage) {
  const { held, shopkey } = page;
  const resettime = page.shop.resettime ?? 0;
  page.steady.isHeld = false;
  redraw(page);
  // Opened again for nothing, the feed could come back empty on a device without a connection.
  if (page.feedSubject === `${shopkey}/${resettime}`) {
    page.lastorderlength = page.orders.length;
    return;
  }
  page.feedSubject = `${shopkey}/${resettime}`;
  held.open('day', () =>
    page.runningDay.follow(resettime, day => {
      page.nextResetTime = day.end.getTime();
      held.open('orders', () =>
        followOrders(
          page.db,
          { shopkey, day, states: watchDocketState },
          {
            next: ({ dockets, added, changed, fromCache }) => {
              snapworks(page, dockets);
              if (!fromCache) for (const order of [...added, ...changed]) refreshHistoryState(page, order);
            },
            live: isLive => page.connection.note('orders', isLive),
          },
        ),
      );
    }),
  );
}

function snapworks(page: KdsPage, dockets: Docket[]) {
  page.list.dockets = dockets;
  page.hasOrders = true;
  redraw(page);
  if (page.options.kdssound && page.orders.length > page.lastorderlength) page.sound.play();
  page.lastorderlength = page.orders.length;
}

export function redraw(page: KdsPage) {
  const { station, options, selectedcat, duplicateFilter } = page;
  page.orders = page.list.build(station, options);
  ({ allcount: page.allcount, chips: page.chips } = countfunc(page.orders, station.activeCate, options.itemcontrol));

  const shown = page.orders.flatMap((docket, position): Shown[] => {
    if (!options.itemcontrol)
      return isValidOrder(docket) && matchCategory(docket, selectedcat) ? [{ key: docket.orderkey, docket, position }] : [];
    return openLines(docket)
      .filter(line => isInChip(line.category, selectedcat) && (!duplicateFilter || dishOf(line) === duplicateFilter))
      .map(line => ({ key: `${docket.orderkey}/${line.lineId}`, docket, line, position }));
  });
  page.steady.arrange(shown, performance.now());
}

export function reload(page: KdsPage) {
  const left = (page.lastReload ?? 0) + RELOAD_PAUSE_MS - Date.now();
  if (left > 0) return page.presentToast(`Please retry in ${Math.ceil(left / 1000)}s`);
  page.lastReload = Date.now();
  getdata(page);
}
