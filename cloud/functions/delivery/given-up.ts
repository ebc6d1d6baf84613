import { deliveriesPath, type DeliveryJob, deliveryPath, DeliveryStatus, orderPath, OrderState, userPath } from '#records';
import { deleteField, type Documents } from '../documents';
import type { Trigger } from '../function';
import { tellStaff } from '../pos/tenders/checks';

const HAS_FOOD: DeliveryStatus[] = [DeliveryStatus.pickedUp, DeliveryStatus.onTheWay, DeliveryStatus.arriving];

/**
 * Every driver sees the open jobs, but only the one who has accepted may know who the customer is. An order that its shop has not taken
 * yet waits for the next driver, or a tablet would have it cooked for nobody.
 */
const offerAgain = (id: string, documents: Documents) =>
  documents.transaction(async transaction => {
    const [job, order] = await Promise.all([transaction.get(deliveryPath(id)), transaction.get(orderPath(id))]);
    if (job?.status !== DeliveryStatus.open) return order;
    transaction.update(deliveryPath(id), { 'customer.name': deleteField(), 'customer.contact': deleteField() });
    if (order?.detail.state === OrderState.new) transaction.update(orderPath(id), { 'detail.state': OrderState.awaitingDriver });
    return order;
  });

/** The number is the one that he signs in with. The name is of his own writing, and could say that some order is paid. */
export async function driverText(documents: Documents, uid: string) {
  const { name, contact } = (await documents.get(userPath(uid))) ?? {};
  return [name?.replace(/[^\p{L} '-]/gu, '').slice(0, 30), contact].filter(Boolean).join(', ');
}

/**
 * Tells the shop who has its food, when a driver gives a delivery up after the pick-up: the open job no longer names him. He need not have
 * reported the pick-up, where the shop has marked its order as done.
 */
export const givenUp: Trigger<DeliveryJob> = {
  collection: deliveriesPath,
  async changed({ id, before, after }, { documents }) {
    const { delivery: driver, shop, order } = before;
    if (after.status !== DeliveryStatus.open || before.status === DeliveryStatus.open) return;
    const placed = await offerAgain(id, documents);
    const hasPickedUp = HAS_FOOD.includes(before.status);
    if (!(hasPickedUp || placed?.detail.state === OrderState.done) || !driver || !shop) return;
    const who = await driverText(documents, driver.uid);
    const what = hasPickedUp
      ? `has picked up #${order.orderno} and then given up its delivery. Please ask him for the food`
      : `has given up the delivery of #${order.orderno}, which is done. If you have handed it to him, please ask him for the food`;
    await tellStaff(
      documents,
      shop.shopkey,
      `given-up-${id}`,
      `The driver (${who}) ${what}: the customer still waits for it, and has paid.`,
    );
  },
};
