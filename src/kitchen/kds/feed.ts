import { type Docket, followOrders } from '#pos/orders/display';
import { OrderState } from '#records';
import { countfunc, dishOf, isInChip, isValidOrder, type KdsDocket, type KdsLine, matchCategory, openLines } from './dockets/kds-docket';
import { refreshHistoryState } from './history/shop-history';
import type { KdsPage } from './kds.page';

/** Ready orders are not shown; the history follows their state. */
const watchDocketState = [OrderState.preparing, OrderState.ready, OrderState.cancelled];

/** A card, or with a line a row of item control. */
export interface ShownDocket {
  key: string;
  docket: KdsDocket;
  line?: KdsLine;
  /** The docket's position in the station's list, hidden ones counted. */
  position: number;
}

/** Shows the day's orders as the present station and options have it. */
export function watchNewOrder(page: KdsPage) {
  const { held, shopkey } = page;
  const resettime = page.shop.resettime ?? 0;
  page.steady.isHeld = false;
  redraw(page);
  // Opened again for nothing, the feed could come back empty on a device without a connection.
  if (page.feedSubject === `${shopkey}/${resettime}`) {
    if (page.hasOrders) page.lastorderlength = page.orders.length;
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

  const shown = page.orders.flatMap((docket, position): ShownDocket[] => {
    if (!options.itemcontrol)
      return isValidOrder(docket) && matchCategory(docket, selectedcat) ? [{ key: docket.orderkey, docket, position }] : [];
    return openLines(docket)
      .filter(line => isInChip(line.category, selectedcat) && (!duplicateFilter || dishOf(line) === duplicateFilter))
      .map(line => ({ key: `${docket.orderkey}/${line.lineId}`, docket, line, position }));
  });
  page.steady.arrange(shown, performance.now());
}
