import {
  docIn,
  isApproved,
  normalisePhone,
  type Order,
  orderRecordsPath,
  ordersPath,
  OrderState,
  shopDate,
  shopPath,
  subscribersPath,
  sumOf,
  toDate,
} from '#records';
import type { Resources, Trigger } from '../function';
import { findSubscriber } from './subscribers';

const AMOUNT_TIERS = [150, 100, 50];

/** Whichever way a customer's order has come. One that a device wrote itself counts once its prices are checked. */
export const countSubscribersOrder: Trigger<Order> = {
  collection: ordersPath,
  created: async ({ id, after }, resources) =>
    after.orderinfo?.contact && !after.orderinfo.unchecked && sendOrderToSubscriber(id, after, resources),
  changed: async ({ id, before, after }, resources) =>
    before.orderinfo?.unchecked && !after.orderinfo.unchecked && sendOrderToSubscriber(id, after, resources),
};

async function sendOrderToSubscriber(id: string, { orderinfo, detail }: Order, { documents, now }: Resources) {
  const contact = normalisePhone(String(orderinfo.contact));
  if (!contact.startsWith('+61') || orderinfo.customerorder === false || detail.state === OrderState.cancelled) return;
  const { shopkey, item } = detail;
  const [amount, orderDate] = [Number(orderinfo.ordertotal) || 0, toDate(orderinfo.orderdate) ?? now];

  await documents.transaction(async transaction => {
    const shop = await transaction.get(shopPath(shopkey));
    // Anybody can have such a shop, and fill its orders. It sends no campaigns.
    if (!isApproved(shop)) return;
    const subscriber = await findSubscriber(transaction, shopkey, contact);
    if (!subscriber?.data.subscribeStatus) return;
    const recordPath = docIn(orderRecordsPath(shopkey, subscriber.id), id);
    if (await transaction.get(recordPath)) return;
    const clock = shopDate(shop ?? {}, orderDate);

    const before = subscriber.data.tableOrder;
    const tableOrderCount = (before?.tableOrderCount ?? 0) + 1;
    const totalAmount = sumOf([before?.totalAmount, amount], Number);
    transaction.update(docIn(subscribersPath(shopkey), subscriber.id), {
      lastVisitDate: orderDate,
      tableOrder: {
        tableOrderCount,
        totalAmount,
        averageAmount: totalAmount / tableOrderCount,
        tableOrderCreatedDate: before?.tableOrderCreatedDate ?? orderDate,
        tableOrderLastVisitDate: orderDate,
      },
    });
    transaction.create(recordPath, {
      orderDate,
      dayType: [0, 6].includes(clock.getDay()) ? 'weekend' : 'weekday',
      orderTime: `${clock.getHours()}:${clock.getMinutes()}`,
      category: item.map(line => line.category ?? ''),
      menuName: item.map(line => line.menuname ?? ''),
      amount,
      amountTier: AMOUNT_TIERS.find(tier => amount >= tier) ?? 0,
      type: orderinfo.pickup,
    });
  });
}
