/*
 * Pays for the same awkwardly priced item under several kinds of visit and checks that the cart,
 * the drop-in, the charge and the mailed invoice all state one amount. A last case checks that a
 * delivery without a contact number stops at a request for it.
 */
import { expect, it } from 'vitest';
import { positionAt } from '#platform/maps';
import { type MenuItem, moneyText, type Shop } from '#records';
import { line, stamp } from '#testing/records';
import { atTable, cafeWith, type Visit } from '../cart/cart.fixture';
import { atCardArea, cardOrCounter, outcomeOf } from './card.fixture';

/** Its discounted prices hold parts of a cent, and it comes on a plate that costs extra. */
const awkward: Partial<MenuItem> = {
  price_pickup: 19.95,
  price_dinein: 21.35,
  price_delivery: 22.15,
  discountrate: 15,
  discount_ordertype: { takeaway: true, dinein: true, delivery: true },
  selectedPlateIdx: 0,
  selectedPlate: { key: 'red', name: 'Red', color: 'red', price: 3.3 },
};
const fees: Shop = { customer_options: { addProcessingFee: true, customerFeeRate: 1.75, customerFeeRateForTakeaway: 1.1 } };
const delivery: Visit = { pickup: 'delivery', locsetting: { type: 'saved', range: 9, address: '1 Vulture St', lat: -27.48, lng: 153.01 } };

// Amounts are in cents. Dining in without a fee: 21.35 less 15% is 18.1475, plus the 3.30 plate
// 21.4475, times three 64.3425. Rounded to 64.34 before the 12.5% surcharge, that gives 72.38;
// unrounded it would give 72.39. The 1.75% fee then makes it 73.65.
it.each<[string, Shop, Visit, number]>([
  ['a takeaway at its own fee', fees, {}, 6912],
  ['dining in', fees, { pickup: 'dinein' }, 7365],
  ['dining in without a fee', {}, { pickup: 'dinein' }, 7238],
  ['a table, which always has a fee', cardOrCounter, atTable, 7600],
  ['a free delivery, which never has one', fees, delivery, 7468],
  ['a small delivery', fees, { ...delivery, lines: [line()] }, 2990],
])('screen, pay button, charge and invoice agree on %s', async (_, settings, how, cents) => {
  const project = await cafeWith({ appPayable: true, surcharge: 12.5, ...settings }, awkward);
  const position = positionAt({ latitude: -27.47, longitude: 153.02 });
  await project.db.set('driver/dev', { ondrive: true, position, lastupdate: stamp() });
  // The visit is spread last, so the small delivery's own single line replaces the three.
  const { cart, dropin, pay } = await atCardArea(project, { lines: [line({ quantity: 3 })], ...how });
  // The cart holds a number of dollars, the drop-in a formatted text, so each is compared in its
  // own form.
  expect([cart.paying.caltotal().total, dropin().amount]).toEqual([cents / 100, moneyText(cents / 100)]);

  await pay('authorised');
  expect((await outcomeOf(project)).charged).toEqual([cents]);
  expect(project.cloud.outbox.mails.list(project.id)[0].content).toContain(`$ ${(cents / 100).toFixed(2)}`);
});

it('a delivery is not paid before the driver has a number to call', async () => {
  const { cart, person, press } = await atCardArea(await cafeWith({ appPayable: true }, awkward), delivery);
  cart.customer.contact = '';
  press('authorised');
  await expect.poll(() => person.alerts).toEqual([expect.stringContaining('Information Required')]);
});
