import { deliveryPath, DeliveryStatus, type Order, ordersPath, OrderState } from '#records';
import type { Trigger } from '../function';

/**
 * Ends the job of an order that is cancelled, or voided before it was done. Here and not on the tills: one without a connection knows no
 * jobs. A driver who has delivered has earned the fee.
 */
export const endJob: Trigger<Order> = {
  collection: ordersPath,
  async changed({ id, before, after }, { documents }) {
    if (after.detail?.state !== OrderState.cancelled || before.detail?.state === OrderState.cancelled) return;
    if (after.orderinfo?.pickup !== 'delivery') return;
    await documents.transaction(async transaction => {
      const job = await transaction.get(deliveryPath(id));
      if (job && job.status !== DeliveryStatus.delivered)
        transaction.update(deliveryPath(id), { status: DeliveryStatus.cancelled, delivery: null });
    });
  },
};
