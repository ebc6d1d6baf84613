import { moneyText } from '#records';
import type { Dropin } from '#platform/payments';
import { type CheckoutReply, isPending, type PaymentResult } from '#records/payment';
import type { OpenPayment } from './open-payment';

// What the customer is told about a card payment.

const notice = (header: string | undefined, message: string) => ({ header, message, buttons: ['Ok'] });

export const NO_METHODS = notice(undefined, 'Failed to load avaiable payment method. Please close and re-open Cart.');
export const CANCELLED = notice(undefined, 'Payment cancelled by user.');
export const NOT_PROCESSED = notice('Payment Failed', 'Payment not processed.');
export const PENDING = notice('Pending', 'Pending');
export const FAILED = notice('Error', 'Payment failed. It may insufficient funds or an error during this transaction.');
const UNKNOWN_ERROR = notice('Failed Payment', 'Unknown Error - Please try with other paymethod.');

export const ALREADY_PLACED = notice(
  'Order placed',
  'This order had already reached the shop, to be paid there. Your card was not charged.',
);
export const EARLIER_PLACED = notice('Card not charged', 'Your earlier order had already reached the shop, to be paid there.');
export const NOT_CONFIRMED = notice(
  'Payment not confirmed yet',
  'The connection was lost while you were paying. Please do not pay again: we keep checking, and will tell you here what happened.',
);

/** For every reply that neither places the order nor asks for a further step. */
export function noticeOf(result: PaymentResult | undefined) {
  if (!result) return UNKNOWN_ERROR;
  const { resultCode, refusalReason, errMsg } = result;
  if (!resultCode) return errMsg ? notice('Failed Payment', errMsg) : undefined;
  if (isPending(result)) return PENDING;
  if (resultCode === 'Cancelled') return CANCELLED;
  if (resultCode !== 'Refused') return FAILED;
  return notice('Refused', `${refusalReason ? `[${refusalReason}]` : ''}Your payment has refused. Please use different paymethod.`);
}

/** Lets the customer pay again, unless the bank has yet to decide: the next payment could be the second. */
export const showStanding = (dropin: Dropin | undefined, result: PaymentResult | undefined) =>
  isPending(result) ? dropin?.setStatus('success', { message: 'Your payment is waiting for the bank.' }) : dropin?.setStatus('ready');

/** For a payment whose outcome is learnt later, when its cart may be long gone. */
export function laterNoticeOf({ total, request: { orderdata } }: OpenPayment, { id, shortno, resPayment }: CheckoutReply) {
  const payment = `Your payment of ${moneyText(total)} to ${orderdata.detail.shopname || 'the shop'}`;
  if (isPending(resPayment))
    return notice('Pending', `${payment} is waiting for the bank. The order is placed as soon as the bank agrees.`);
  if (!id) return notice('Payment not completed', `${payment} did not go through. Your card was not charged and no order was placed.`);
  if (!resPayment) return ALREADY_PLACED;
  return notice('Order placed', `${payment} went through. Your order number is #${shortno ?? orderdata.orderinfo.orderno}.`);
}
