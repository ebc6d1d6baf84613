// Refunds that came after an order's period was over. That one has been paid out and keeps its sums; the refund's own period bears it.
import type { Doc } from '#platform';
import { type DeliveryJob, DeliveryStatus, earningOf, type Order, type OrderRefund, roundToCent, toDate } from '#records';
import { feeOn, type OrderRecord, orderRecord, REFUND_FEE } from './earnings';

/** The order as it counted until the refund, whatever its shop has made of it since. */
export const beforeRefund = ({ orderkey, order }: OrderRefund, stored?: Order) =>
  ({
    id: orderkey,
    data: { orderinfo: { ...stored?.orderinfo, ...order.orderinfo }, detail: { ...stored?.detail, ...order.detail } },
  }) as Doc<Order>;

/** What the shop has got for the order and is owed no more. A cancelled order is a sale less. */
export function lateRefund({ data: refund }: Doc<OrderRefund>): OrderRecord {
  const { createdDate, amount, isRest } = refund;
  const was = orderRecord(beforeRefund(refund));
  const refundfee = isRest ? 0 : amount;
  const ordertotal = isRest ? roundToCent(was.refundfee - was.ordertotal) : 0;
  const fee = REFUND_FEE - (isRest ? roundToCent(feeOn(was.ordertotal, was.orderinfo)) : 0);
  return {
    ...was,
    isLateRefund: true,
    date: toDate(createdDate),
    orderinfo: { ...was.orderinfo, refundamount: refundfee },
    subtotal: isRest ? -was.subtotal : 0,
    ordertotal,
    refundfee,
    // The shop may have kept the order out of its own period, so a refund gives back no fee beyond what it takes.
    transactionfee: Math.max(fee, ordertotal - refundfee),
  };
}

/** The driver's delivery as it counted until the refund. */
export const jobBeforeRefund = (job: DeliveryJob, refund: OrderRefund | undefined): DeliveryJob =>
  refund?.driver && refund.driver.uid === job.delivery?.uid ? { ...job, charged: refund.order.orderinfo.charged } : job;

/** What the driver has got for the delivery and is owed no more: nothing while the rest of the payment covers it. */
export function lateJobRefund({ data: { driver, order, amount, createdDate } }: Doc<OrderRefund>): DeliveryJob[] {
  const { charged, orderno } = order.orderinfo;
  if (!driver || !charged) return [];
  const left = { ...charged, refunded: charged.refunded + amount };
  const delivered = { delivery: driver, order: order.orderinfo };
  const earning = roundToCent(earningOf({ ...delivered, charged: left }) - earningOf({ ...delivered, charged }));
  const job = {
    createdDate,
    status: DeliveryStatus.delivered,
    paid: 'app-paid',
    shop: { name: order.detail.shopname },
    order: { orderno },
  };
  return earning ? [{ ...job, delivery: { ...driver, earning } } as DeliveryJob] : [];
}
