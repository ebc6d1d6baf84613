/*
 * Opens the listener for one business day's orders and turns its answers into the dockets that the
 * board shows. getdata settles the day and opens the listener, whose answers come back through the
 * board to snapworks and from there to takeDockets. takeDockets passes them through the board's
 * marked dockets, keeps one driver listener per delivery that needs it, and then tells the rest of
 * the board.
 */
import { keepWatching } from '#platform';
import { type DayOrders, type Docket, followOrders } from '#pos/orders';
import { businessDay, businessDayOn, deliveriesPath } from '#records';
import type { Board } from '../../board';
import { isWaitingCustomerOrder } from '../alerts/new-orders';
import { PAGE_SIZE } from '../board-state';
import { needsDriver } from '../docket/card-rules';
import * as events from '../events';

export function getdata(board: Board, dayStart: Date) {
  // Only null or undefined falls through to the user's own shop. An empty key passes the check
  // below and goes into the query as null.
  const shopkey = board.shoptofilter ?? board.gv.user?.shopkey;
  if (shopkey == null) return;
  const day = businessDayOn(dayStart, board.resettime);
  board.finalStart = day.start;
  board.finalEnd = day.end;
  board.isToday = day.end.getTime() === businessDay(new Date(), board.resettime).end.getTime();
  board.getDateString(day.start);

  // The same day opened again keeps its dockets, so that nothing flickers and no order rings twice.
  const subject = `${shopkey}/${day.start.getTime()}`;
  if (board.dockets.subject !== subject) {
    board.dockets.subject = subject;
    board.loadCount = PAGE_SIZE;
    board.payArr = [];
    // Emptying the board this way, and not by hand, also releases the driver listeners of the
    // dockets that leave with the old day.
    takeDockets(board, { dockets: [], changed: [], fromCache: true });
    board.loading = true;
  }
  board.held.open('orders', () =>
    followOrders(
      board.db,
      { shopkey: shopkey || null, day, ongoingOnly: board.showOngoingorder },
      {
        next: result => board.snapworks(result),
        live: isLive => board.connection.note('orders', isLive),
        failed: () => (board.loading = false),
      },
    ),
  );
  events.dayOpened(board);
}

export function snapworks(board: Board, result: DayOrders) {
  board.loading = false;
  takeDockets(board, result);
}

function takeDockets(board: Board, { dockets, changed, fromCache }: Pick<DayOrders, 'dockets' | 'changed' | 'fromCache'>) {
  const { added, removed } = board.dockets.take(dockets);
  board.data = board.dockets.newestFirst();
  board.customerorder_count.total = dockets.filter(isWaitingCustomerOrder).length;

  for (const docket of removed) board.held.release(driverOf(docket));
  // A docket may be in both lists, as followDriver leaves a listener alone that is already held.
  for (const docket of [...added, ...changed]) if (needsDriver(docket)) followDriver(board, docket);
  events.ordersChanged(board, { dockets, added, changed, removed, fromCache });
}

/**
 * Opening, looking up and releasing must all arrive at the same name, so it rests on the order's
 * key alone and not on anything that changes with the order.
 */
const driverOf = ({ orderkey }: Docket) => `driver of ${orderkey}`;

function followDriver(board: Board, docket: Docket) {
  if (board.held.has(driverOf(docket))) return;
  board.held.open(driverOf(docket), () =>
    keepWatching(
      board.db,
      {
        collection: deliveriesPath,
        where: [
          ['shop.shopkey', '==', docket.detail.shopkey],
          ['order.orderkey', '==', docket.orderkey],
        ],
      },
      { next: ({ docs }) => board.mark(docket, { deliverydata: docs.at(0)?.data.delivery ?? null }) },
    ),
  );
}
