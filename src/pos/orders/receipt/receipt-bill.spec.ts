/*
 * Checks both ways in which `receiptBill` makes a bill. An order not paid by card gets its
 * surcharge from the active lines, with categories matched through the shop's present names. One
 * that is "app-paid" shows what the card was charged, cancelled dishes included, and what went
 * back. Older orders without `charged` have that amount worked out from their rates.
 */
import { expect, it } from 'vitest';
import { amountText, type MenuCategory, type OrderInfo } from '#records';
import { line, order } from '#testing';
import { redPlate } from '#testing/records';
import { docketOf } from '../day';
import { receiptBill } from './receipt-bill';

const food = line({ category: 'Food', total: 20 });
const drink = line({ category: 'Bar', total: 10 });
/**
 * Costs nothing itself, so whatever it adds to a bill comes from its two plates.
 */
const roll = line({ category: 'Food', total: 0, quantity: 2, selectedPlate: redPlate });
const shopcatelist = [{ name: 'Bar', nosurcharge: true } as MenuCategory];
/** It has renamed the bar since. */
const shop = { newOrderedCate: [{ name: 'Drinks', slug: 'drinks', formerly: ['Bar'] }] };

// The surcharge is 10 percent of what is not exempt. With the renamed bar that is 20 out of 40, so
// 2. In the takeaway the plates bring 9, and 2.90 falls on 29; without them in the base it would
// be 2.00.
it.each([
  { why: 'leaves out exempt categories', item: [food, drink], subtotal: 30, total: 32 },
  {
    why: 'leaves them out also when they are called otherwise by now',
    item: [food, drink, { ...drink, category: 'Drinks' }],
    subtotal: 40,
    total: 42,
  },
  { why: 'leaves out a cancelled line', item: [food, { ...food, canceled: true }], subtotal: 20, total: 22 },
  { why: 'falls on everything when all is exempt', item: [drink], subtotal: 10, total: 11 },
  { why: 'falls on the plates of a takeaway', item: [food, roll], subtotal: 29, total: 31.9 },
])("a receipt's surcharge $why", ({ item, subtotal, total }) => {
  const placed = order({ item, orderinfo: { surcharge: 10, addProcessingFee: true }, detail: { shopcatelist } });
  expect(receiptBill(docketOf('a', placed), shop)).toMatchObject({ subtotal, total });
});

const refundedOnce = { amount: 35, refunded: 10 };
// `rows` are what follows the two dishes on the receipt. The flat fee is what the charge leaves
// over the dishes: 30.45 less 30 is 0.45. The last row has no `charged`, so the amount is worked
// out: 30 and 5 for delivery.
it.each<[why: string, Partial<OrderInfo>, rows: string[]]>([
  ['a delivery', { pickup: 'delivery', deliveryfee: 5, charged: { amount: 35, refunded: 0 } }, ['Delivery fee 5.00']],
  ["an older cart's flat fee", { addProcessingFee: true, charged: { amount: 30.45, refunded: 0 } }, ['Processing fee 0.45']],
  ['a dish that was cancelled since', { deliveryfee: 5, charged: refundedOnce }, ['Delivery fee 5.00', 'refunded 10.00']],
  ['an older delivery', { deliveryfee: 5 }, ['Delivery fee 5.00']],
])('tells what the card has paid for %s', (_, orderinfo, rows) => {
  // The drink is cancelled, yet expected among the lines below, because the card had paid for it.
  const item = [food, { ...drink, canceled: 'outstock' as const }];
  const {
    item: lines,
    adjusttotal = [],
    paid = [],
    total,
  } = receiptBill(docketOf('a', order({ paid: 'app-paid', item, orderinfo })), shop);
  expect(paid).toMatchObject([{ type: 'APP-PAID(Card)', received: total }]);
  expect(total).toBe(orderinfo.charged?.amount ?? 35);
  // Lines, charges and refund in one list, so a row too many fails as well as a missing one. A
  // refund of 0 gives no row.
  expect([
    ...lines.map(({ menuname, total }) => `${menuname} ${amountText(total)}`),
    ...adjusttotal.map(({ name, amount }) => `${name} ${amountText(amount)}`),
    ...paid.flatMap(({ refunded }) => (refunded ? `refunded ${amountText(refunded)}` : [])),
  ]).toEqual(['Latte 20.00', 'Latte 10.00', ...rows]);
});

it('knows a full refund of an online payment to the cent', () => {
  // 12.34 plus 1.75 percent is 12.55595, so the card paid 12.56, just what was refunded.
  const orderinfo = { addProcessingFee: true, customerFeeRate: 1.75, refundamount: 12.56 };
  const placed = order({ paid: 'app-paid', item: [line({ total: 12.34 })], orderinfo });
  expect(receiptBill(docketOf('a', placed), shop).paid).toMatchObject([{ refunded: 12.56, fullRefunded: true }]);
});

// The fee falls on the goods with their surcharge: 30 and 10 percent make 33, and 5 percent on
// that, the usual rate as the order names none, makes 34.65.
it.each([
  { addProcessingFee: true, total: 34.65 },
  { addProcessingFee: false, total: 33 },
])('works out the card payment of an older order, and what it got back: %o', ({ addProcessingFee, total }) => {
  const orderinfo = { surcharge: 10, addProcessingFee, refundamount: 5 };
  const bill = receiptBill(docketOf('a', order({ paid: 'app-paid', item: [food, drink], orderinfo })), shop);
  expect([bill.subtotal, bill.total, bill.paid?.[0].refunded]).toEqual([30, total, 5]);
});
