/*
 * Runs the older cart against a test café, from the price shown through the card payment to the
 * order that is stored, and checks where it differs from the main cart: fees, terms and notices.
 * Most tests open a visit with `AcartPage` as its page, press pay, and then compare what the guest
 * saw with what the project recorded as charged, ordered and invoiced. The last table needs no
 * page, as it calls `noticesOf` directly.
 */
import { describe, expect, it, vi } from 'vitest';
import { cartModal } from '#ordering/cart';
import { PlacedOrderComponent } from '#ordering/cart/cart';
import {
  atCardArea,
  atTable,
  cafeWith,
  cardOrCounter,
  NOTHING,
  ordersOf,
  outcomeOf,
  placed,
  type Visit,
  visit,
} from '#ordering/cart/testing';
import { CloudFunctions } from '#platform';
import type { Order, Shop } from '#records';
import { line } from '#testing/records';
import * as shopPage from '../shop/shop.fixture';
import { acartModal } from '.';
import { AcartPage } from './acart.page';
import { noticesOf } from './notices';

/**
 * Spread into a visit, this opens the older cart as its page.
 */
const older = { page: AcartPage };
/**
 * Without a rate the processing fee is a flat 45 cents, as the expected amounts below show.
 */
const feeOf = (customerFeeRate?: number): Shop => ({ customer_options: { addProcessingFee: true, customerFeeRate } });

/**
 * The price goes into both the menu and the cart line so that the two agree. `how` is spread last
 * and can therefore replace the page or the lines.
 */
async function atOlderCardArea(price: number, shop: Shop, how: Visit = {}) {
  const project = await cafeWith({ appPayable: true, ...shop }, { price_pickup: price });
  return { project, ...(await atCardArea(project, { ...older, lines: [line({ menuprice: price })], ...how })) };
}

describe('paying by card in the older cart', () => {
  // The surcharge is applied before the fee: 8 plus 10% is 8.80, and the flat 0.45 makes 9.25. In
  // the second row 8.50 becomes 9.35, and 2% on top gives 9.537, rounded to 9.54. At a table the
  // rate applies to a small order too, so 5 at 3% is 5.15, while no rate means 5.45.
  it.each<{ what: string; price: number; shop: Shop; how?: Visit; cents: number }>([
    { what: 'a flat fee on a small takeaway', price: 8, shop: { ...feeOf(), surcharge: 10 }, cents: 925 },
    { what: 'the rate once the surcharge lifts it above $9', price: 8.5, shop: { ...feeOf(2), surcharge: 10 }, cents: 954 },
    { what: 'the rate on a small order at a table', price: 5, shop: { ...feeOf(3), ...cardOrCounter }, how: atTable, cents: 515 },
    { what: 'a flat fee at a table without a rate', price: 5, shop: cardOrCounter, how: atTable, cents: 545 },
  ])('shows and charges $what', async ({ price, shop, how, cents }) => {
    const { project, cart, pay } = await atOlderCardArea(price, shop, how);
    // The cart counts in dollars and the charge in cents; both are checked, so that the guest pays
    // exactly what was shown.
    expect(cart.paying.caltotal().total).toBe(cents / 100);
    await pay('authorised');
    expect((await outcomeOf(project)).charged).toEqual([cents]);
  });

  it('asks a guest for the e-mail address alone, and charges at the second press', async () => {
    const { project, cart, device, person, press, pay, done } = await atOlderCardArea(5.5, {});
    // Watches the calls to the server, to prove that the first press sends none.
    const post = vi.spyOn(device.get(CloudFunctions), 'post');
    Object.assign(cart.customer, { name: 'Robin', contact: undefined, email: undefined });
    // Pressed without waiting for the end, since the prompt for the address has to be answered
    // first; `done` then waits for it.
    press('authorised');
    await person.fill({ email: 'robin@example.com' });
    await person.tap('Done');
    await done();
    expect(person.alerts).toEqual(['Receipt Send To\nPlease fill the email address for a tax invoice.']);
    // The first press only collects the address: nothing has been posted, and the field's warning
    // is off again.
    expect([post.mock.calls, cart.customer.warningEmailField]).toEqual([[], false]);

    await pay('authorised');
    // 5.50 is sent as 550 cents.
    expect(post.mock.calls).toMatchObject([['/adyCardCheckout', { statedata: { amount: 550 } }]]);
    expect(await outcomeOf(project)).toEqual({ charged: [550], orders: ['app-paid'], invoices: ['robin@example.com'] });
    // The contact that was left undefined is stored as an empty string, and a guest has no `uid`.
    expect(await ordersOf(project)).toMatchObject([{ orderinfo: { name: 'Robin', contact: '', uid: null } }]);
  });

  it("is followed by the shop's notices", async () => {
    const { cart, pay } = await atOlderCardArea(8, { customer_options: { ordernotice_general: 'Ring the bell.' } });
    await pay('authorised');
    // The component is built without a template, so its inputs are assigned by hand from the cart
    // that has just paid.
    expect(Object.assign(new PlacedOrderComponent(), { visit: cart.visit, placement: cart.sending.placement }).notices).toEqual([
      'Ring the bell.',
    ]);
  });

  // Whoever hands out the meals goes by this screen.
  it.each([
    { money: 'back on the card', orderinfo: { charged: { amount: 8, refunded: 8 } } },
    { money: 'back in cash', orderinfo: { paid: 'paid' as const, refunded: true, refundcount: 1 } },
  ])('says that it is not paid once the guest has the money $money', async ({ orderinfo }) => {
    const { cart, pay } = await atOlderCardArea(8, {});
    await pay('authorised');
    const { visit, sending } = cart;
    // One screen is kept throughout while `orderdonedata` is replaced, as `notices` has to follow
    // the order's present state.
    const screen = Object.assign(new PlacedOrderComponent(), { visit, placement: sending.placement! });
    const { orderdata } = screen.placement;
    const paid = { ...orderdata!, orderinfo: { ...orderdata!.orderinfo, paid: 'app-paid' } } as Order;
    screen.placement.orderdonedata = paid;
    expect(screen.notices).toEqual([]);
    // Laid over the paid order: the first row refunds all 8 of the 8 charged, the second marks a
    // counter payment as refunded.
    const refunded = { ...paid, orderinfo: { ...paid.orderinfo, ...orderinfo } };
    screen.placement.orderdonedata = refunded;
    expect(screen.notices).toEqual(['Not paid yet. Please pay at the restaurant.']);
    // With state 0 the reminder goes away, although the money is still refunded.
    screen.placement.orderdonedata = { ...refunded, detail: { ...refunded.detail, state: 0 } };
    expect(screen.notices, 'after pick-up').toEqual([]);
  });

  it('never charges a fee that was hidden by choosing the counter', async () => {
    const { project, cart, dropin, pay } = await atOlderCardArea(8, feeOf());
    // Choosing the counter takes the fee off, so the guest now sees 8 instead of 8.45.
    cart.card.paylaterSelected();
    expect(cart.paying.caltotal().total).toBe(8);
    // Selects a card method in the drop-in again while the total on screen is still the one
    // without the fee.
    dropin().active = dropin().methods[0];
    // This press only brings the fee back into view: nothing is charged, and the total becomes
    // 8.45. The next press charges those 845 cents.
    await pay('authorised');
    expect([await outcomeOf(project), cart.paying.caltotal().total]).toEqual([NOTHING, 8.45]);

    await pay('authorised');
    expect((await outcomeOf(project)).charged).toEqual([845]);
  });
});

describe('the older cart', () => {
  // The setting alone does not decide: with lines of another shop in the cart, the main cart opens
  // even here.
  it.each([
    { linesFrom: 'cafe1', load: acartModal.load },
    { linesFrom: 'another', load: cartModal.load },
  ])('opens only for the lines of the shop that keeps it: $linesFrom', async ({ linesFrom, load }) => {
    const device = await shopPage.phoneOn(await shopPage.cafe({ activeOldcart: true }));
    const page = await shopPage.visit(device);
    device.gv.cart = [{ shopkey: linesFrom, item: [line()] }];
    void page.ordering.showcart();
    // Compares the component class itself, which `load` resolves to.
    await expect.poll(() => device.person.saw('modal')[0]?.component).toBe(await load());
  });

  // The line's price depends on the number of guests, yet going from 2 to 3 raises no alert, and
  // the order is stored with 3.
  it('knows no minimum order, and lets guests change their number although a price depends on it', async () => {
    const project = await cafeWith({}, { minimumOrder: true });
    const { cart, person } = await visit(project, { ...older, ...atTable, lines: [line({ minimumOrder: true })], inputs: { pax: 2 } });
    cart.visit.entry.item[0].appliedPax = 2;
    cart.wishes.adjustNumberPeople(true);
    await cart.sharing.confirm();
    await placed(cart);
    expect([person.alerts, await ordersOf(project)]).toMatchObject([[], [{ orderinfo: { pax: 3 } }]]);
  });

  it('keeps the numbers of the lines that stay', async () => {
    const { cart, gv } = await visit(await cafeWith(), { ...older, lines: [line(), line({ comment: 'hot' })] });
    // Removing the first of two lines must not renumber the second, which stays number 2 while the
    // count drops to 1.
    cart.visit.removeitem(cart.visit.entry.item[0]);
    expect([cart.visit.entry.item, gv.cartcount]).toMatchObject([[{ num: 2, comment: 'hot' }], 1]);
  });
});

/**
 * The amount is given as text because the notice shows two decimals, even for whole dollars.
 */
const toFreeDelivery = (amount: string) => `If you order $${amount} more, you will get free delivery.`;

// The rows sit on the limits: 10 is no longer under the minimum, and at 30 the last notice goes.
// Below that the gap is 30 minus the total, so 8 leaves 22.00. Markets and pickups get no notice
// whatever their terms.
it.each([
  { type: 'delivery', total: 8, notices: ['Delivery order should be over $10 at least.', toFreeDelivery('22.00')] },
  { type: 'delivery', total: 10, notices: [toFreeDelivery('20.00')] },
  { type: 'delivery', total: 29.99, notices: [toFreeDelivery('0.01')] },
  { type: 'delivery', total: 30, notices: [] },
  { type: 'delivery', total: 8, terms: { market: true }, notices: [] },
  { type: 'pickup', total: 5, terms: { dineinable: false }, notices: [] },
  { type: 'dinein', total: 5, notices: [] },
  { type: 'dinein', total: 5, terms: { dineinable: false }, notices: ['Dining order feature is deactivated.'] },
] as const)('the notice bar of a $type order of $total with $terms', ({ type, total, terms, notices }) =>
  expect(noticesOf({ shopkey: 'cafe1', item: [line({ menuprice: total })], ...terms }, type)).toEqual(notices),
);
