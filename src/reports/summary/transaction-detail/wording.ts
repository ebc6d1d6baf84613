// How the payment platform's events are worded.
import type { Shop } from '#records';
import { shopTimeOf } from '#records/payouts';
import { dateText } from '#ui/date-text';

const cardTypes: Record<string, string> = {
  visa: 'Visa',
  mc: 'MasterCard',
  amex: 'American Express',
  jcb: 'JCB',
  diners: 'Diners Club',
  discover: 'Discover',
  visa_applepay: 'Visa ApplePay',
  mc_applepay: 'MasterCard ApplePay',
  amex_applepay: 'American Express ApplePay',
  visa_googlepay: 'Visa GooglePay',
  mc_googlepay: 'MasterCard GooglePay',
  amex_googlepay: 'American Express GooglePay',
};

export const getCardtype = (paymentMethod = '') => cardTypes[paymentMethod] ?? paymentMethod;

/** An event's time on the shop's clock. A text that is no time stays as it is. */
export function convertTimezone(eventDate: string, shop: Pick<Shop, 'timeZoneId'>, hours: 12 | 24): string {
  const time = shopTimeOf(eventDate, shop);
  return time ? dateText(time, `${hours === 12 ? 'a h:mm' : 'HH:mm:ss'}, dd MMM yyyy`) : eventDate;
}
