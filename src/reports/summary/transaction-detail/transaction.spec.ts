import { expect, it } from 'vitest';
import type { PayoutEvent } from '#records';
import { calcFeeX100, type FeeTerms } from '#records/payouts';
import { convertTimezone } from './wording';

const inApp = (rate?: string) => ({ additionalData: { 'metadata.eftPay': 'false', 'metadata.rate': rate } });

it.each<[cents: number, event: Partial<PayoutEvent>, terms: FeeTerms, fee: number, gst: number]>([
  [999, {}, {}, 0.14, 0.01],
  [10_000, {}, { hasLowerRate: true }, 1.2, 0.1],
  [10_000, { feeRate: 1.6 }, { hasLowerRate: true }, 1.6, 0.14],
  [1030, inApp('4.5@3'), {}, 0.15, 0.01],
  [1020, inApp('5@2'), {}, 0.3, 0.02],
  [1030, inApp('5@2@1'), { customer_options: { appFeeRate: 6, customerFeeRate: 0 } }, 0.3, 0.02],
])('the fee of %i cents with %j and %j', (value, fields, terms, fee, gst) => {
  const event = { eventCode: 'AUTHORISATION', eventDate: '', pspReference: 'a', amount: { value, currency: 'AUD' }, ...fields };
  expect(calcFeeX100(event, terms)).toMatchObject({ fee, gst });
});

it.each([
  ['2023-03-07T06:05:09.000', 12, 'PM 3:05, 07 Mar 2023'],
  ['2023-07-07T06:05:09.000', 24, '14:05:09, 07 Jul 2023'],
  ['2023-03-26T01:30:00.000', 24, '10:30:00, 26 Mar 2023'],
  ['2023-03-07T06:05:09+01:00', 24, '15:05:09, 07 Mar 2023'],
  ['soon', 12, 'soon'],
] as const)('shows the platform’s time %s on a clock in Brisbane', (eventDate, hours, text) =>
  expect(convertTimezone(eventDate, { timeZoneId: 'Australia/Brisbane' }, hours)).toBe(text),
);
