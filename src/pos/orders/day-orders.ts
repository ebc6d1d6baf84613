import { Injectable, NgZone } from '@angular/core';
import { Database, type Doc, Held, keepWatching, type Release, Shell } from '#platform';
import { type BusinessDay, businessDay, type Condition, type Order, ordersPath, type Query, toDate } from '#records';

/** Timers stand still while a device sleeps, and know nothing of a clock that is set, so the time is looked at again. */
const LOOK_AT_CLOCK_MS = 60_000;

export interface WhichOrders {
  /** Null for every shop's, which only the platform's staff may read. */
  shopkey: string | null;
  resettime?: number | null;
  /** A day that stays. Without it the running day, and the next one from the reset hour on. */
  day?: BusinessDay;
  where?: Condition<Order>[];
}

export interface DayOrder extends Doc<Order> {
  /** This device has taken or changed it without a connection. An order that is new has an estimated `orderdate` until then. */
  pending: boolean;
}

export interface DayResult {
  day: BusinessDay;
  /** Oldest first. An order that did not change is the same object as in the result before. */
  orders: DayOrder[];
  /** Not in the result before; in a day's first result, all. An order taken without a connection is added once, not again when it arrives. */
  added: DayOrder[];
  changed: DayOrder[];
  removed: DayOrder[];
  /** The day's first result. */
  first: boolean;
  fromCache: boolean;
}

export interface DayFollower {
  next(result: DayResult): void;
  /** A day is being opened: at once, and at each reset hour. Drop the orders of the day before. */
  opening?(day: BusinessDay): void;
  /** False without a connection and after a failure, until the orders are current again. */
  live?(isLive: boolean): void;
}

/** The live orders of a business day, for the board, the kitchen and the pickup board. */
@Injectable({ providedIn: 'root' })
export class DayOrders {
  constructor(
    private readonly db: Database,
    private readonly shell: Shell,
    private readonly zone: NgZone,
  ) {}

  follow(which: WhichOrders, follower: DayFollower): Release {
    const held = new Held();
    let day = which.day ?? businessDay(new Date(), which.resettime);
    const open = () => {
      follower.opening?.(day);
      held.open('orders', () => followDay(this.db, which, day, follower));
    };
    const lookAtClock = () => {
      const running = businessDay(new Date(), which.resettime);
      const pause = Math.min(running.end.getTime() - Date.now(), LOOK_AT_CLOCK_MS);
      this.zone.runOutsideAngular(() => held.after('clock', pause, lookAtClock));
      if (running.start.getTime() === day.start.getTime()) return;
      day = running;
      this.zone.run(open);
    };
    open();
    if (!which.day) {
      lookAtClock();
      held.open('waking', () => this.shell.app.paused$.subscribe(paused => paused || lookAtClock()));
    }
    return () => held.releaseAll();
  }
}

function ordersOf({ shopkey, where = [] }: WhichOrders, { start, end }: BusinessDay): Query<Order> {
  const ofShop: Condition<Order>[] = shopkey === null ? [] : [['detail.shopkey', '==', shopkey]];
  // A date that the server has yet to give fails every condition, but sorts after all other dates. So a day that is not over
  // has a start and no end, and holds the orders that this device has not sent yet.
  const untilEnd: Condition<Order>[] = end.getTime() <= Date.now() ? [['orderinfo.orderdate', '<', end]] : [];
  return { collection: ordersPath, where: [...ofShop, ...where, ...untilEnd], orderBy: ['orderinfo.orderdate'], startAfter: [start] };
}

function followDay(db: Database, which: WhichOrders, day: BusinessDay, follower: DayFollower): Release {
  const unconfirmed = new Set<string>();
  let known: Map<string, DayOrder> | undefined;
  const isBeforeEnd = ({ data }: Doc<Order>) => (toDate(data.orderinfo.orderdate) ?? day.end) < day.end;

  return keepWatching(db, ordersOf(which, day), {
    live: isLive => follower.live?.(isLive),
    next: ({ docs, changes, fromCache }) => {
      for (const { id, pending } of changes) unconfirmed[pending ? 'add' : 'delete'](id);
      const before = known;
      const touched = new Set(changes.map(({ id }) => id));
      const orders = docs.filter(isBeforeEnd).map(({ id, data }): DayOrder => {
        const [old, pending] = [before?.get(id), fromCache && unconfirmed.has(id)];
        const isSame = old?.pending === pending && (!touched.has(id) || JSON.stringify(old.data) === JSON.stringify(data));
        return isSame ? old : { id, data, pending };
      });
      const now = (known = new Map(orders.map(order => [order.id, order])));
      follower.next({
        day,
        orders,
        added: orders.filter(({ id }) => !before?.has(id)),
        changed: orders.filter(order => (before?.get(order.id) ?? order) !== order),
        removed: [...(before?.values() ?? [])].filter(({ id }) => !now.has(id)),
        first: !before,
        fromCache,
      });
    },
  });
}
