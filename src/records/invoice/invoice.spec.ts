/*
 * Checks an invoice from its rows up to the finished mail. The first tests read the plain rows of
 * totalRows and lineRows, where order, signs and numbering show without markup. Those of the mail
 * then build the HTML and read it back as plain text. The last ones start from an order and the
 * sum charged, so that chargedBill and totalRows have to agree.
 */
import { describe, expect, it } from 'vitest';
import { line, order, plainText } from '#testing';
import type { BillAdjust, SubBill } from '../bill';
import { chargedBill } from '../charged-bill';
import { Rich } from '../markup';
import { type Invoice, invoiceMail } from './invoice';
import { lineRows, totalRows } from './rows';

/**
 * A total of 22 holds exactly 2.00 of GST, since the tax is an eleventh of it.
 */
const bill = (fields: Partial<SubBill> = {}): SubBill => ({ item: [line()], subtotal: 22, total: 22, ...fields });
const adjust = (name: string, rate: number, type: BillAdjust['type'], amount: number, inherit: BillAdjust['inherit'] = ''): BillAdjust => ({
  title: amount < 0 ? 'discount' : 'addlcharge',
  name,
  rate,
  type,
  amount,
  inherit,
});
/**
 * The kind of a row is left out here, so these tests don't cover it.
 */
const totals = (subBill: SubBill) => totalRows(subBill).map(({ label, amount }) => `${label} ${amount}`);

describe('the totals', () => {
  it('have a sub total only with a list of adjustments, be it empty', () => {
    expect(totals(bill())).toEqual(['Total $ 22.00', 'GST included $ 2.00']);
    expect(totals(bill({ adjusttotal: [] }))[0]).toBe('Sub Total $ 22.00');
  });

  // The inherited staff discount stands above the split, the other adjustments below it. Rates are
  // printed with their sign turned, so 1.5 reads "-1.5%". The refund amount is 5 + 2.50 over both
  // payments.
  it('stand in their order on a split bill with refunds', () => {
    const adjusttotal = [
      adjust('Surcharge', 1.5, '%', 0.333),
      adjust('Staff', 10, '%', -2.2, 'yes'),
      adjust('Part refund', 5, '$', -5),
      adjust('Processing fee', 0, '$', 1.1),
    ];
    const paid: SubBill['paid'] = [
      { type: 'Cash', received: 20, change: 3, refunded: 5 },
      { type: 'Card', received: 4, tip: true, refunded: 2.5 },
    ];
    expect(totals(bill({ adjusttotal, paid, carryout: 4, splitby: 2, rounding: -0.02 }))).toEqual([
      'Sub Total $ 22.00',
      'Pay at other bill $ 4.00',
      'Discount (Staff -10%) - $ 2.20',
      'Split By 2 person',
      'Surcharge (Surcharge -1.5%) + $ 0.33',
      'Refund (Part refund $-5) - $ 5.00',
      'Processing fee + $ 1.10',
      'Refund Amount -$ 7.50',
      'Total $ 22.00',
      'Rounding - $ 0.02',
      'GST included $ 2.00',
      'Cash paid $ 20.00',
      'Refunded -$ 5.00',
      'Change $ 3.00',
      'Card tip $ 4.00',
      'Refunded -$ 2.50',
    ]);
  });
});

// At a quantity of 2 the oat milk costs 2 × 0.80 = 1.60, while the adjustment stays at 1.00. The
// hidden "N/A" has no note, but its empty price comes last.
it('numbers lines over a split-off option, and keeps a price row for a hidden option', () => {
  const extra = [
    { title: 'Size', name: 'Regular', price: 0 },
    { name: 'N/A', price: 0 },
    { name: 'Oat', price: 0.8 },
  ];
  const rows = lineRows([line({ quantity: 2, extra, adjust: [adjust('Spilt', 1, '$', -1)] }), line({ printSeparateItem: true }), line()]);
  expect(rows.map(({ number }) => number)).toEqual([1, undefined, 2]);
  expect(rows[0]).toMatchObject({ notes: ['Size - Regular', 'Oat', 'Spilt -$1.00'], price: '$9.00', optionPrices: ['', '+$1.60', ''] });
});

describe('the mail', () => {
  const settings = { sender: 'n@x.example', contact: 'c@x.example', webAddress: '', checkmarkImage: '', logoImage: '' };
  // Fields given here replace the default shop, order or bill as a whole.
  const mail = (invoice: Partial<Invoice>) =>
    invoiceMail({ shop: { name: 'Cafe' }, order: order(), bill: bill(), ...invoice }, '', settings);

  // The date is made in local time, so the result doesn't hang on the time zone. The \s before
  // "pm" also accepts the narrow no-break space that some ICU versions put there.
  it.each([
    [{ order: { ...order({ tableno: 7 }), ordernoArr: ['1021', '1022', '1025'] }, suffix: ' - 02' }, 'Table. 7 #1021 ~ #1025 - 02'],
    [{ order: order({ tableno: 7, detail: { dineinno: 3 } }) }, 'Dine-in 3 #100001'],
    [{ order: { ...order(), timenow: new Date(2026, 2, 4, 18, 5, 9) } }, /Issued date : 04\/03\/2026, 6:05:09\spm/],
    [{ bill: bill({ paid: [{ type: 'Card', received: 22, refunded: 5 }] }) }, /Refund Grant\s+Here's your refund invoice for Cafe/],
  ])('says what it is for: %#', (invoice, words) => expect(plainText(new Rich(mail(invoice).content))).toMatch(words));

  // The sender loses quotes, colons and angle brackets, whereas the content keeps a name's
  // brackets as escaped text.
  it('lets no name become markup or another sender', () => {
    const { from, content } = mail({ shop: { name: 'A" <x@y.z>\r\nBcc: b' }, bill: bill({ item: [line({ menuname: '<i>Tea' })] }) });
    expect(from).toBe('NoReply_A x@y.z Bcc b <n@x.example>');
    expect(content).not.toMatch(/<i>|<x@/);
    expect(plainText(new Rich(content))).toContain('<i>Tea');
  });
});

// The surcharge is 10% of the 6.50 for item and plate, without the delivery fee: 0.65 in all three
// cases. In the first, 6.50 + 0.65 + 0.36 gives 7.51.
it.each([
  { orderinfo: { surcharge: 10, addProcessingFee: true }, charged: 7.51, rows: ['$ 6.50', '+ $ 0.65', '+ $ 0.36', '$ 7.51'] },
  { orderinfo: { surcharge: 10, deliveryfee: 5 }, charged: 12.15, rows: ['$ 11.50', '+ $ 0.65', '$ 12.15'] },
  {
    orderinfo: { surcharge: 10, deliveryfee: 5, addProcessingFee: true },
    charged: 12.5,
    rows: ['$ 11.50', '+ $ 0.65', '+ $ 0.35', '$ 12.50'],
  },
])('the bill of a card order with a plate adds up to the $charged charged', ({ orderinfo, charged, rows }) => {
  const item = [line({ selectedPlate: { key: 'r', name: 'Red plate', price: 2, color: 'red' } })];
  // The two rows after the total are cut off, so the total is the last amount compared.
  const amounts = totalRows(chargedBill(order({ item, orderinfo }), charged)).map(({ amount }) => amount);
  expect(amounts.slice(0, -2)).toEqual(rows);
});
