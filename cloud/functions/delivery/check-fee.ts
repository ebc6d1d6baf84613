import { deliveriesPath, type DeliveryJob, deliveryPath, DeliveryStatus, feeFor } from '#records';
import { pointText } from '#records/geo';
import type { Trigger } from '../function';

/** Dollars. The way is not the same at every moment. */
const TOLERANCE = 0.5;

/**
 * Corrects the fee that the driver's phone has written and the platform pays. The access rules know only the straight way, and leave room
 * for half as much again.
 */
export const checkFee: Trigger<DeliveryJob> = {
  collection: deliveriesPath,
  async changed({ id, before, after }, { documents, maps }) {
    const { status, delivery: driver, shop_position: shop, customer_position: door } = after;
    if (before.status !== DeliveryStatus.open || status !== DeliveryStatus.accepted || !driver || !shop || !door) return;
    const { routes } = await maps.directions({ origin: pointText(shop.geopoint), destination: pointText(door.geopoint) });
    const way = routes.at(0)?.legs.at(-1);
    if (!way || driver.earning <= feeFor(way.distance.value) + TOLERANCE) return;
    await documents.transaction(async transaction => {
      const job = await transaction.get(deliveryPath(id));
      if (job?.delivery?.uid === driver.uid) transaction.update(deliveryPath(id), { 'delivery.earning': feeFor(way.distance.value) });
    });
  },
};
