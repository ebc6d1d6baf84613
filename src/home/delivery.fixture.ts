/*
 * Supplies a driver and a builder of open delivery jobs for specs; a field passed to `jobOf`
 * replaces the default whole, nested objects included.
 */
import { type DeliveryJob, DeliveryStatus } from '#records';
import { stamp } from '#testing/records';

/**
 * Duration and distance are finished texts, while `earning` is a number.
 */
export const dev = { uid: 'dev', name: 'Dev Patel', contact: '+61400000005', duration: '8 mins', distance: '2.4 km', earning: 6.5 };

/** A job for Casey that waits for a driver. */
export const jobOf = (orderkey: string, fields: Partial<DeliveryJob> = {}): DeliveryJob => ({
  shop: { shopkey: 'cafe1' },
  customer: { uid: 'casey', address: '7 Arthur St' },
  customer_position: null,
  shop_position: null,
  order: { orderkey, orderno: orderkey, menus: [], deliveryfee: 5 },
  status: DeliveryStatus.open,
  createdDate: stamp(),
  ...fields,
});
