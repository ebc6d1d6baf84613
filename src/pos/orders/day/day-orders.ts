import { type Database, type Doc, keepWatching, type Release } from '#platform';
import {
  type BusinessDay,
  type Condition,
  dayMoment,
  type Order,
  ordersPath,
  ordersWantedOn,
  type OrderState,
  type Query,
  type Shop,
  toDate,
} from '#records';
import { type Docket, docketOf } from './docket';

export interface OrdersWanted {
  /** Null for the orders of every shop, which only the platform's staff may read. */
  shopkey: string | null;
  day: BusinessDay;
  /** Only the orders that have not left the board. */
  ongoingOnly?: boolean;
  /** Only the orders of this table. */
  table?: number;
  /** Only the orders in these states. */
  states?: readonly OrderState[];
  /** With it, also the orders that guests have placed earlier for this day. Those of the day that are for a later one are among them anyway. */
  shop?: Shop;
}

export interface DayOrders {
  /** Oldest first. An order that has neither changed nor moved up is the same object as in the result before. */
  dockets: Docket[];
  /** Those that were in no result before, those that have changed, and those that have gone. */
  added: Docket[];
  changed: Docket[];
  removed: Docket[];
  /** The server has not confirmed this state: it is what the device knows. */
  fromCache: boolean;
}

export interface DayFollower {
  next(orders: DayOrders): void;
  /** False without a connection and while the server refuses the query, which is then tried again and again. */
  live?(isLive: boolean): void;
  failed?(error: Error): void;
}

const END_OF_TIME = new Date('9999-01-01');

export function ordersOfDay({ shopkey, day, ongoingOnly, table, states }: OrdersWanted): Query<Order> {
  const where: Condition<Order>[] = [['orderinfo.orderdate', '>', day.start]];
  // The running day is open: on a device whose clock is slow, it is over before its last orders come.
  if (day.end <= new Date()) where.push(['orderinfo.orderdate', '<', day.end]);
  if (ongoingOnly) where.unshift(['detail.processdone', '==', null]);
  if (table !== undefined) where.unshift(['detail.tableno', '==', table]);
  if (states) where.unshift(['detail.state', 'in', states]);
  if (shopkey) where.unshift(['detail.shopkey', '==', shopkey]);
  return { collection: ordersPath, where, orderBy: ['orderinfo.orderdate'] };
}

/**
 * An order gets its date from the server, so until it is there it lies in no day. On the device such a date sorts behind all
 * real ones: this query finds exactly the orders that wait to be sent, and costs the server nothing.
 */
const unsentOrders = (shopkey: string): Query<Order> => ({
  collection: ordersPath,
  where: [['detail.shopkey', '==', shopkey]],
  orderBy: ['orderinfo.orderdate'],
  startAfter: [END_OF_TIME],
});

/** Follows the orders of a business day for good, together with those that this device has not been able to send yet. */
export function followOrders(db: Database, wanted: OrdersWanted, follower: DayFollower): Release {
  const { shopkey, day, ongoingOnly, table, states, shop } = wanted;
  let known = new Map<string, { order: Order; docket: Docket }>();
  let stored: Doc<Order>[] | undefined;
  let ahead: Doc<Order>[] = [];
  let unsent: Doc<Order>[] = [];
  let fromCache = true;

  const isMeant = ({ data: { detail } }: Doc<Order>) =>
    (!states || states.includes(detail.state)) && (table === undefined || detail.tableno === table) && !(ongoingOnly && detail.processdone);
  const isIn = (moment: Date | undefined) => !!moment && moment >= day.start && moment < day.end;
  const placedAt = ({ data }: Doc<Order>) => toDate(data.orderinfo.orderdate);

  const tell = () => {
    if (!stored) return;
    const before = known;
    const result: DayOrders = { dockets: [], added: [], changed: [], removed: [], fromCache };
    known = new Map();
    const sent = [...ahead, ...stored];
    for (const [position, { id, data }] of [...sent, ...unsent].entries()) {
      if (known.has(id)) continue;
      const index = known.size + 1;
      const last = before.get(id);
      let docket: Docket;
      if (last?.order === data) docket = last.docket.index === index ? last.docket : { ...last.docket, index };
      else {
        docket = { ...docketOf(id, data, index), ...(position >= sent.length && { pending: true }) };
        (last ? result.changed : result.added).push(docket);
      }
      known.set(id, { order: data, docket });
      result.dockets.push(docket);
    }
    for (const [id, { docket }] of before) if (!known.has(id)) result.removed.push(docket);
    follower.next(result);
  };

  // The day is opened first and so hears first: an order that gets through is in it before it leaves the unsent ones.
  const releaseDay = keepWatching(db, ordersOfDay(wanted), {
    next: result => {
      stored = result.docs;
      fromCache = result.fromCache;
      tell();
    },
    live: isLive => follower.live?.(isLive),
    failed: error => follower.failed?.(error),
  });
  if (!shopkey) return releaseDay;

  const releaseUnsent = keepWatching(db, unsentOrders(shopkey), {
    next: ({ docs, pending }) => {
      const had = unsent.length;
      unsent = pending ? docs.filter(doc => isMeant(doc) && isIn(placedAt(doc))) : [];
      if (had || unsent.length) tell();
    },
  });
  const releaseAhead =
    shop &&
    keepWatching(db, ordersWantedOn(shopkey, day, shop), {
      next: ({ docs }) => {
        const had = ahead.length;
        ahead = docs
          .filter(doc => isMeant(doc) && !isIn(placedAt(doc)) && isIn(dayMoment(doc.data, shop)))
          .sort((a, b) => Number(placedAt(a)) - Number(placedAt(b)));
        if (had || ahead.length) tell();
      },
    });
  return () => {
    releaseDay();
    releaseUnsent();
    releaseAhead?.();
  };
}
