/** Giving back an online payment. The function notes each refund on the order. */
import { cancelSummary, fullRefund, mostRefundable } from '#pos/entry/cancel';
import type { Docket } from '#pos/orders';
import { type Order, type OrderLine, randomKey, typedAmount } from '#records';
import { askOnce } from '#ui';
import type { Board } from '../../board';
import { insist } from './insist';

export async function askForPart(board: Board, order: Docket): Promise<void> {
  const most = mostRefundable(board.dockets.get(order.orderkey) ?? order);
  const answer = await askOnce(board.heldInView, 'cancel', () =>
    board.messages.form({
      header: 'Refund Partly',
      message: `Max refundable amount:$${most}`,
      fields: {
        reason: { label: 'Enter partly cancel reason', placeholder: 'Enter partly cancel reason', attributes: { maxlength: 300 } },
        amount: { type: 'number', label: 'Enter refund amount (number only)', placeholder: 'Enter refund amount' },
      },
      buttons: ['Close', 'Done'],
    }),
  );
  if (!answer) return;
  const amount = typedAmount(answer.values.amount);
  if (amount && amount <= most) return board.apppartlyrefund(order, answer.values.reason.trim(), amount);

  if (amount) board.presentToast('The refund amount exceed to refundable amount. Please check the refund amount.', 3500);
  else board.presentToast('Please fill in correct amount.');
  return askForPart(board, order);
}

export async function refundPart(board: Board, order: Docket, reason: string, amount: number) {
  if (!order.orderinfo.piid) return void board.messages.alert({ message: 'App-Paid refund failed. No payment data found.' });
  const refunded = await refund(board, order, { amount, reason, refundkey: randomKey() });
  if (refunded) board.presentToast(`$${refunded.amount} Refunded App-Paid to customer.`);
}

/** For an order that has been cancelled with these lines. */
export async function refundRest(board: Board, order: Order, lines: OrderLine[]) {
  if (await refund(board, order, { amount: fullRefund(order), reason: cancelSummary(lines) }))
    board.presentToast('Refunded App-Paid to customer.');
}

function refund(
  board: Board,
  { orderinfo: { piid, orderno, toMerchant } }: Order,
  request: { amount: number; reason: string; refundkey?: string },
) {
  if (toMerchant) {
    const message = "This payment went into the shop's own account. Please refund it on its bill, in the payment history.";
    return void board.messages.alert({ header: `#${orderno} is not refunded yet`, message, backdropDismiss: false });
  }
  const ask = async () => {
    const reply = await board.affunction.call<{ status: string; amount: number }>('refundpay', { piid, ...request });
    if (reply.status !== 'succeeded') throw new Error(`The refund ended as "${reply.status}".`);
    return reply;
  };
  return insist(board, ask, {
    header: `Refund of #${orderno} not confirmed`,
    message: 'The customer may not have got the money back. "Try again" never refunds twice.',
  });
}
