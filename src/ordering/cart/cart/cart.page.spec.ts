import { Injector } from '@angular/core';
import { describe, expect, it } from 'vitest';
import { KeptCart, restoreCart } from '#app';
import { TabStorage } from '#platform';
import { businessDayOn, DAY_MS, dayNames, ordersWantedOn, type Shop, shopClock } from '#records';
import { deviceOn } from '#testing';
import { line, shop } from '#testing/records';
import { getdatepickarray } from '../checkout/pickup-time';
import { CartLines } from '../lines/cart-lines';
import { atTable, cafeWith, openCart, ordersOf, placed, type Visit, visit } from './cart.fixture';

const dayAhead = (days: number) => getdatepickarray(shopClock({}, new Date()), undefined, shop().openhours)[0].options[days].text;

describe('a cart that opens', () => {
  const payMode = (tableOrderPayMode: 1 | 2): Shop => ({ appPayable: true, POS_options: { tableOrderPayMode } });
  const casey: Visit = { uid: 'casey' };
  const restaurant = 'Pay at the Restaurant';

  it.each<[string, Shop, Visit, [asks: boolean, counter: string | undefined, mayPlace: boolean]]>([
    ['at a table that pays afterwards', { appPayable: true }, atTable, [false, undefined, true]],
    ['at a table that pays by card', payMode(1), atTable, [true, undefined, false]],
    ['at a table that may choose', payMode(2), atTable, [true, 'Pay Cash at the Counter', false]],
    ['at a table without a number', {}, { directorderTable: 'patio' }, [false, undefined, false]],
    ['at a table that wants its code', { setTableorderPassword: true }, atTable, [false, undefined, false]],
    [
      'for staff without a table, where tables want a code',
      { setTableorderPassword: true },
      { uid: 'sam', directorder: true },
      [false, restaurant, true],
    ],
    ['from a takeaway link', {}, { directorderTable: 'takeaway', pickup: 'dinein' }, [true, restaurant, true]],
    ['at its own address, where no order type has been chosen', {}, { ...casey, pickup: undefined }, [true, restaurant, true]],
    ['at a shop that takes cards only', { appPayable: true, shopPayable: false }, casey, [true, undefined, false]],
    ['at a shop that never set the switch', { appPayable: true, shopPayable: undefined }, casey, [true, restaurant, false]],
    ['for an order type that the shop does not take', { takeawayable: false }, casey, [true, restaurant, false]],
  ])('%s', async (_, settings, how, expected) => {
    const { cart } = await visit(await cafeWith(settings), how);
    const disabled = cart.visit.isOnline ? cart.clearance.disableCheckout() : cart.clearance.disablePlaceOrder();
    expect([cart.paying.asksPayment, cart.paying.counterOption, !disabled]).toEqual(expected);
  });

  it('prices its lines for the table that was scanned after they were added', async () => {
    const { cart, person } = await visit(await cafeWith({}, { price_dinein: 5.5 }), atTable);
    expect([cart.paying.caltotal().total, person.toasts]).toEqual([5.5, ['Prices have been updated.']]);
  });

  it('goes by the shop of its lines, not by the one it was opened from', async () => {
    const closed = { strictopenhour: true, openhours: dayNames.map(day => ({ day, text: 'Closed' })) };
    const { cart } = await visit(await cafeWith(closed), { inputs: { shopkey: 'other', shopdata: shop({ name: 'Other' }) } });
    expect([cart.visit.shopdata.name, cart.visit.shopclosed]).toEqual(['Test Cafe', true]);
  });

  it("takes no order to another shop's table", async () => {
    const { cart, gv, person } = await visit(await cafeWith(), { ...atTable, inputs: { shopkey: 'other' } });
    await person.tap('No');
    expect([cart.visit.ready, gv.cart.length, person.closings.length]).toEqual([false, 1, 1]);
  });

  it('insists once on the required answer, which reaches the note with the pick-up time', async () => {
    const project = await cafeWith({ cart_option: { scheduleOrderOn: true } });
    const { cart: first, device, person } = await visit(project, { ...atTable, cartcustom: { label: 'Room number', tag: 'Room' } });
    await person.tap('Done');
    expect(person.toasts).toEqual(['Please fill in the field.']);
    await person.fill('204');
    await person.tap('Done');
    first.ngOnDestroy();
    const cart = await openCart(device, { shopkey: 'cafe1' });
    void cart.wishes.showOrderScheduler();
    await person.pick(dayAhead(1), '1:30 pm');
    cart.wishes.comment = 'Knock';
    await cart.sharing.confirm();
    await placed(cart);
    expect((await ordersOf(project))[0].orderinfo.comment).toMatch(/^Pick up: .*, 1:30 pm\r\n## Room: 204##\r\nKnock$/);
  });
});

describe("the customer's choices", () => {
  it('outlast the cart and a reload, and the note also its last dish, so that no allergy is lost', async () => {
    const project = await cafeWith();
    const cartcustom = { label: 'Room number' };
    const { cart, device } = await visit(project, { cartcustom, typed: { customMemo: '204' } });
    const wishes = { comment: 'Allergic to peanuts!', scheduleOrderTime: { text: 'Tomorrow', value: Date.now() + DAY_MS } };
    const customer = { name: 'Robin', contact: '0400000099', email: 'robin@example.com' };
    Object.assign(cart.wishes, wishes);
    Object.assign(cart.customer, customer);
    cart.clearance.tblpwd = '4821';
    cart.wishes.adjustNumberPeople(true);
    const reloaded = await deviceOn(project, { tab: device.get(TabStorage) });
    await restoreCart(reloaded.get(Injector));
    reloaded.gv.cartcustom = cartcustom;
    const again = await openCart(reloaded);
    expect(again).toMatchObject({ wishes: { ...wishes, customMemo: '204' }, customer, clearance: { tblpwd: '4821' }, visit: { pax: 2 } });

    const lines = reloaded.get(CartLines);
    const addFrom = (shopkey: string) => lines.add({ shopkey, shopdata: again.visit.shopdata }, [line()]);
    again.visit.removeitem(again.visit.entry.item[0]);
    addFrom('cafe1');
    expect(reloaded.get(KeptCart).form).toEqual({ shopkey: 'cafe1', comment: 'Allergic to peanuts!' });
    lines.remove(lines.lines[0]);
    addFrom('other');
    expect(again.wishes.comment).toBeNull();
  });

  it('go back to "asap" when the picker is left', async () => {
    const { cart, person } = await visit(await cafeWith());
    void cart.wishes.showOrderScheduler();
    await person.pick(dayAhead(1), '1:30 pm');
    void cart.wishes.showOrderScheduler();
    await person.tapOutside();
    expect([cart.wishes.scheduleOrderType, cart.wishes.scheduleOrderTime]).toEqual(['asap', undefined]);
  });

  it("of a later day are among that day's orders", async () => {
    const project = await cafeWith();
    const { cart, person } = await visit(project, { uid: 'casey' });
    void cart.wishes.showOrderScheduler();
    await person.pick(dayAhead(3), '12:30 pm');
    await cart.sharing.confirm();
    await placed(cart);
    // Late in the evening, the first day that is offered is tomorrow.
    const wanted = new Date((await ordersOf(project))[0].orderinfo.wantedAt!);
    const ordersIn = (days: number) =>
      project.db.list(ordersWantedOn('cafe1', businessDayOn(new Date(Number(wanted) + days * DAY_MS)), {}));
    expect((await Promise.all([-1, 0, 1].map(ordersIn))).map(orders => orders.length)).toEqual([0, 1, 0]);
  });

  it('count 1 to 100 guests, unless a price depends on the count', async () => {
    const { cart, person } = await visit(await cafeWith(), atTable);
    const after = (pax: number, up: boolean) => {
      cart.visit.pax = pax;
      cart.wishes.adjustNumberPeople(up);
      return cart.visit.pax;
    };
    expect([after(0, false), after(0, true), after(1, false), after(99, true), after(100, true)]).toEqual([1, 1, 1, 100, 100]);
    cart.visit.entry.item = [line({ appliedPax: 2 })];
    expect([after(2, true), person.alerts.length]).toEqual([2, 1]);
  });

  it('hold the order back while an e-mail address is in doubt', async () => {
    const { cart } = await visit(await cafeWith());
    cart.customer.email = 'casey@example.con';
    cart.customer.emailValidation();
    expect([cart.customer.emailError, cart.clearance.disableCheckout()]).toEqual(['.con', true]);
    cart.customer.confirmWrongEmail();
    expect(cart.clearance.disableCheckout()).toBe(false);
  });

  it('remove a split item whole', async () => {
    const options = [{ name: 'Side', items: [{ name: 'Cookie', addtionalcost: 1.5, printCategory: 'Bakery' }] }];
    const withCookie = (sepKey: string, quantity: number) => [
      line({ sepKey, quantity, extra: [] }),
      line({ sepKey, quantity, menukey: 'latte', menuname: 'Cookie', menuprice: 1.5, category: 'Bakery', printSeparateItem: true }),
    ];
    const { cart, gv } = await visit(await cafeWith({}, { options }), { lines: [...withCookie('1', 3), ...withCookie('2', 1)] });
    expect([gv.cartcount, cart.paying.caltotal().total]).toEqual([4, 24]);
    cart.visit.removeitem(cart.visit.entry.item[0]);
    expect([gv.cartcount, cart.paying.caltotal().total, cart.visit.entry.item.map(({ num }) => num)]).toEqual([1, 6, [1, 2]]);
    cart.visit.removeitem(cart.visit.entry.item[0]);
    expect([gv.cart, cart.visit.hasLines]).toEqual([[], false]);
  });
});

it.each<[string, Shop, Visit, string[]]>([
  ['a table guest goes back to the shop', {}, atTable, ['back']],
  ['a customer goes home', {}, { uid: 'casey' }, ['/']],
  ["a market's staff go to the board", { businesstype: 'market' }, { uid: 'sam' }, ['/orderrecords']],
])('after the order %s', async (_, settings, how, visited) => {
  const { cart, gv, device } = await visit(await cafeWith(settings), how);
  gv.backtoshophome = true;
  await Promise.all([cart.sending.gomain(), cart.sending.gomain()]);
  expect(device.navigation.visited).toEqual(visited);
});
