import type { Order } from '#records';
import { isId } from '../../input';
import type { Trigger } from '../function';
import { audienceOf, Refusal } from './topics';

/** Rings the shop's devices, however the order came in. */
export const newOrderNotice: Trigger<Partial<Order>> = {
  collection: 'order',
  async created({ id, after: { orderinfo, detail } }, { documents, push }) {
    if (!orderinfo || !isId(detail?.shopkey) || (await audienceOf({ documents }, detail.shopkey)) !== 'shop') return;

    const table = detail.tableName || (detail.tableno && `Table ${detail.tableno}`);
    const number = orderinfo.shortno ?? orderinfo.orderno;
    const body = [number && `#${number}`, table || orderinfo.name].filter(Boolean).join(' · ').slice(0, 100);
    const message = { title: 'New order', body, sound: 'rush', data: { type: 'neworder', orderkey: id } };
    // A table's guest leaves the mark null, so only false means staff.
    await push.send(detail.shopkey, message, {
      unless: orderinfo.customerorder === false ? Refusal.staffOrders : Refusal.customerOrders,
    });
  },
};
