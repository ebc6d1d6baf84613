/*
 * Checks the calculations and texts around a card payment: the charge with its fee and tip, the
 * extras a terminal reports, the purchase and reversal requests, and the reasons and receipts read
 * from answers. Charges are in dollars while request strings carry cents, so several cases pin the
 * conversion between the two.
 */
import { expect, it } from 'vitest';
import { chargeFor, nextRoundAmount, withTerminalsExtras } from '../paycard/charge';
import { printFormattedReceiptForAdy, reasonOf } from '#records/terminal';
import { purchaseRequest, reversalRequest } from './messages';

const terminal = { SaleID: 'store', POIID: 'T1' };
const paid = { result: 'APPROVED', transactionId: '1.A', transactionAmount: '55' };

// 100 is due in each case. Entering 102 at 1.5 percent gives a fee of 1.53 and leaves 102 - 100 -
// 1.53 = 0.47 as the tip. With `included` false the fee goes on top, making 103.53, and the tip
// stays 0.47.
it.each([
  { why: 'adds the fee to what is due', entered: 100, charge: { amount: 101.5, surchargeAmount: 1.5 } },
  { why: 'takes fee and tip out of more', entered: 102, charge: { amount: 102, surchargeAmount: 1.53, overamount: 0.47 } },
  {
    why: 'adds the fee when staff say so',
    entered: 102,
    included: false,
    charge: { amount: 103.53, surchargeAmount: 1.53, overamount: 0.47 },
  },
  { why: 'rounds half a cent of fee up', entered: 8.5, charge: { amount: 8.63, surchargeAmount: 0.13 } },
  { why: 'without a fee makes all the rest a tip', entered: 105, rate: 0, charge: { amount: 105, surchargeAmount: 0, overamount: 5 } },
])('a card charge $why', ({ entered, rate = 1.5, included, charge }) =>
  expect(chargeFor(entered, 100, rate, included).charge).toEqual(charge),
);

// An amount that is already round still moves on, so 50 gives 55.
it('offers the next round amount', () => expect([42.3, 50].map(nextRoundAmount)).toEqual([50, 55]));

// The tip arrives in cents and the surcharge in dollars: 40 + 2.00 + 0.60 = 42.60.
it("counts a terminal's tip once", () =>
  expect(
    withTerminalsExtras({ amount: 40, surchargeAmount: 0 }, { result: 'APPROVED', tipAmount: '200', surchargeAmount: '0.60' }),
  ).toEqual({
    amount: 42.6,
    overamount: 2,
    surchargeAmount: 0.6,
  }));

it('names no order in the purchase of one that is paid first', () => {
  const { PaymentRequest } = purchaseRequest(
    terminal,
    { amount: 5, shopkey: 'cafe1', billkey: 'b', device: {} },
    new Date(),
  ).SaleToPOIRequest;
  // Without an order the key is still sent, with the literal text null as its value.
  expect(PaymentRequest?.SaleData.SaleToAcquirerData).toContain(
    'tenderOption=&store=store&metadata.shopkey=cafe1&metadata.firstorderkey=null&',
  );
});

// Reversing the full 55 sends neither an amount nor split data. A part of 12.5 sends the amount in
// dollars and the split in cents, 1250, unless `refundBlock` is set, which leaves just the
// currency.
it.each([
  { amount: 55, refundBlock: false, reversed: undefined, split: /^$/ },
  { amount: 12.5, refundBlock: false, reversed: 12.5, split: /totalAmount=1250&.*item1.amount=1250&.*item1.account=B&/ },
  { amount: 12.5, refundBlock: true, reversed: 12.5, split: /^currency=AUD$/ },
])('asks to reverse $amount of 55 (refund block: $refundBlock)', ({ amount, refundBlock, reversed, split }) => {
  const { ReversalRequest } = reversalRequest(terminal, paid, amount, { account: 'B', refundBlock }, new Date()).SaleToPOIRequest;
  expect(ReversalRequest?.ReversedAmount).toBe(reversed);
  expect(ReversalRequest?.SaleData?.SaleToAcquirerData ?? '').toMatch(split);
});

// The second text has a bare percent sign, on which `decodeURIComponent` throws, so the reason
// must come back undecoded.
it.each([
  ['message=Reason%3A%20Card%20expired&store=x', 'Card expired'],
  ['refusalReason=100% wrong&store=x', '100% wrong'],
  ['store=x', undefined],
])('reads the reason of %s', (AdditionalResponse, reason) => expect(reasonOf({ Response: { AdditionalResponse } })).toBe(reason));

it('sets a refund receipt in 32 columns', () => {
  // The header line is dropped and the filler becomes an empty line. The value is encoded twice:
  // %2520 becomes %20, then a blank. APPROVED is centred by (32 - 8) / 2 = 12 blanks.
  const lines = ['key=header1&name=Shop', 'key=a&name=APPROVED', 'key=filler', 'key=t&name=Type&value=GO%2520DS'].map(Text => ({ Text }));
  expect(printFormattedReceiptForAdy(lines, '12.50').split('\n')).toEqual([
    `${' '.repeat(12)}APPROVED`,
    '',
    `Type${' '.repeat(22)}GO DS`,
    `REFUND${' '.repeat(18)}$ 12.50`,
    '-'.repeat(32),
  ]);
});
