import { deliveriesPath, deliveryPath, DeliveryStatus, HOUR_MS, orderPath, OrderState } from '#records';
import type { Job } from '../function';
import { tellStaff } from '../pos/tenders/checks';

/** Later nobody expects the food any more, and the shop's board may have left the order's day. */
const LONGEST_WAIT_MS = 2 * HOUR_MS;

/** Takes deliveries for which no driver is found off the drivers' screens, and tells their shops that a customer waits for the money. */
export const endUnclaimed: Job = {
  schedule: { everyMinutes: 10 },
  async run({ documents, now }) {
    const unclaimed = await documents.list({
      collection: deliveriesPath,
      where: [
        ['status', '==', DeliveryStatus.open],
        ['createdDate', '<=', new Date(now.getTime() - LONGEST_WAIT_MS)],
      ],
      orderBy: [['createdDate', 'desc']],
      limit: 100,
    });
    for (const { id } of unclaimed)
      await documents.transaction(async transaction => {
        const [job, order] = await Promise.all([transaction.get(deliveryPath(id)), transaction.get(orderPath(id))]);
        if (job?.status !== DeliveryStatus.open) return;
        transaction.update(deliveryPath(id), { status: DeliveryStatus.cancelled });
        // What is done, the shop has brought itself.
        if (!job.shop || !order || order.detail.state <= OrderState.done) return;
        const message = `No driver has taken the delivery of #${job.order.orderno}. Please cancel and refund it: the customer still waits.`;
        tellStaff(transaction, job.shop.shopkey, `unclaimed-${id}`, message);
      });
  },
};
