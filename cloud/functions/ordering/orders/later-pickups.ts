import {
  clockTime,
  collectionPath,
  DAY_MS,
  dayNames,
  docIn,
  HOUR_MS,
  orderPath,
  OrderState,
  type Shop,
  shopDate,
  wallClock,
} from '#records';
import { runningDate, runningDay } from '#records/waitlist';
import { tellStaff } from '../../pos/tenders/checks';
import type { Job } from '../../function';

/** An order that is wanted on a later day than the one on whose board it stands. */
export interface LaterPickup {
  /** Milliseconds. */
  pickupAt: number;
  /** What its shop is told on that day. */
  message: string;
}

export const laterPickupsPath = collectionPath<LaterPickup & { shopkey: string }>('server/orders/pickups');

/** The cart offers a week. */
const FARTHEST_MS = 8 * DAY_MS;

/** Nothing for a time of today, when the board still has the order. */
export function laterPickupOf(pickupAt: unknown, orderno: string, shop: Shop, now: Date): LaterPickup | undefined {
  if (typeof pickupAt !== 'number' || pickupAt < Number(runningDay(shop, now).end) || pickupAt > Number(now) + FARTHEST_MS)
    return undefined;
  const time = clockTime(shopDate(shop, new Date(pickupAt)));
  const day = dayNames[wallClock(`${runningDate(shop, now)}T00:00`).weekday];
  return { pickupAt, message: `#${orderno} is wanted at ${time} today. It was ordered on ${day}, and stands on the board of that day.` };
}

/** Tells the shop an hour ahead. Boards and kitchens show the orders of the running day, so nobody would cook it. */
export const announcePickups: Job = {
  schedule: { everyMinutes: 10 },
  async run({ documents, now }) {
    const where = [['pickupAt', '<=', Number(now) + HOUR_MS] as const];
    for (const { id } of await documents.list({ collection: laterPickupsPath, where, limit: 500 }))
      await documents.transaction(async transaction => {
        const path = docIn(laterPickupsPath, id);
        const [pickup, order] = await Promise.all([transaction.get(path), transaction.get(orderPath(id))]);
        transaction.delete(path);
        if (!pickup || order?.detail.shopkey !== pickup.shopkey || order.detail.state === OrderState.cancelled) return;
        tellStaff(transaction, pickup.shopkey, `pickup-${id}`, pickup.message);
      });
  },
};
