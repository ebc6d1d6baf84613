import { deliveriesPath, type DeliveryJob, deliveryPath, DeliveryStatus, earningOf, feeFor } from '#records';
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

/** Refunds may take from his fee, and he may still be on his way. */
export const feeLowered: Trigger<DeliveryJob> = {
  collection: deliveriesPath,
  async changed({ before, after }, { push }) {
    const { delivery: driver, charged, order } = after;
    const [was, is] = [before, after].map(earningOf);
    if (!driver || driver.uid !== before.delivery?.uid || charged?.refunded === before.charged?.refunded || is >= was) return;
    const body = `The customer has got money back. You get $${is.toFixed(2)} for this delivery, not $${was.toFixed(2)}.`;
    await push.send(driver.uid, { title: `#${order.orderno}`, body, sound: 'default', data: {} });
  },
};
