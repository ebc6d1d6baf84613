import { docIn, PAYOUT_ZONE, type PayoutEvent, payoutEventsPath, shopDate } from '#records';
import { CURRENCY } from '#records/payment';

export const payoutEventPath = (shopkey: string, pspReference: string) => docIn(payoutEventsPath(shopkey), pspReference);

/** What every event holds. */
export const payoutEvent = (eventCode: string, pspReference: string, cents: number, now: Date): PayoutEvent => ({
  eventCode,
  success: 'true',
  eventDate: `${shopDate({ timeZoneId: PAYOUT_ZONE }, now).toLocaleString('sv-SE').replace(' ', 'T')}.000`,
  amount: { value: cents, currency: CURRENCY },
  pspReference,
});
