import { docIn, HOUR_MS, PAYOUT_ZONE, type PayoutEvent, payoutEventsPath, shopClock, twoDigits } from '#records';
import { CURRENCY } from '#records/payment';
import { netPayout, settle } from '#records/payouts';
import { USUAL_FEE_RATE } from '#records/sale';
import type { Card } from './outside';

export const payoutEventPath = (shopkey: string, pspReference: string) => docIn(payoutEventsPath(shopkey), pspReference);

/** With its offset: without one it is held against the last payout as UTC, an hour or two late. */
function eventDateOf(now: Date) {
  const { text } = shopClock({ timeZoneId: PAYOUT_ZONE }, now);
  const hoursAhead = Math.round((Date.parse(`${text}Z`) - now.getTime()) / HOUR_MS);
  return `${text}.000+${twoDigits(hoursAhead)}:00`;
}

/** What every event holds. */
export const payoutEvent = (eventCode: string, pspReference: string, cents: number, now: Date): PayoutEvent => ({
  eventCode,
  success: 'true',
  eventDate: eventDateOf(now),
  amount: { value: cents, currency: CURRENCY },
  pspReference,
});

interface AppPayment {
  pspReference: string;
  /** What was paid for. Its refunds will share it. */
  reference: string;
  cents: number;
  card: Card | undefined;
  /** Percent. The customer has paid none unless told. */
  appFeeRate: number | null | undefined;
  customerFeeRate?: number;
}

/** A card payment in the app whose money goes into the shop's own account. */
export const appPaymentEvent = (
  { pspReference, reference, cents, card, appFeeRate, customerFeeRate = 0 }: AppPayment,
  now: Date,
): PayoutEvent => ({
  ...payoutEvent('AUTHORISATION', pspReference, cents, now),
  merchantReference: reference,
  paymentMethod: (card?.brand ?? 'visa') + (!card || card.type === 'scheme' ? '' : `_${card.type}`),
  additionalData: {
    'metadata.eftPay': 'false',
    'metadata.rate': `${appFeeRate ?? USUAL_FEE_RATE}@${customerFeeRate}`,
    merchantOrderReference: reference,
    issuerCountry: 'AU',
    cardSummary: card?.lastFour,
  },
});

/** What the platform keeps of such a payment, as payouts count it. */
export async function feeCentsOf(payment: Pick<AppPayment, 'cents' | 'appFeeRate' | 'customerFeeRate'>) {
  const event = appPaymentEvent({ pspReference: '', reference: '', card: undefined, ...payment }, new Date(0));
  return payment.cents - netPayout(await settle([event], {}, async () => undefined));
}
