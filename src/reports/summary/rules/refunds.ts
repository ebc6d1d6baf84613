// Refunds that count on their own, in the period in which they were made. Their orders keep the sums of before.
import type { Doc } from '#platform';
import { type Order, type OrderRefund, roundToCent, toDate } from '#records';
import { feeOn, type OrderRecord, orderRecord, REFUND_FEE } from './earnings';

/** The order as it counted until the refund, whatever its shop has made of it since. */
export const beforeRefund = ({ orderkey, order }: OrderRefund, stored?: Order) =>
  ({
    id: orderkey,
    data: { orderinfo: { ...stored?.orderinfo, ...order.orderinfo }, detail: { ...stored?.detail, ...order.detail } },
  }) as Doc<Order>;

/** It leaves nothing of what a delivery's card has brought. */
export function emptiesDelivery({ amount, isRest, order: { orderinfo } }: OrderRefund) {
  const { pickup, charged } = orderinfo;
  return pickup === 'delivery' && amount > 0 && (isRest || (!!charged && roundToCent(charged.refunded + amount) >= charged.amount));
}

/**
 * What the shop has got for the order and is owed no more. One that is given back whole is a sale less, and its shop bears `driverfee`, which
 * its driver keeps.
 */
export function refundRecord(refund: OrderRefund, driverfee = 0): OrderRecord {
  const { createdDate, amount } = refund;
  const was = orderRecord(beforeRefund(refund));
  const isWhole = refund.isRest || driverfee > 0;
  const refundfee = isWhole ? 0 : amount;
  const ordertotal = isWhole ? roundToCent(was.refundfee - was.ordertotal) : 0;
  const fee = REFUND_FEE + driverfee - (isWhole ? roundToCent(feeOn(was.ordertotal, was.orderinfo)) : 0);
  return {
    ...was,
    isRefund: true,
    driverfee,
    date: toDate(createdDate),
    orderinfo: { ...was.orderinfo, refundamount: refundfee },
    subtotal: isWhole ? -was.subtotal : 0,
    ordertotal,
    refundfee,
    // The shop may have kept the order out of its own period, so a refund gives back no fee beyond what it takes.
    transactionfee: Math.max(fee, ordertotal - refundfee),
  };
}
