import { deliveriesPath, type DeliveryJob, deliveryPath, DeliveryStatus, HOUR_MS, orderPath, OrderState, toDate } from '#records';
import type { Job } from '../function';
import { askForRefund } from '../pos/tenders/checks';

/** Later nobody expects the food any more, and the shop's board may have left the order's day. */
const LONGEST_WAIT_MS = 2 * HOUR_MS;
/** The driver may have accepted it late, and the kitchen may be slow. */
const LONGEST_WAY_MS = 3 * HOUR_MS;

/**
 * Takes deliveries for which no driver comes off the drivers' screens, also those of drivers who have accepted and vanished, and tells their
 * shops that a customer may wait for the money.
 */
export const endUnclaimed: Job = {
  schedule: { everyMinutes: 10 },
  async run({ documents, now }) {
    const longAgo = (ms: number) => new Date(now.getTime() - ms);
    const isUnclaimed = ({ status, createdDate }: DeliveryJob) =>
      status === DeliveryStatus.open || (status === DeliveryStatus.accepted && toDate(createdDate) <= longAgo(LONGEST_WAY_MS));
    const waiting = await documents.list({
      collection: deliveriesPath,
      where: [
        ['status', 'in', [DeliveryStatus.open, DeliveryStatus.accepted]],
        ['createdDate', '<=', longAgo(LONGEST_WAIT_MS)],
      ],
      orderBy: [['createdDate', 'desc']],
      limit: 500,
    });
    for (const { id, data } of waiting)
      if (isUnclaimed(data))
        await documents.transaction(async transaction => {
          const [job, order] = await Promise.all([transaction.get(deliveryPath(id)), transaction.get(orderPath(id))]);
          if (!job || !isUnclaimed(job)) return;
          transaction.update(deliveryPath(id), { status: DeliveryStatus.cancelled, delivery: null });
          if (!job.shop || !order || order.detail.state === OrderState.cancelled) return;
          // Done may mean that the shop has brought it, and at some shops only that it is cooked.
          const message = `No driver has come for the delivery of #${job.order.orderno}. If nobody else has brought it, please cancel and refund it.`;
          askForRefund(transaction, job.shop.shopkey, id, message);
        });
  },
};
