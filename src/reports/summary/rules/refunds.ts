// Refunds that came after an order's period was over. That one has been paid out and keeps its sums; the refund's own period bears it.
import type { Doc } from '#platform';
import {
  type CardMoney,
  type DeliveryJob,
  DeliveryStatus,
  earningOf,
  type Order,
  type OrderRefund,
  OrderState,
  roundToCent,
  toDate,
} from '#records';
import { type OrderRecord, orderRecord } from './earnings';

/** The order as it counted until the refund, whatever its shop has made of it since. */
export const beforeRefund = ({ orderkey, order }: OrderRefund, stored?: Order) =>
  ({
    id: orderkey,
    data: { orderinfo: { ...stored?.orderinfo, ...order.orderinfo }, detail: { ...stored?.detail, ...order.detail } },
  }) as Doc<Order>;

function afterRefund(refund: OrderRefund): Doc<Order> {
  const { id, data } = beforeRefund(refund);
  const { refundcount = 0, refundamount = 0 } = data.orderinfo;
  const part = { refundcount: refundcount + 1, refundamount: roundToCent(refundamount + refund.amount) };
  return {
    id,
    data: {
      orderinfo: { ...data.orderinfo, ...(!refund.isRest && part), charged: chargedAfter(refund) },
      detail: { ...data.detail, state: refund.isRest ? OrderState.cancelled : data.detail.state },
    },
  };
}

function chargedAfter({ amount, order }: OrderRefund): CardMoney | undefined {
  const { charged } = order.orderinfo;
  return charged && { ...charged, refunded: roundToCent(charged.refunded + amount) };
}

/** What the shop has got for the order and is owed no more. A cancelled order is a sale less. */
export function lateRefund({ data: refund }: Doc<OrderRefund>): OrderRecord {
  const [was, is] = [beforeRefund(refund), afterRefund(refund)].map(orderRecord);
  const refundfee = refund.isRest ? 0 : roundToCent(is.refundfee - was.refundfee);
  return {
    ...is,
    ...{ isLateRefund: true, isCancelled: false, date: toDate(refund.createdDate), refundfee },
    orderinfo: { ...is.orderinfo, refundcount: 1, refundamount: refundfee },
    subtotal: refund.isRest ? -was.subtotal : 0,
    ordertotal: refund.isRest ? roundToCent(was.refundfee - was.ordertotal) : 0,
    transactionfee: roundToCent(is.transactionfee - was.transactionfee),
  };
}

/** The driver's delivery as it counted until the refund. */
export const jobBeforeRefund = (job: DeliveryJob, refund: OrderRefund | undefined): DeliveryJob =>
  refund?.driver && refund.driver.uid === job.delivery?.uid ? { ...job, charged: refund.order.orderinfo.charged } : job;

/** What the driver has got for the delivery and is owed no more: nothing while the rest of the payment covers it. */
export function lateJobRefund({ data: refund }: Doc<OrderRefund>): DeliveryJob[] {
  const { driver, order, orderkey, createdDate } = refund;
  if (!driver) return [];
  const job: DeliveryJob = {
    ...{ customer_position: null, shop_position: null, createdDate, status: DeliveryStatus.delivered, paid: 'app-paid' },
    shop: { shopkey: order.detail.shopkey, name: order.detail.shopname ?? undefined },
    order: { orderkey, orderno: order.orderinfo.orderno, menus: [], deliveryfee: 0 },
    delivery: { ...driver, contact: '', duration: '', distance: '' },
  };
  const [was, is] = [order.orderinfo.charged, chargedAfter(refund)].map(charged => earningOf({ ...job, charged }));
  return is === was ? [] : [{ ...job, delivery: { ...job.delivery!, earning: roundToCent(is - was) } }];
}
