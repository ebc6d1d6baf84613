import { expect, it } from 'vitest';
import type { PayoutEvent } from '../payout';
import { type FeeTerms, getLastCutOffTime, isPaidOut, payTypeIdentifier, platformDayStart, settle } from '.';

const brisbane = { timeZoneId: 'Australia/Brisbane' };
const inApp = { additionalData: { 'metadata.eftPay': 'false', 'metadata.rate': '4.5@3' } };
function event(value: number, fields: Partial<PayoutEvent> = {}): PayoutEvent {
  return { eventCode: 'AUTHORISATION', success: 'true', eventDate: '', pspReference: 'new', amount: { value, currency: 'AUD' }, ...fields };
}
const refundOf = (originalReference: string) => ({ eventCode: 'REFUND', originalReference });
const earlier: Record<string, PayoutEvent> = { terminal: event(1000), app: event(1030, inApp) };

it.each<[why: string, PayoutEvent, amounts: number[] | undefined, FeeTerms?]>([
  ['a terminal payment', event(1000), [1000, 1000, 986]],
  ['a fee of 6.496 cents', event(464), [464, 464, 457]],
  ['a fee of 6.497 cents', event(6497, { feeRate: 0.1 }), [6497, 6497, 6491]],
  ['the lower rate', event(1000), [1000, 1000, 988], { hasLowerRate: true }],
  ['an app payment', event(1030, inApp), [1030, 1000, 985]],
  [
    'the shop’s own rates',
    event(1020, { additionalData: { 'metadata.eftPay': 'no' } }),
    [1020, 1000, 970],
    { customer_options: { appFeeRate: 5, customerFeeRate: 2 } },
  ],
  ['a gift card', event(5000, { additionalData: { 'metadata.eftPay': 'false', 'metadata.rate': '5@0' } }), [5000, 5000, 4750]],
  ['a whole refund', event(1000, refundOf('terminal')), [-1000, -1000, -986]],
  ['a partial refund', event(500, refundOf('terminal')), [-500, -500, -500]],
  ['an app refund', event(1030, { ...inApp, ...refundOf('app') }), [-1030, -1000, -1030]],
  ['a refund of an unknown payment', event(515, { ...inApp, ...refundOf('gone') }), [-515, -500, -507]],
  ['a reversal', event(1000, { eventCode: 'CANCEL_OR_REFUND', additionalData: { 'modification.action': 'refund' } }), [-1000, -1000, -986]],
  ['a cancellation', event(1000, { eventCode: 'CANCEL_OR_REFUND' }), undefined],
  ['a failed payment', event(1000, { success: 'false' }), undefined],
  ['an event without an amount', event(0, { amount: undefined }), undefined],
])('settles %s', async (_, settled, amounts, terms = {}) => {
  const found = await settle([settled], terms, async reference => earlier[reference]);
  expect(found.map(({ amount, base, payout }) => [amount, base, payout]).at(0)).toEqual(amounts);
});

it('takes the shop’s key for a manual payment only at the terminal', () => {
  const events = [event(1), event(1, { merchantReference: 'cafe' }), event(1, { merchantReference: 'cafe', ...inApp })];
  expect(events.map(each => payTypeIdentifier(each, 'cafe'))).toEqual(['eftpos', 'manual', 'appPay']);
});

it.each([
  ['Australia/Brisbane', '2023-06-05', '2023-06-04T20:00:00.000'],
  ['Australia/Sydney', '2024-04-06', '2024-04-05T19:00:00.000'],
  ['Australia/Sydney', '2024-04-07', '2024-04-06T20:00:00.000'],
])('begins the day in %s on %s', (timeZoneId, date, start) => expect(platformDayStart({ timeZoneId, resettime: 4 }, date)).toBe(start));

it.each([
  ['06T10:00', '04'],
  ['06T15:30', '05'],
  ['06T16:30', '06'],
  ['11T09:00', '06'],
  ['11T16:00', '08'],
  ['09T20:00', '07'],
  ['10T08:00', '07'],
])('has paid out, on March %s, until the %s', (now, day) => {
  const cutOff = getLastCutOffTime(brisbane, new Date(`2024-03-${now}+10:00`));
  expect([isPaidOut(`2024-03-${day}T07:14:59.000`, cutOff), isPaidOut(`2024-03-${day}T17:15:00+10:00`, cutOff)]).toEqual([true, false]);
});
