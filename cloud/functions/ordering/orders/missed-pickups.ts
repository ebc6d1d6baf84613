import { isDeepStrictEqual } from 'node:util';
import {
  DAY_MS,
  dayNames,
  isDoorOpen,
  type Order,
  OrderState,
  ordersWantedOn,
  type Shop,
  shopClock,
  shopsPath,
  ShopStatus,
  toDate,
  wallClock,
  wantedTime,
  withZone,
} from '#records';
import { bookingNow, bookingText } from '#records/bookings';
import { runningDate } from '#records/waitlist';
import type { Trigger } from '../../function';
import { isForLaterDay } from '../../later-day';
import { tellStaff } from '../../tell-staff';

/** The cart offers a week. */
const FARTHEST_MS = 8 * DAY_MS;
const MOST_UNPAID = 20;

const isClosedAt = ({ status, openhours, ...shop }: Shop, moment: Date) =>
  status === ShopStatus.temporarilyClosed || !isDoorOpen(openhours, shopClock(withZone(shop), moment));

/** Tells a shop at once whom it has closed for on later days: on the day itself, nobody is there to read it. */
export const pickupsOfClosedShop: Trigger<Shop> = {
  collection: shopsPath,
  async changed({ id, before, after }, { documents, now }) {
    if (before.status === after.status && isDeepStrictEqual(before.openhours, after.openhours)) return;
    const shop = withZone(after);
    const ahead = await documents.list(ordersWantedOn(id, { start: now, end: new Date(now.getTime() + FARTHEST_MS) }, shop));
    const missed = ahead.filter(({ data }) => {
      const time = wantedTime(data, shop)!;
      return (
        data.detail.state !== OrderState.cancelled &&
        isForLaterDay(data, after, now) &&
        isClosedAt(after, time) &&
        !isClosedAt(before, time)
      );
    });
    if (!missed.length) return;
    const wanted = namesOf(
      missed.map(({ data }) => data),
      shop,
    );
    const message = `You are closed when these are to be picked up: ${wanted}. Please call, or refund them.`;
    await tellStaff(documents, id, `pickup-${missed[0].id}`, message);
  },
};

/** Anybody can order hundreds for the same hour. What cards have paid for is all named, and comes first. */
function namesOf(orders: Order[], shop: Shop): string {
  const [paid, unpaid] = [true, false].map(isPaid => orders.filter(({ orderinfo }) => !!orderinfo.charged === isPaid));
  const more = unpaid.splice(MOST_UNPAID).length;
  return `${[...paid, ...unpaid].map(order => nameOf(order, shop)).join(', ')}${more ? ` and ${more} more` : ''}`;
}

/** As it is read perhaps much later: "#123456 on Fri 6 Apr, 12:30 pm (ordered on Thu)". */
function nameOf(order: Order, shop: Shop): string {
  const { orderno, pickup, orderdate } = order.orderinfo;
  const ordered = dayNames[wallClock(`${runningDate(shop, toDate(orderdate))}T00:00`).weekday];
  // Its customer may have fetched it early. But some shops mark orders as done as they come in.
  const done = order.detail.state === OrderState.done ? ', marked as done' : '';
  const time = bookingText(bookingNow(shop, wantedTime(order, shop)!));
  return `#${orderno} on ${time} (${pickup === 'dinein' ? 'dine-in, ' : ''}ordered on ${ordered}${done})`;
}
