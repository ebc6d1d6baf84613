import { type Order, type OrderLine, roundToCent, sumOf } from '#records';
import { activeLines } from '#records/lines';
import { USUAL_FEE_RATE } from '#records/sale';

/** Percent: of what is cancelled, and the platform's share of a delivery. */
const CANCEL_FEE_RATE = 5;
const DELIVERY_FEE_RATE = 20;

const surchargedTotal = ({ orderinfo, detail }: Order) =>
  ((orderinfo.ordertotal || 0) * (100 + (orderinfo.surcharge || detail.surcharge || 0))) / 100;

/** What the shop is charged for an order that was paid online, as its lines stand. */
export function cancelFee(order: Order) {
  const { item } = order.detail;
  const cancelled = activeLines(item).length ? sumOf(item, line => (line.canceled ? line.total : 0)) : surchargedTotal(order);
  return roundToCent((cancelled * CANCEL_FEE_RATE) / 100);
}

/** The limit of a refund that cancels nothing. */
export const mostRefundable = (order: Order) => Math.max(roundToCent(surchargedTotal(order) - (order.orderinfo.refundamount ?? 0)), 0);

/** What is asked for with a cancellation. What goes back is what is left of the payment, which only the function knows. */
export function fullRefund(order: Order) {
  const { pickup, addProcessingFee, customerFeeRate, refundamount = 0 } = order.orderinfo;
  const feeRate = pickup === 'delivery' ? DELIVERY_FEE_RATE : addProcessingFee ? customerFeeRate || USUAL_FEE_RATE : 0;
  const amount = surchargedTotal(order);
  return amount + (amount * feeRate) / 100 - refundamount;
}

/** "Out of stock, Latte, Cake" */
export const cancelSummary = (lines: OrderLine[]) =>
  [lines.at(-1)?.cancelreason, ...lines.map(line => line.menuname)].filter(Boolean).join(', ');
