import { harmless, type Order, ordersPath, OrderState, placeLabel, toDate } from '#records';
import { isId } from '../../input';
import type { Resources, Trigger } from '../function';
import { audienceOf, Refusal } from './topics';

const NEWS_MS = 10 * 60_000;

/** A customer's device has written it and it is yet to be checked, or staff would not hear the number by which it is called. */
const isReady = ({ orderinfo }: Partial<Order>) => !orderinfo?.unchecked && !orderinfo?.awaitsNumber;

/** Rings the shop's devices, however the order came in. */
export const newOrderNotice: Trigger<Order> = {
  collection: ordersPath,
  created: async ({ id, after }, resources) => isReady(after) && ring(id, after, resources),
  async changed({ id, before, after }, resources) {
    if (!isReady(before) && isReady(after) && after.detail?.state !== OrderState.cancelled) await ring(id, after, resources);
  },
};

export async function ring(id: string, { orderinfo, detail }: Partial<Order>, { documents, push, now }: Resources) {
  // Past trade that is brought in, as the example days are, is no news.
  if (detail?.processdone && now.getTime() - Number(toDate(orderinfo?.orderdate)) > NEWS_MS) return;
  if (!orderinfo || !isId(detail?.shopkey) || (await audienceOf({ documents }, detail.shopkey)) !== 'shop') return;

  // A table's guest leaves the mark null, so only false means staff.
  const isStaffs = orderinfo.customerorder === false;
  // The till that has keyed it in knows it by the beginning of its id. Whoever has all of it can read the order, with name and number,
  // and a hosted push service lets anybody listen.
  const data = { type: 'neworder', ...(isStaffs && { orderkey: id.slice(0, 8) }) };
  await push.send(
    detail.shopkey,
    { title: 'New order', body: summaryOf({ orderinfo, detail }), sound: 'rush', data },
    { unless: isStaffs ? Refusal.staffOrders : Refusal.customerOrders },
  );
}

/** Without the guest's name: staff are shown this as an alert, where "Paid by card" would be the system's word. */
function summaryOf(order: Pick<Order, 'orderinfo' | 'detail'>) {
  const number = order.orderinfo.shortno ?? order.orderinfo.orderno;
  const place = placeLabel(order, { table: 'Table ' });
  return harmless([number && `#${number}`, place].filter(Boolean).join(' · ').slice(0, 100));
}
