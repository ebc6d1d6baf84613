import { expect, it } from 'vitest';
import { wallClock } from '#records';
import { menuItem } from '#testing/records';
import { burger, cafeWith, tap } from '../detail/detail.fixture';
import { CartLines } from './cart-lines';

async function cartWithMealAndBurger() {
  const cafe = await cafeWith(burger({ price_dinein: 12 }));
  cafe.gv.qrkey = 't12';
  await tap(cafe.open(), 'Chips and a drink').asyncAddtoCard();
  await cafe.open().asyncAddtoCard();
  return { ...cafe, cart: cafe.device.get(CartLines) };
}

it('removes a line with what was split off from it, and the entry with the last line', async () => {
  const { cart, gv } = await cartWithMealAndBurger();
  cart.remove(cart.lines[0]);
  expect([cart.lines.map(line => line.total), gv.cartcount]).toEqual([[10], 1]);
  cart.remove(cart.lines[0]);
  expect([gv.cart, gv.cartcount]).toEqual([[], 0]);
});

it('prices its lines anew for another order type, and to the letter the same for their own', async () => {
  const { cart, gv, shopdata } = await cartWithMealAndBurger();
  const before = structuredClone(cart.lines);
  expect(before.map(line => line.qrkey)).toEqual(['t12', undefined, 't12']);
  expect(await cart.reprice({ shop: shopdata, type: 'pickup', now: wallClock('2026-03-04T12:00') })).toEqual([]);
  expect(cart.lines).toEqual(before);
  await cart.reprice({ shop: shopdata, type: 'dinein', now: wallClock('2026-03-04T12:00') });
  expect([cart.lines.map(line => line.total), gv.cart[0].pricedFor, gv.cartcount]).toEqual([[18, 1, 12], 'dinein', 2]);
});

it('rounds the total of a line once, however its units were added', async () => {
  const cafe = await cafeWith(menuItem({ price_pickup: 8.5, discountrate: 15, discount_ordertype: { takeaway: true } }));
  await cafe.open().asyncAddtoCard();
  await cafe.open().asyncAddtoCard();
  expect(cafe.device.get(CartLines).lines).toMatchObject([{ quantity: 2, total: 14.45 }]);
});
