import {
  DAY_MS,
  deliveriesPath,
  deliveryPath,
  DeliveryStatus,
  HOUR_MS,
  openNow,
  orderPath,
  OrderState,
  type Shop,
  shopClock,
  shopPath,
  toDate,
  withZone,
} from '#records';
import type { Job } from '../function';
import { oneByOne } from '../one-by-one';
import { askWhoBroughtIt, noDriverText } from './end-job';
import { driverText } from './given-up';

/** Later nobody expects the food any more, and the shop's board may have left the order's day. */
const LONGEST_WAIT_MS = 2 * HOUR_MS;
/** Staff may stay on after closing time for a driver who is about to come. */
const LONGEST_STAY_MS = HOUR_MS / 2;
/** The driver may have accepted it late, and the kitchen may be slow. */
const LONGEST_WAY_MS = 3 * HOUR_MS;

/** The shop was open when the order came, and its staff have gone home. */
function hasClosed(shop: Shop | undefined, placed: Date, now: Date) {
  const isOpen = (moment: Date) => !!shop && openNow(shop.openhours, shopClock(withZone(shop), moment)).open;
  return isOpen(placed) && !isOpen(new Date(now.getTime() - LONGEST_STAY_MS)) && !isOpen(now);
}

/**
 * Takes deliveries that no driver has accepted in time off the drivers' screens, and tells their shops that a customer may wait for the
 * money. One that was accepted stays: its driver may have brought it, and his phone be flat.
 */
export const endUnclaimed: Job = {
  schedule: { everyMinutes: 10 },
  async run({ documents, now }) {
    const longAgo = (ms: number) => new Date(now.getTime() - ms);
    const waiting = await documents.list({
      collection: deliveriesPath,
      where: [
        ['status', 'in', [DeliveryStatus.open, DeliveryStatus.accepted]],
        ['createdDate', '<=', longAgo(LONGEST_STAY_MS)],
        ['createdDate', '>', longAgo(7 * DAY_MS)],
      ],
      orderBy: [['createdDate', 'desc']],
    });
    await oneByOne(waiting, async ({ id, data }) => {
      const { status, delivery } = data;
      const isOpen = status === DeliveryStatus.open;
      const placed = toDate(data.createdDate);
      if (!isOpen && (data.isMissed || placed > longAgo(LONGEST_WAY_MS))) return;
      const isYoung = isOpen && placed > longAgo(LONGEST_WAIT_MS);
      if (isYoung && !(data.shop && hasClosed(await documents.get(shopPath(data.shop.shopkey)), placed, now))) return;
      const who = delivery && (await driverText(documents, delivery.uid));
      await documents.transaction(async transaction => {
        const [job, order] = await Promise.all([transaction.get(deliveryPath(id)), transaction.get(orderPath(id))]);
        if (job?.status !== status || job.delivery?.uid !== delivery?.uid) return;
        transaction.update(deliveryPath(id), isOpen ? { status: DeliveryStatus.cancelled } : { isMissed: true });
        if (!job.shop || !order || order.detail.state === OrderState.cancelled) return;
        const { orderno } = job.order;
        const why = who ? `The driver (${who}) has not reported the pick-up of #${orderno}. Please ask him.` : noDriverText(orderno);
        askWhoBroughtIt(transaction, job.shop.shopkey, id, why);
      });
    });
  },
};
