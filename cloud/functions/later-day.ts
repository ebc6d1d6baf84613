import { dayMoment, type Order, type Shop, withZone } from '#records';
import { runningDate } from '#records/waitlist';

/** Whether the guest wants the order on a later business day of its shop than the running one. */
export function isForLaterDay(order: Order, shop: Shop, now: Date): boolean {
  const zoned = withZone(shop);
  return runningDate(zoned, dayMoment(order, zoned) ?? now) > runningDate(zoned, now);
}
