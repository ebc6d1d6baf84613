import type { Order } from '#records';
import { isId } from '../../firestore/names';
import { audienceOf, Refusal } from '../../push/topics';
import type { Trigger } from '../function';

/** Rings the shop's devices, however the order came in. */
export const newOrderNotice: Trigger = {
  collection: 'order',
  created(id, { project, documents, push }) {
    const { orderinfo, detail } = documents.get<Partial<Order>>(`order/${id}`) ?? {};
    if (!orderinfo || !isId(detail?.shopkey) || audienceOf({ documents }, detail.shopkey) !== 'shop') return;

    const table = detail.tableName || (detail.tableno && `Table ${detail.tableno}`);
    const number = orderinfo.shortno ?? orderinfo.orderno;
    const body = [number && `#${number}`, table || orderinfo.name].filter(Boolean).join(' · ').slice(0, 100);
    const message = { title: 'New order', body, sound: 'rush', data: { type: 'neworder', orderkey: id } };
    // A table's guest leaves the mark null, so only false means staff.
    push.send(project, detail.shopkey, message, {
      unless: orderinfo.customerorder === false ? Refusal.staffOrders : Refusal.customerOrders,
    });
  },
};
