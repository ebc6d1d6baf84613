/*
 * Checks the surcharge and the online refund that `receiptBill` works out for a docket.
 */
import { expect, it } from 'vitest';
import type { MenuCategory } from '#records';
import { line, order } from '#testing';
import { docketOf } from './day';
import { receiptBill } from './receipt-bill';

const food = line({ category: 'Food', total: 20 });
const drink = line({ category: 'Bar', total: 10 });
const shopcatelist = [{ name: 'Bar', nosurcharge: true } as MenuCategory];

// At 10 percent the first row charges only the food: 2 on 20, so 32. The cancelled line adds to
// the base but not to the subtotal: 4 on 40, so 24.
it.each([
  { why: 'leaves out exempt categories', item: [food, drink], subtotal: 30, total: 32 },
  { why: 'counts a cancelled line', item: [food, { ...food, canceled: true }], subtotal: 20, total: 24 },
  { why: 'falls on everything when all is exempt', item: [drink], subtotal: 10, total: 11 },
])("a receipt's surcharge $why", ({ item, subtotal, total }) => {
  // The processing fee is switched on but must not show, as these orders are not paid online.
  const placed = order({ item, orderinfo: { surcharge: 10, addProcessingFee: true }, detail: { shopcatelist } });
  expect(receiptBill(docketOf('a', placed))).toMatchObject({ subtotal, total });
});

it('knows a full refund of an online payment to the cent', () => {
  // 12.34 plus 1.75 percent is 12.55595, which equals 12.56 only when compared in cents.
  const orderinfo = { addProcessingFee: true, customerFeeRate: 1.75, refundamount: 12.56 };
  const placed = order({ paid: 'app-paid', item: [line({ total: 12.34 })], orderinfo });
  expect(receiptBill(docketOf('a', placed)).paid).toMatchObject([{ refunded: 12.56, fullRefunded: true }]);
});
