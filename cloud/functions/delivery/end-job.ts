import { deliveryPath, DeliveryStatus, isVoided, type Order, ordersPath, OrderState } from '#records';
import type { Writer } from '../documents';
import type { Trigger } from '../function';
import { askForRefund } from '../pos/tenders/checks';

const HAS_DELIVERED: DeliveryStatus[] = [DeliveryStatus.delivered];
const HAS_FOOD = [...HAS_DELIVERED, DeliveryStatus.pickedUp, DeliveryStatus.onTheWay, DeliveryStatus.arriving];

const isCancelled = ({ detail }: Order) => detail?.state === OrderState.cancelled;
const isVoid = ({ detail }: Order) => isVoided(detail?.shopkey);

/** Done may mean that the shop has brought it, and at some shops only that it is cooked. */
export const askWhoBroughtIt = <Done>(writer: Writer<Done>, shopkey: string, id: string, why: string) =>
  askForRefund(writer, shopkey, id, `${why} If nobody has brought it, please cancel and refund it.`);

export const noDriverText = (orderno: string) => `No driver has taken the delivery of #${orderno}.`;

/**
 * Calls off the driver of an order that is cancelled or voided. Here and not on the tills: one without a connection knows no jobs. Whoever has
 * delivered has earned the fee. A void of what was done leaves a driver alone who has the food already: he brings it. What the shop hands over
 * while it still looks for a driver needs none any more, but the hall may only have carried the dishes to the counter.
 */
export const endJob: Trigger<Order> = {
  collection: ordersPath,
  async changed({ id, before, after }, { documents }) {
    const hasEnded = (isCancelled(after) && !isCancelled(before)) || (isVoid(after) && !isVoid(before));
    const isHandedOver = before.detail?.state === OrderState.ready && after.detail?.state === OrderState.done;
    if (!(hasEnded || isHandedOver) || after.orderinfo?.pickup !== 'delivery') return;
    await documents.transaction(async transaction => {
      const job = await transaction.get(deliveryPath(id));
      if (!job) return;
      const goesOn = isCancelled(after) ? HAS_DELIVERED : HAS_FOOD;
      if (hasEnded ? goesOn.includes(job.status) : job.status !== DeliveryStatus.open) return;
      transaction.update(deliveryPath(id), { status: DeliveryStatus.cancelled, delivery: null });
      if (!hasEnded && job.shop) askWhoBroughtIt(transaction, job.shop.shopkey, id, noDriverText(job.order.orderno));
    });
  },
};
