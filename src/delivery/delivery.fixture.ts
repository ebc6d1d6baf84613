import { positionAt } from '#platform/maps';
import type { DeliveryJob, OrderState } from '#records';
import { line, order, shop, stamp, user } from '#testing/records';

/** So many km north of the shop. */
export const north = (km: number) => ({ latitude: -27.47 + km / 111.2, longitude: 153.02 });

export const dev = { uid: 'dev', name: 'Dev', contact: '', duration: '9 mins', distance: '3.4 km', earning: 7.68 };

export const town = {
  'list/cafe1': shop(),
  'user/casey': user({ name: 'Casey' }),
  'user/dev': user({ name: 'Dev', driver: true }),
};

/** Casey's paid order, to be taken 2 km, and its job. */
export function delivery(id: string, state: OrderState, job: Partial<DeliveryJob> = {}) {
  const item = [line({ menuname: 'Bowl' }), line({ menuname: 'Bowl' })];
  return {
    [`order/${id}`]: order({
      shopkey: 'cafe1',
      state,
      item,
      paid: 'app-paid',
      orderinfo: { uid: 'casey', pickup: 'delivery', ordertotal: 40, piid: 'P' },
    }),
    [`delivery/${id}`]: {
      shop: { shopkey: 'cafe1', name: 'Test Cafe' },
      customer: { uid: 'casey', address: '7 Arthur Street' },
      shop_position: positionAt(north(0)),
      customer_position: positionAt(north(2)),
      order: { orderkey: id, orderno: id, menus: item, deliveryfee: 5 },
      status: 9,
      createdDate: stamp(),
      ...job,
    } satisfies DeliveryJob,
  };
}
