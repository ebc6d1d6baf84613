import { isDeepStrictEqual } from 'node:util';
import {
  collectionPath,
  dateAfter,
  DAY_MS,
  dayNames,
  docIn,
  HOUR_MS,
  isDoorOpen,
  momentOf,
  type Order,
  orderPath,
  ordersPath,
  OrderState,
  type Shop,
  shopClock,
  shopPath,
  shopsPath,
  ShopStatus,
  toDate,
  twoDigits,
  wallClock,
  withZone,
} from '#records';
import { bookingNow, bookingText } from '#records/bookings';
import { runningDate } from '#records/waitlist';
import { isId } from '../../../input';
import type { Documents } from '../../documents';
import type { Job, Trigger } from '../../function';
import { oneByOne } from '../../one-by-one';
import { tellStaff } from '../../tell-staff';

/** An order that is wanted on a later day than the one on whose board it stands. */
export interface LaterPickup {
  /** Milliseconds. */
  pickupAt: number;
  /** As its shop is told on that day, and reads perhaps much later: "#123456 on Fri 6 Apr, 12:30 pm (ordered on Thu)". */
  text: string;
}

export const laterPickupsPath = collectionPath<LaterPickup & { shopkey: string }>('server/orders/pickups');

/** The cart offers a week. */
const FARTHEST_MS = 8 * DAY_MS;

/** However the order came in: staff key them in too, and phones write their own when no function answers. */
export const notePickup: Trigger<Order> = {
  collection: ordersPath,
  async created({ id, after }, { documents }) {
    const shopkey = after.detail?.shopkey;
    if (!after.orderinfo?.wantedAt || !isId(shopkey)) return;
    const later = laterPickupOf(after, (await documents.get(shopPath(shopkey))) ?? {});
    if (later) await documents.set(docIn(laterPickupsPath, id), { ...later, shopkey });
  },
};

/** Nothing for a time of today, when the board still has the order. */
function laterPickupOf({ orderinfo: { wantedAt = '', orderdate, orderno, pickup } }: Order, shop: Shop): LaterPickup | undefined {
  const ordered = toDate(orderdate);
  // A phone may have written anything there.
  if (!ordered || Number.isNaN(Date.parse(`${wantedAt}Z`))) return undefined;
  const pickupAt = Number(momentOf(withZone(shop), wantedAt));
  if (pickupAt > Number(ordered) + FARTHEST_MS) return undefined;
  // A shop without a time zone may be in Perth, where it is still today.
  const day = runningDate(withZone(shop, 'Australia/Perth'), ordered);
  if (wantedAt < `${dateAfter(day, 1)}T${twoDigits(Number(shop.resettime) || 0)}`) return undefined;
  const time = bookingText(bookingNow(withZone(shop), new Date(pickupAt)));
  const how = pickup === 'dinein' ? 'dine-in, ' : '';
  return { pickupAt, text: `#${orderno} on ${time} (${how}ordered on ${dayNames[wallClock(`${day}T00:00`).weekday]})` };
}

/** In one commit, which deletes them. */
const MOST_AT_ONCE = 400;
const MOST_UNPAID = 20;

/** Tells the shop an hour ahead. Boards and kitchens show the orders of the running day, so nobody would cook it. */
export const announcePickups: Job = {
  schedule: { everyMinutes: 10 },
  async run({ documents, now }) {
    const where = [['pickupAt', '<=', Number(now) + HOUR_MS] as const];
    const next = () => documents.list({ collection: laterPickupsPath, where, limit: MOST_AT_ONCE });
    for (let due = await next(); due.length; due = await next()) {
      const shops = [...new Set(due.map(({ data }) => data.shopkey))].map(id => ({ id }));
      await oneByOne(shops, ({ id }) => {
        const own = due.filter(({ data }) => data.shopkey === id);
        return announce(id, own, documents, wanted => `To be picked up, and on the boards of earlier days: ${wanted}.`);
      });
      await documents.batch(batch => due.forEach(({ id }) => batch.delete(docIn(laterPickupsPath, id))));
    }
  },
};

const isClosedAt = ({ status, openhours, ...shop }: Shop, moment: Date) =>
  status === ShopStatus.temporarilyClosed || !isDoorOpen(openhours, shopClock(withZone(shop), moment));

/** Tells a shop at once whom it has closed for: on the day itself, nobody is there to read it. */
export const pickupsOfClosedShop: Trigger<Shop> = {
  collection: shopsPath,
  async changed({ id, before, after }, { documents }) {
    if (before.status === after.status && isDeepStrictEqual(before.openhours, after.openhours)) return;
    const ahead = await documents.list({ collection: laterPickupsPath, where: [['shopkey', '==', id]] });
    const missed = ahead.filter(({ data }) => {
      const time = new Date(data.pickupAt);
      return isClosedAt(after, time) && !isClosedAt(before, time);
    });
    await announce(
      id,
      missed,
      documents,
      wanted => `You are closed when these are to be picked up: ${wanted}. Please call, or refund them.`,
    );
  },
};

/** In one message, as anybody can order hundreds for the same hour. What cards have paid for is all named, and comes first. */
async function announce(
  shopkey: string,
  pickups: { id: string; data: LaterPickup }[],
  documents: Documents,
  messageOn: (wanted: string) => string,
) {
  const [paid, unpaid]: string[][] = [[], []];
  for (const { id, data } of pickups) {
    const order = await documents.get(orderPath(id));
    if (order?.detail.shopkey !== shopkey || order.detail.state === OrderState.cancelled) continue;
    // Its customer may have fetched it early. But some shops mark orders as done as they come in.
    const text = order.detail.state === OrderState.done ? data.text.replace(/\)$/, ', marked as done)') : data.text;
    (order.orderinfo.charged ? paid : unpaid).push(text);
  }
  const more = unpaid.splice(MOST_UNPAID).length;
  const wanted = [...paid, ...unpaid];
  if (!wanted.length) return;
  const message = messageOn(`${wanted.join(', ')}${more ? ` and ${more} more` : ''}`);
  await tellStaff(documents, shopkey, `pickup-${pickups[0].id}`, message);
}
