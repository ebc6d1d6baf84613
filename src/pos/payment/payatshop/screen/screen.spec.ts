import { expect, it } from 'vitest';
import type { PaidEntry, SubBill } from '#records';
import { orderNumbers } from '#records/bills';
import { dish, docketOf } from '../pay.fixture';
import { Finishing } from '../finishing';
import { RefundQuestions } from '../tenders/refund-questions';
import { compact, outcomeOf, paymentRows, type SumRow, totalRows } from './wording';

it.each([
  [{}, 'Done'],
  [{ allpaid: false, POSTYPE: 'prepay' }, undefined],
  [{ POS_options: { finaliseCheckout: true } }, 'Done & Clear'],
  [{ POSTYPE: 'prepay', POS_options: { doneAndProcessdone: true } }, 'Done'],
  [{ POSTYPE: 'prepay', docket: {} }, 'Place Order'],
  [{ POSTYPE: 'prepay', docket: {}, billid: 'b1' }, 'Done'],
  [{ directCheckout: true, POS_options: { doneAndProcessdone: true } }, 'Place Order & Clear'],
  [{ POSTYPE: 'prepay', docket: {}, billid: 'b1', previousbillid: 'b1', paidbefore: true }, 'Payment Update'],
  [{ saveDocketAndBillWhenAllPaid: true }, 'Done & Back'],
])('a bill with %j ends with %s', (facts, text) => {
  const sale = { allpaid: true, docket: { orderkey: 'o1' }, ...facts };
  const till = { POSTYPE: 'table', POS_options: {}, ...facts };
  const billRecord = { isNewOrder: !('paidbefore' in facts), ...facts };
  const finishing: Finishing = Object.assign(Object.create(Finishing.prototype), { sale, till, billRecord, gv: facts });
  expect(finishing.button?.text).toBe(text);
});

const payResponse = { result: 'APPROVED', eftPOSType: 'tyro', baseAmount: '30.00', elidedPan: '5163xxxxxx4242' } as const;
const byTerminal: PaidEntry = { type: 'Card', received: 30, payResponse };
const refundResponse = { result: 'APPROVED' };

it.each<[string, PaidEntry, boolean]>([
  ['cash', { type: 'Cash', received: 5 }, true],
  ["a terminal's payment", byTerminal, false],
  ['one that is partly refunded', { ...byTerminal, refunded: 10, refundResponse }, false],
  ['one that is wholly refunded', { ...byTerminal, refunded: 30, refundResponse }, true],
  ['a tip that came with a payment', { ...byTerminal, tip: true }, false],
])('%s can be reversed: %#', (_, entry, expected) => {
  const sale = { onlinepay: false, bill: { paid: [entry] } };
  const questions: RefundQuestions = Object.assign(Object.create(RefundQuestions.prototype), { sale, gv: {} });
  expect(questions.canReverse(0)).toBe(expected);
  sale.onlinepay = true;
  expect(questions.canReverse(0)).toBe(false);
});

it('words a share with its payments', () => {
  const bill: SubBill = {
    item: [dish('Steak', 80), dish('Shiraz', 20, { category: 'Wine' })],
    subtotal: 100,
    carryout: 20,
    splitby: 2,
    total: 26.45,
    refundedFromTotal: 10,
    paidonbill: 26.45,
    tiptotal: 2,
    adjusttotal: [
      { title: 'discount', name: 'Staff', rate: 10, type: '%', amount: -8, inherit: 'yes' },
      { title: 'addlcharge', name: 'Card surcharge', rate: -1.5, type: '%', amount: 0.45, inherit: '' },
    ],
    paid: [
      {
        ...byTerminal,
        refunded: 10,
        refundRecord: [{ result: 'APPROVED', appliedrefund: true, transactionAmount: '10', payType: 'Card' }],
      },
      { type: 'Cash', received: 2, tip: true },
      { type: 'Cash', received: 10, change: 3.55 },
    ],
  };
  const rows: SumRow[] = [...totalRows(bill, { nodiscount: ['Wine'], nosurcharge: [], allExempt: false }), ...paymentRows(bill, true)];
  expect(rows.map(({ label, amount }) => `${label} ${amount}`)).toEqual([
    'Sub total $100.00',
    'Discount * (Staff 10%) -$8.00',
    'Pay at other bill -$20.00',
    'Split ÷ 2',
    'Surcharge (Card surcharge 1.5%) +$0.45',
    'Total $36.45',
    'Card (xxxx4242) $30.00',
    'Refunded to Card -$10.00',
    'Cash $10.00',
    'Change $3.55',
    'Tip (Cash) $2.00',
    'Paid Total $28.45',
  ]);
  expect(rows.flatMap(({ tender }) => tender ?? [])).toEqual([0, 2, 1]);
});

it.each([
  [
    { total: 0.01, rounding: -0.01, refundedFromTotal: 22.05 },
    { isRefunded: true, amount: 22.05 },
  ],
  [
    { total: -0.01, rounding: 0.01, refundedFromTotal: 14.7 },
    { isRefunded: true, amount: 14.7 },
  ],
  [
    { total: 10, refundedFromTotal: 2.4 },
    { isRefunded: false, amount: 10 },
  ],
])('a paid bill of %j ends as %j', (sums, outcome) => expect(outcomeOf({ item: [], subtotal: 0, ...sums })).toEqual(outcome));

it('shortens numbers and small amounts', () => {
  const docket = { ...docketOf([]), ordernoArr: ['101', '103', '105'] };
  expect([false, true].map(inFull => orderNumbers(docket, inFull))).toEqual(['#101 ~ #105 (3)', '101, 103, 105']);
  expect([0.5, 10.5, 1234].map(compact)).toEqual(['$.50', '$10.50', '$1,234.00']);
});
