import { expect, it } from 'vitest';
import type { BillAdjust, PaidEntry, PrinterSetting } from '#records';
import { line } from '#testing/records';
import type { Receipt } from '../printables';
import { bytesOf, paperOf } from '../printing.fixture';
import { receipt } from './receipt';

const heading = { shopname: 'Cafe', topBlock: 'ABN : 1\n', placeLine: 'Table. 7', orderNumbers: '#100001', dateLine: '\nDate: today\n' };
const printed = (content: Partial<Receipt>, printer: Partial<PrinterSetting> = {}) =>
  paperOf(bytesOf(printer, job => receipt(job, { ...heading, bill: { subtotal: 20, total: 20 }, ...content })));
const adjust = (name: string, amount: number, more: Partial<BillAdjust> = {}): BillAdjust => ({
  title: 'discount',
  name,
  amount,
  rate: 0,
  type: '$',
  ...more,
});
const card = (reference: string, more: Partial<PaidEntry> = {}): PaidEntry => ({
  type: 'Card',
  received: 20,
  payResponse: { result: 'APPROVED', transactionReference: reference, customerReceipt: `copy ${reference}` },
  ...more,
});

const extra = [
  { title: 'Size', name: 'Large', price: 0 },
  { title: 'Milk', name: 'None', price: 0 },
  { title: 'Cup', name: 'Own', price: -1 },
];
const item = [
  line({ quantity: 2, extra, adjust: [adjust('Happy hour', -2)] }),
  line({ menuname: 'Shot', menuprice: 1, printSeparateItem: true }),
  line({ menuname: 'Toast', menuprice: 14 }),
];

it('prints a whole bill', () => {
  const adjusttotal = [adjust('Member', -5, { rate: -5 }), adjust('Weekend', 2, { rate: 10, type: '%', inherit: 'yes' })];
  const paid = [card('a', { received: 10 }), card('a', { received: 2, tip: true }), { type: 'Cash' as const, received: 20, change: 10 }];
  const bill = { item, subtotal: 20, total: 20, carryout: 4, splitby: 2, rounding: -0.02, adjusttotal, paid };
  expect(
    printed({ bill, shortno: 21, customerName: 'Casey', terminalReceipts: true }, { printclerk: 'y', lastmsg: 'Bye', partialcut: true }),
  ).toEqual([
    'cb12|Cafe',
    'c|ABN : 1',
    'c|TAX INVOICE ',
    'c22|Table. 7',
    'c22|#100001',
    '|Date: today',
    '|1] Latte x2 … $9.00',
    '|   Size - Large … ',
    '|   Cup - Own … -$2.00',
    '|   Happy hour … -$2.00',
    '|   Shot x1 … $1.00',
    '|2] Toast x1 … $14.00',
    '_48',
    '|Subtotal … $20.00',
    '|Surcharge (Weekend 10%) … +$2.00',
    '|Pay at other bill … -$4.00',
    '|Split By … 2 person',
    '|Discount (Member $5) … -$5.00',
    '|Card Tip … +$2.00',
    'b|Total … $22.00',
    'b|Rounding … -$0.02',
    'b|*GST included … $1.82',
    '_48',
    'b|copy a',
    '_48',
    'b|Card … $10.00',
    'b|*Card Tip … $2.00',
    'b|Cash … $20.00',
    'b|Change … $10.00',
    '22|Name : Casey',
    '|Clerk : Unknown',
    'c|Bye',
    '22|ORDER NO: 21',
    'cut',
  ]);
});

const refundedTip = { total: 20, paid: [card('a', { received: 2, tip: true, refunded: 2 })] };
const onTerminal = (transactionId: string) =>
  card('a', { payResponse: { result: 'APPROVED', transactionReference: 'o1', transactionId, customerReceipt: `copy ${transactionId}` } });
const refundResponse = { result: 'APPROVED', customerReceipt: 'refund copy' };

it.each<[string, Partial<Receipt>, Partial<PrinterSetting>, has: string[], lacks?: string]>([
  ['totals without option prices', { bill: { item } }, { showPriceSimple: 'y' }, ['|1] Latte x2 … $7.00', '|   Cup - Own … ']],
  ['no GST on a negative total', { bill: { total: -5 } }, {}, ['b|Total … -$5.00', 'b|*GST included … $0.00']],
  [
    'no more refund than was received',
    { bill: { total: 0, paid: [card('a', { refunded: 30 })] } },
    {},
    ['b|Card Refunded … -$20.00'],
    'copy',
  ],
  ['a refunded tip', { bill: refundedTip }, {}, ['|Card Tip Refunded … -$2.00', 'b|Total … $20.00', 'b|Card Tip Refunded … -$2.00']],
  ['the USB form', { bill: refundedTip }, { type: 'Usb' }, ['c|Cafe', 'cb22|Table. 7', 'b|Card Refunded … -$2.00']],
  [
    'what each adjustment is',
    { bill: { total: 1, adjusttotal: [adjust('Processing fee', 1, { rate: 2 }), adjust('refund', -3, { type: '%' }), adjust('Nil', 0)] } },
    {},
    ['|Surcharge (Processing fee) … +$1.00', '|Refund (refund ) … -$3.00', '|Discount (Nil $) … +$0.00'],
  ],
  [
    "a copy for each of a docket's payments on the platform's terminal",
    { bill: { total: 40, paid: ['1', '2'].map(onTerminal) }, terminalReceipts: true },
    {},
    ['b|copy 1', 'b|copy 2'],
  ],
  [
    'a copy for each transaction',
    { bill: { total: 40, paid: [card('a'), card('b')] }, terminalReceipts: true },
    {},
    ['b|copy a', 'b|copy b'],
  ],
  ['the given terminal text alone', { bill: refundedTip, terminalReceipts: true, terminalReceipt: 'given' }, {}, ['b|given'], 'copy'],
  [
    "the refund's copy on a refunded bill",
    { bill: { total: 0, paid: [card('a', { refundResponse })] }, terminalReceipts: true, header: '[REFUNDED]' },
    {},
    ['c22|[REFUNDED]', 'b|refund copy'],
    'copy a',
  ],
  ['no name for a table order', { customerName: 'Table Order' }, {}, [], 'Name'],
])('prints %s', (_, content, printer, has, lacks = 'NaN') => {
  const paper = printed(content, printer);
  expect(paper).toEqual(expect.arrayContaining(has));
  expect(paper.join('\n')).not.toContain(lacks);
});
