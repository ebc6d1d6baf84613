// How the payment platform's events are worded.
import { formatDate } from '@angular/common';
import { localDate, PAYOUT_ZONE, type Shop, shopClock } from '#records';

const symbols: Record<string, string> = { AUD: 'A$', SGD: 'S$', EUR: '€', GBP: '£', JPY: '¥', KRW: '₩' };

export const currencyFormat = (code: string | undefined) => symbols[code ?? ''] ?? '$';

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
  const moment = momentOf(eventDate);
  if (Number.isNaN(moment.getTime())) return eventDate;
  return formatDate(localDate(shopClock(shop, moment)), `${hours === 12 ? 'a h:mm' : 'HH:mm:ss'}, dd MMM yyyy`, 'en-US');
}

function momentOf(eventDate: string): Date {
  if (/(Z|[+-]\d\d:\d\d)$/.test(eventDate)) return new Date(eventDate);
  const shown = new Date(`${eventDate}Z`).getTime();
  if (Number.isNaN(shown)) return new Date(NaN);
  const aheadAt = (time: number) => Date.parse(`${shopClock({ timeZoneId: PAYOUT_ZONE }, new Date(time)).text}Z`) - (time - (time % 1000));
  // The first guess can lie on the other side of a change of the clocks.
  return new Date(shown - aheadAt(shown - aheadAt(shown)));
}
