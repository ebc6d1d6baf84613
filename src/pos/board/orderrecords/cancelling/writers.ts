/** Stores a cancellation, and has kitchen, customer, card and marketplace follow it. */
import { cancelFee, type CancelReason, cancelSummary } from '#pos/entry/cancel';
import type { Docket } from '#pos/orders';
import { type Changes, lineKey, LineState, type Order, OrderState } from '#records';
import { cancelling } from '#records/line-changes';
import { activeLines } from '#records/lines';
import type { Board } from '../../board';
import { insist } from './insist';
import { refundRest } from './refunds';

const amountsOf = (order: Order): Changes<Order> => ({
  ...(order.orderinfo.piid && { 'orderinfo.cancelfee': cancelFee(order) }),
  ...(!activeLines(order.detail.item).length && { 'orderinfo.calcedtotal': 0, 'orderinfo.activeitem': 0 }),
});

const isAllServed = ({ detail, itemstate }: Order) =>
  detail.item.every((line, at) => line.canceled || itemstate?.[lineKey(at)] === LineState.served);

/** Answers whether anything was cancelled. */
export async function cancel(board: Board, docket: Docket, lineIds: string[] | 'all', reason: CancelReason) {
  board.clearCheckItem(docket);
  const cancelled = await board.orderCancels.cancel(docket, cancelling(lineIds, reason), amountsOf);
  if (!cancelled) return false;

  const { order, lines, isWhole } = cancelled;
  const { uid, piid, refunded } = order.orderinfo;
  if (isWhole) {
    void board.sendNoti('default', 'Order cancelled by restaurant', cancelSummary(lines), uid);
    if (piid && !refunded) await refundRest(board, order, lines);
  } else {
    void board.sendNoti('default', 'Part of order cancelled by restaurant', lines.map(line => line.menuname).join(', '), uid);
    if (isAllServed(order) && order.detail.state !== OrderState.done) await board.autoChangeOrderState(docket, 'done');
  }
  return true;
}

export async function tellMarketplace(board: Board, { orderinfo: { uberOrderId, orderno } }: Docket, reason: CancelReason) {
  if (!uberOrderId) return;
  const body = { uberOrderId, canceled: reason.canceled, cancelReason: reason.cancelreason };
  await insist(board, () => board.affunction.post('/uberCancelOrder', body), {
    header: 'Uber was not told',
    message: `Order #${orderno} is cancelled here, but its driver may still come. Try again, or cancel it with Uber directly.`,
  });
}
