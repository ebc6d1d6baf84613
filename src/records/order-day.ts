import { type BusinessDay, businessDay, LONGEST_COOKING_MS } from './business-day';
import { DAY_MS, HOUR_MS } from './durations';
import { type Order, type OrderInfo, ordersPath } from './order';
import type { Query } from './query';
import type { Shop } from './shop';
import { momentOf, shopClock } from './shop-clock';
import { type StoredTime, toDate } from './stamp';

interface Placed {
  orderinfo: Pick<OrderInfo, 'wantedAt'> & { orderdate?: StoredTime | null };
}
/** Of the order's own shop. A function gives it a zone first. */
type ShopHours = Pick<Shop, 'timeZoneId' | 'resettime'>;

/** The cart offers a week, but a phone may write anything. */
const FARTHEST_MS = 8 * DAY_MS;

/** When the guest wants it: at the time that he has chosen, or else as soon as it has come in. */
export function wantedTime({ orderinfo: { orderdate, wantedAt } }: Placed, shop: ShopHours): Date | undefined {
  const placed = toDate(orderdate);
  if (!placed || !wantedAt || Number.isNaN(Date.parse(`${wantedAt}Z`))) return placed;
  const chosen = momentOf(shop, wantedAt);
  return chosen > placed && Number(chosen) < Number(placed) + FARTHEST_MS ? chosen : placed;
}

/** Where the day turns at midnight, what is wanted soon after it is still the evening's work. */
const beforeMidnightMs = ({ resettime }: ShopHours) => (Number(resettime) ? 0 : LONGEST_COOKING_MS);

/** The moment by which an order belongs to a business day: that for which it is wanted, not that on which it came in. */
export function dayMoment(order: Placed, shop: ShopHours): Date | undefined {
  const [placed, wanted] = [toDate(order.orderinfo.orderdate), wantedTime(order, shop)];
  return placed && wanted && new Date(Math.max(Number(placed), Number(wanted) - beforeMidnightMs(shop)));
}

/** Whether its guest has asked for a later business day than that on which it came in. */
const isAhead = (order: Placed, shop: ShopHours) =>
  dayMoment(order, shop)! >= businessDay(toDate(order.orderinfo.orderdate)!, shop.resettime).end;

/** Whether an order is for another day than the one that ends then. On a device whose clock is slow, today's come in after that end too. */
export const isForLaterDay = (order: Placed, shop: ShopHours, dayEnd: Date) => dayMoment(order, shop)! >= dayEnd && isAhead(order, shop);

/** What was ordered ahead is begun that long before its guest comes. */
const BEGUN_BEFORE_MS = HOUR_MS / 2;

/** Since when kitchen and hall have an order to see to: it came in, or on a later day its time has come. */
export function waitsSince(order: Placed, shop: ShopHours): Date | undefined {
  const placed = toDate(order.orderinfo.orderdate);
  return placed && isAhead(order, shop) ? new Date(Math.max(Number(placed), Number(wantedTime(order, shop)) - BEGUN_BEFORE_MS)) : placed;
}

/** All that guests have ever ordered for a business day, whenever they did. `dayMoment` has the last word. */
export function ordersWantedOn(shopkey: string, { start, end }: BusinessDay, shop: ShopHours): Query<Order> {
  const textOf = (moment: Date) => shopClock(shop, new Date(Number(moment) + beforeMidnightMs(shop))).text.slice(0, 16);
  return {
    collection: ordersPath,
    where: [
      ['detail.shopkey', '==', shopkey],
      ['orderinfo.wantedAt', '>=', textOf(start)],
      ['orderinfo.wantedAt', '<', textOf(end)],
    ],
    orderBy: ['orderinfo.wantedAt'],
  };
}
