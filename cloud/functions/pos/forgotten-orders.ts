import {
  HOUR_MS,
  inCents,
  MINUTE_MS,
  type Order,
  orderPath,
  ordersPath,
  OrderState,
  shopPath,
  sumOf,
  wantedTime,
  withZone,
} from '#records';
import type { Reader } from '../documents';
import type { Trigger } from '../function';
import { isForLaterDay } from '../later-day';
import { chargePath, chargesFor, chargesPath } from '../ordering/cards/ledger';
import { remindOf } from '../reminders';
import { askForRefund, tellStaff } from '../tell-staff';
import { madeRefunds } from './payment-server/refunds';

const REFUNDED_WITHIN_MS = 10 * MINUTE_MS;

const isOwedToCustomer = ({ orderinfo, detail }: Order) =>
  detail?.state === OrderState.cancelled && !!orderinfo?.charged && orderinfo.charged.refunded < orderinfo.charged.amount;

/** What went into the shop's own account is refunded on its bill, and the order does not tell of it. */
async function isRefundedOnBill({ orderinfo: { toMerchant, pspRef = 'none', charged }, detail }: Order, documents: Reader) {
  const refunds = toMerchant ? await madeRefunds(detail.shopkey, pspRef, { documents }) : [];
  return !!charged && sumOf(refunds, ({ cents }) => cents) >= inCents(charged.amount);
}

/** The tablet that cancels an order asks for the refund in a second step, which may fail. */
export const noteOwedRefund: Trigger<Order> = {
  collection: ordersPath,
  async changed({ id, before, after }, { documents, now }) {
    if (before.detail?.state === OrderState.cancelled || !isOwedToCustomer(after)) return;
    const paid = (await chargesFor(documents, id)).find(({ status }) => status === 'authorised');
    if (paid) await documents.update(chargePath(paid.attempt), { remindAt: new Date(now.getTime() + REFUNDED_WITHIN_MS) });
  },
};

/** Tells a shop of the money of customers whom it has forgotten: its boards may have left the day. */
export const tellForgotten = remindOf(chargesPath, async (transaction, { reference: id, purchase }, _, now) => {
  const order = await transaction.get(orderPath(id));
  if (!purchase || order?.detail.shopkey !== purchase.shopkey) return;
  const number = `#${order.orderinfo.orderno}`;
  if (isOwedToCustomer(order)) {
    if (await isRefundedOnBill(order, transaction)) return undefined;
    const where = order.orderinfo.toMerchant ? ' Please refund it on its bill, in the payment history.' : '';
    askForRefund(transaction, purchase.shopkey, id, `${number} is cancelled, but its customer has not got the money back.${where}`);
  } else if (order.detail.state === OrderState.new) {
    const shop = (await transaction.get(shopPath(purchase.shopkey))) ?? {};
    // Staff have time until its day.
    if (isForLaterDay(order, shop, now)) return new Date(Number(wantedTime(order, withZone(shop))) - HOUR_MS);
    tellStaff(transaction, purchase.shopkey, `new-${id}`, `${number} is paid online, and nobody has confirmed it yet.`);
  }
  return undefined;
});
