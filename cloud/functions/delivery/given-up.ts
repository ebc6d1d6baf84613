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
    if (job?.status !== DeliveryStatus.open) return;
    transaction.update(deliveryPath(id), { 'customer.name': deleteField(), 'customer.contact': deleteField() });
    if (order?.detail.state === OrderState.new) transaction.update(orderPath(id), { 'detail.state': OrderState.awaitingDriver });
  });

/** The number is the one that he signs in with. The name is of his own writing, and could say that some order is paid. */
export async function driverText(documents: Documents, uid: string) {
  const { name, contact } = (await documents.get(userPath(uid))) ?? {};
  return [name?.replace(/[^\p{L} '-]/gu, '').slice(0, 30), contact].filter(Boolean).join(', ');
}

/** Tells the shop who has its food, when a driver gives a delivery up after the pick-up: the open job no longer names him. */
export const givenUp: Trigger<DeliveryJob> = {
  collection: deliveriesPath,
  async changed({ id, before, after }, { documents }) {
    const { delivery: driver, shop, order } = before;
    if (after.status !== DeliveryStatus.open || before.status === DeliveryStatus.open) return;
    await offerAgain(id, documents);
    if (!HAS_FOOD.includes(before.status) || !driver || !shop) return;
    const who = await driverText(documents, driver.uid);
    const message =
      `The driver (${who}) has picked up #${order.orderno} and then given up its delivery. ` +
      'Please ask him for the food: the customer still waits for it, and has paid.';
    await tellStaff(documents, shop.shopkey, `given-up-${id}`, message);
  },
};
