/*
 * Checks who may find, place, change and refund orders. New orders mostly come from the carts' own
 * code, buildOrder and asUnchecked, so the rules meet what that code really writes, while stored
 * ones come from the fixture's order. The later tables cover writes made without a connection:
 * these carry what the device knew of the order, and are expected to fail if the stored order no
 * longer agrees.
 */
import { addDoc, collection, deleteField, getCountFromServer, query, serverTimestamp, where } from 'firebase/firestore';
import { expect, it } from 'vitest';
import { asUnchecked } from '#ordering/cart/checkout';
import { cartEntryOf } from '#records/lines';
import { buildOrder, type Sale } from '#records/sale';
import { line, shop } from '#testing/records';
import { add, get, list, platform, remove, set, team, update, whoMay } from './table.fixture';
import { everybody, hoursAgo, order, townSeenBy } from './town.fixture';

const ofShop = where('detail.shopkey', '==', 'cafe');
const ofTable = where('detail.tableno', '==', 7);
const since = (hours: number) => where('orderinfo.orderdate', '>', hoursAgo(hours));
/**
 * The caller's fields follow the server's date and can replace it: hoursAgo(-400 * 24) dates the
 * order 400 days ahead.
 */
const keyedIn = (info: object = {}, detail: object = {}) => order({ orderdate: serverTimestamp(), ...info }, detail);

const sale: Sale = {
  entry: {
    ...cartEntryOf({ shopkey: 'cafe', shopdata: shop({ newOrderedCate: [{ name: 'Hot Drinks', slug: 'hotdrinks' }] }) }),
    item: [line()],
    pricedFor: 'dinein',
  },
  shop: shop(),
  pickup: 'dinein',
  table: '7',
  byCard: false,
};
/**
 * Built once for all rows. Each call of placed spreads it into new objects, so the changes of one
 * row do not reach the next.
 */
const cartsOrder = buildOrder(sale, {
  orderno: '123456',
  isStaff: false,
  comment: 'No peanuts',
  wantedAt: '2026-03-04T18:30',
  tableName: 'Patio',
});
/** As a customer's device writes it. */
const placed = (info: object = {}, detail: object = {}) => ({
  ...cartsOrder,
  orderinfo: { ...asUnchecked(cartsOrder, { lastMove: 0 }).orderinfo, shortno: 301, orderdate: serverTimestamp(), ...info },
  detail: { ...cartsOrder.detail, ...detail },
});

const ownOrders = {
  'order/b': order({ uid: 'customer', customerorder: true, orderno: '5' }),
  'order/c': order({ uid: 'rival', customerorder: false }),
};

// Firestore judges a list by its filters, not by the documents that happen to match. That is why
// listing by uid alone is refused even to rival, whose uid it is, while the customer's list also
// filters on customerorder. The team may ask for cafe and cc_cafe together, as the latter holds
// the cafe's removed orders.
whoMay('finding orders', ownOrders, [
  ['follow one by its id', get('order/a'), everybody],
  ["list a table's", list('order', ofShop, ofTable, since(4)), team],
  ['find them by their numbers', list('order', ofShop, where('orderinfo.orderno', 'in', ['123456', '123457']), since(4)), team],
  ["list the shop's", list('order', ofShop, since(4)), team],
  ["count the shop's", db => getCountFromServer(query(collection(db, 'order'), ofShop)), team],
  ["list the shop's with the removed ones", list('order', where('detail.shopkey', 'in', ['cafe', 'cc_cafe'])), team],
  ["list two shops'", list('order', where('detail.shopkey', 'in', ['cafe', 'bar'])), platform],
  ["list a table's in every shop", list('order', ofTable, since(4)), platform],
  [
    "list a customer's",
    list('order', where('orderinfo.uid', '==', 'customer'), where('orderinfo.customerorder', '==', true)),
    ['customer', ...platform],
  ],
  ['list what they had keyed in before they left', list('order', where('orderinfo.uid', '==', 'rival')), platform],
]);

// Most rows change one field of an order that everybody may place, so a shorter list of people is
// down to that field. What a shop settles itself, such as 'paid' at the counter, leaves the team;
// what tells of money moved online, such as 'app-paid', piid or charged, leaves the platform. Shop
// coded belongs to rival, which is why he may still order there.
whoMay('placing orders', { 'list/coded': { uid: 'rival', status: 6, setTableorderPassword: true } }, [
  ['place one that is to be checked', add('order', placed()), everybody],
  ['place one that is not', add('order', keyedIn()), team],
  ['place one that will stand at its table next year', add('order', keyedIn({ orderdate: hoursAgo(-400 * 24) })), platform],
  ['place one that nobody can change', add('order', { ...keyedIn(), lineShifts: null }), platform],
  ["place one with the kitchen's marks", add('order', { ...placed(), itemstate: { item_0: 3 } }), team],
  ['place one without any states of lines', add('order', { ...placed(), itemstate: null }), team],
  ['place one that counts as bumped', add('order', { ...placed(), nextstate: true }), team],
  ['place one with a negative total', add('order', placed({ ordertotal: -5 })), team],
  ['place one with hundreds of lines', add('order', placed({}, { item: Array(301).fill({}) })), team],
  ['place one whose number says that it is paid', add('order', placed({ orderno: '501 APP-PAID' })), team],
  ['place one whose short number says so', add('order', placed({ shortno: 'APP-PAID' })), team],
  ['place one as if staff had keyed it in', add('order', placed({ customerorder: false })), team],
  ['place one that is paid at the counter', add('order', placed({ paid: 'paid' })), team],
  ['place one that is refunded', add('order', placed({ refundamount: 4.5 })), team],
  ['place one that is paid online', add('order', placed({ paid: 'app-paid' })), platform],
  ["place one with somebody's payment id", add('order', placed({ piid: 'a##b##c' })), platform],
  ['place one with a paid tip', add('order', placed({ shoptip: { amount: 50, paid: true } })), platform],
  ['place one that a card has paid', add('order', placed({ charged: { amount: 4500, refunded: 0 } })), platform],
  ['place one with a negative surcharge', add('order', placed({ surcharge: -50 })), platform],
  ['place one with plates that take something off', add('order', placed({ platetotal: -4 })), platform],
  ["place one in the marketplace's name", add('order', placed({ uberOrderId: 'u1' })), platform],
  ["place one in the customer's name", add('order', placed({ uid: 'customer' })), ['customer', ...platform]],
  ['place one where tables have codes', add('order', placed({}, { shopkey: 'coded' })), ['rival', ...platform]],
  ['place one at a table of a shop that is not approved', add('order', placed({}, { shopkey: 'bar' })), ['rival', ...platform]],
  [
    'place one at a shop that is not approved',
    add('order', placed({ pickup: 'pickup' }, { shopkey: 'bar', tableno: null })),
    ['rival', ...platform],
  ],
  ['place an unpaid delivery', add('order', placed({ pickup: 'delivery' }, { tableno: null })), team],
  ['place an unpaid takeaway', add('order', placed({ pickup: 'pickup' }, { tableno: null })), everybody],
  ['place one with a date of their own', add('order', order({ unchecked: true })), team],
  ['place one over another', set('order/a', placed()), platform],
]);

// Spoils the fields of orderinfo and detail one at a time and expects every write to fail. The
// names are read from placed, so a field that the carts add later is tried without a change here.
it('places no order for a guest with a field that is not as the carts write it', async () => {
  const { db } = await townSeenBy('guest');
  const { orderinfo, detail } = placed();
  // Makes one object per field, with a value of the wrong type: a list becomes the text 'none',
  // and anything else, null included, becomes the list [7]. The field cleared is tried in addition
  // to those of the order.
  const oddly = (fields: object) =>
    Object.entries({ ...fields, cleared: null }).map(([name, value]) => ({ [name]: Array.isArray(value) ? 'none' : [7] }));
  const odd = [...oddly(orderinfo).map(info => ({ info, detail: {} })), ...oddly(detail).map(change => ({ info: {}, detail: change }))];
  // Refusals are the expected result, so allSettled is needed: Promise.all would reject at the
  // first one and hide the other outcomes.
  const outcomes = await Promise.allSettled(odd.map(({ info, detail }) => addDoc(collection(db, 'order'), placed(info, detail))));
  // Outcomes keep the order of odd, so the index leads back to the case. A failing run then shows
  // which fields were let through.
  expect(odd.filter((_, at) => outcomes[at].status === 'fulfilled')).toEqual([]);
});

/**
 * The same refund goes onto a counter order and a card order, and the rows contrast them: the team
 * may take it back on the first but not lower it on the second.
 */
const refundedOnce = { refundamount: 2, refundcount: 1, refunded: true };
/**
 * The orders differ in how they were paid. Of the 20 that were charged, online has had 5 refunded
 * and given-back all 20, so only the latter has nothing left on the card. In unrefunded the
 * refundamount is null, so its first refund starts from an empty field instead of a number.
 */
const stored = {
  'order/removed': order({}, { shopkey: 'cc_cafe' }),
  'order/unchecked': order({ unchecked: true }),
  'order/counter': order({ paid: 'paid', ...refundedOnce }),
  'order/card': order({ paid: 'app-paid', piid: 'a##b##c', ...refundedOnce }),
  'order/unrefunded': order({ paid: 'app-paid', refundamount: null }),
  'order/online': order({ paid: 'app-paid', charged: { amount: 20, refunded: 5 }, refundcount: 1 }),
  'order/given-back': order({ paid: 'app-paid', charged: { amount: 20, refunded: 20 }, refundcount: 1 }),
  'order/direct': order({ paid: 'app-paid', charged: { amount: 20, refunded: 0 }, toMerchant: true }),
  'order/tipped': order({ paid: 'paid', shoptip: { amount: 5, paid: true } }),
  'order/delivery': order({ paid: 'app-paid', pickup: 'delivery' }),
  'order/takeaway': order({ paid: 'app-paid', pickup: 'pickup' }),
};

// A dotted key changes one nested field and leaves its neighbours alone. The team's reach shrinks
// once an order is paid online: it may change the total of order/a, but not raise that of
// order/card. It may count a refund on from 1 to 2, yet a leap to 1e6 is left to the platform, and
// so is a date 400 days back where 30 days are fine.
whoMay('changing orders', stored, [
  ['mark one paid', update('order/a', { 'orderinfo.paid': 'paid' }), team],
  ['hide one from the home page', update('order/a', { hidemain: true }), ['customer', ...team]],
  ['swell one that every till fetches', update('order/a', { hidemain: 'x'.repeat(9000) }), team],
  ['remove one from the board', update('order/a', { 'detail.shopkey': 'cc_cafe' }), team],
  ['move one to another shop', update('order/a', { 'detail.shopkey': 'bar' }), platform],
  ['delete one', remove('order/a'), platform],
  ['delete a removed one', remove('order/removed'), platform],
  ['date one by when it was sold', update('order/counter', { 'orderinfo.orderdate': hoursAgo(30 * 24) }), team],
  ['hide one in another year', update('order/counter', { 'orderinfo.orderdate': hoursAgo(400 * 24) }), platform],
  ['mark one paid online', update('order/a', { 'orderinfo.paid': 'app-paid' }), platform],
  ['give one to another customer', update('order/a', { 'orderinfo.uid': 'rival' }), platform],
  ['confirm one that is not checked yet', update('order/unchecked', { 'detail.state': 2 }), team],
  ['call it checked', update('order/unchecked', { 'orderinfo.unchecked': deleteField() }), platform],
  ['change the total of an unpaid one', update('order/a', { 'orderinfo.ordertotal': 9 }), team],
  ['serve a card order', update('order/card', { 'detail.state': 0 }), team],
  ["raise a card order's total", update('order/card', { 'orderinfo.ordertotal': 4500 }), platform],
  ['have the guest of a card order eat in', update('order/takeaway', { 'orderinfo.pickup': 'dinein' }), team],
  ['have a paid delivery fetched, for a lower fee', update('order/delivery', { 'orderinfo.pickup': 'pickup' }), platform],
  ['make a card order a delivery', update('order/takeaway', { 'orderinfo.pickup': 'delivery' }), platform],
  ['say what a card has paid', update('order/card', { 'orderinfo.charged.amount': 4500 }), platform],
  ['add to one that was tipped', update('order/tipped', { 'orderinfo.ordertotal': 9, 'orderinfo.platetotal': 2 }), team],
  ['have an old tip paid out again', update('order/tipped', { 'orderinfo.orderdate': hoursAgo(2) }), platform],
  ['have a payment paid out that went to the shop', update('order/counter', { 'orderinfo.toMerchant': false }), platform],
  ['take a surcharge off the price', update('order/a', { 'detail.surcharge': -50 }), platform],
  ["lower a card order's fee", update('order/card', { 'orderinfo.appFeeRate': 0 }), platform],
  ['book a first refund on a card order', update('order/unrefunded', { 'orderinfo.refundamount': 3, 'orderinfo.refundcount': 1 }), team],
  ['book another', update('order/card', { 'orderinfo.refundamount': 3, 'orderinfo.refundcount': 2 }), team],
  ['book one where the card has paid the shop itself', update('order/direct', { 'orderinfo.refundcount': 1 }), team],
  ['make up refunds of what the platform owes', update('order/online', { 'orderinfo.refundcount': 1e6 }), platform],
  ['keep the money of one from its customer', update('order/online', { 'orderinfo.refunded': true }), platform],
  ['take one out of the payout', update('order/online', { 'orderinfo.paid': 'paid' }), platform],
  ['have it wait for a driver', update('order/online', { 'detail.state': 9 }), platform],
  ['remove it from there', update('order/online', { 'detail.shopkey': 'cc_cafe' }), platform],
  [
    'take money at the counter for one whose card has it back',
    update('order/given-back', { 'orderinfo.paid': 'paid', 'orderinfo.refundcount': 0 }),
    team,
  ],
  ["lower a card order's refund", update('order/card', { 'orderinfo.refundamount': 1 }), platform],
  ["drop the count of a card order's refunds", update('order/card', { 'orderinfo.refundcount': deleteField() }), platform],
  ['call a card order not refunded', update('order/card', { 'orderinfo.refunded': false }), platform],
  ['take a refund back at the counter', update('order/counter', { 'orderinfo.refundamount': 0, 'orderinfo.refunded': false }), team],
]);

const changedOnce = (info: object = {}, detail: object = {}) => ({ ...order(info, detail), lineChanges: { ids: ['one'] } });
const changed = {
  'order/open': changedOnce(),
  'order/paid': changedOnce({ paid: 'paid' }),
  'order/cancelled': changedOnce({}, { state: -1 }),
};
/**
 * Sends the whole list of changes that the device knows of, its own last. The spread comes at the
 * end so that a row can override queued and allowPaid.
 */
const changeLines = (id: string, ids: string[], change: object = {}) =>
  update(`order/${id}`, { lineChanges: { ids, queued: true, allowPaid: false, ...change } });

// A queued change must repeat the stored ids and add its own: after ['one'], the list ['one',
// 'two'] passes, while ['two'] lacks the first, ['other', 'two'] has a different one there, and
// ['one'] adds nothing. Knowing of the payment lets a change through on a paid order, but not on a
// cancelled one, which can only be changed with queued set to false.
whoMay('changing lines without a connection', changed, [
  ['make the first change', changeLines('a', ['one']), team],
  ['make the next', changeLines('open', ['one', 'two']), team],
  ['make one that knew nothing of the first', changeLines('open', ['two']), []],
  ['make one that follows another first', changeLines('open', ['other', 'two']), []],
  ['repeat the first', changeLines('open', ['one']), []],
  ['change an order that was paid meanwhile', changeLines('paid', ['one', 'two']), []],
  ['change one that was known to be paid', changeLines('paid', ['one', 'two'], { allowPaid: true }), team],
  ['change one that was cancelled', changeLines('cancelled', ['one', 'two'], { allowPaid: true }), []],
  ['change that one with a connection', changeLines('cancelled', ['one', 'two'], { queued: false }), team],
]);

const cook = (itemstate: object, move: object = {}) => update('order/open', { 'itemstate.item_0': 3, queuedMove: { itemstate, ...move } });
const moveOn = (id: string, from: number) => update(`order/${id}`, { 'detail.state': 3, queuedMove: { from } });

// A marked line is compared with its own state only, so cook({ item_1: 2 }) passes although item_1
// has changed since, and cook({ item_0: 2 }) fails. Once from is sent as well, the whole order
// moves on, and an outdated item_1 is enough to refuse it. The entry for order/open must follow
// the spread to put that order in state 2.
whoMay('moving an order on without a connection', { ...changed, 'order/open': changedOnce({}, { state: 2 }) }, [
  ['move it from the state that it is in', moveOn('open', 2), team],
  ['move one that was cancelled meanwhile', moveOn('cancelled', 2), []],
  ['cook a line, knowing the state of every line', cook({}), team],
  ['cook a line after another one was served', cook({ item_1: 2 }), team],
  ['cook a line that was served meanwhile', cook({ item_0: 2 }), []],
  ['move the order on with it after another one was served', cook({ item_1: 2 }, { from: 2 }), []],
]);

const finish = (id: string, paid: object = {}) => update(`order/${id}`, { 'detail.state': 0, 'detail.processdone': true, ...paid });
const refused = { 'order/refused': order({ paid: 'pay-failed' }), 'order/cancelled': order({ paid: 'pay-failed' }, { state: -1 }) };

// An order with a refused card may be finished only if the same write marks it paid. A cancelled
// one, in state -1, may leave the board without that.
whoMay('taking an order off the board whose card was refused', refused, [
  ['take it off unpaid', finish('refused'), []],
  ['take it off with its money', finish('refused', { 'orderinfo.paid': 'paid' }), team],
  ['take off one that is cancelled', update('order/cancelled', { 'detail.processdone': true }), team],
]);

const reseat = (id: string, table: number | null) => update(`order/${id}`, { 'detail.tableno': 7, queuedMove: { table } });
const seated = { 'order/five': order({}, { tableno: 5 }), 'order/cancelled': order({}, { state: -1, tableno: null }) };

// Order five is at table 5, so a device that saw it at 4 is refused. The cancelled order is
// refused although its table matches, null on both sides, so its state counts too.
whoMay('moving an order to a table without a connection', seated, [
  ['move it from the table that it is at', reseat('five', 5), team],
  ['move it from one that it has left', reseat('five', 4), []],
  ['seat one that was cancelled meanwhile', reseat('cancelled', null), []],
]);

/**
 * The key item_0 names a line by its position, which points to another line once lines have moved.
 * The count of moves tells whether the device's positions still hold.
 */
const markReady = (id: string, lineShifts: number) => update(`order/${id}`, { 'itemstate.item_0': 3, lineShifts });

// With 2 stored, a mark sent with 2 passes and one sent with 1 does not; a further move of the
// lines raises the count to 3.
whoMay('marking a line by its position', { 'order/shifted': { ...order(), lineShifts: 2 } }, [
  ['mark one of an order whose lines have never moved', markReady('a', 0), team],
  ['mark one, knowing of every move', markReady('shifted', 2), team],
  ['mark one after missing a move', markReady('shifted', 1), []],
  ['move the lines once more', update('order/shifted', { lineShifts: 3 }), team],
]);

const cardsOnly = { uid: 'rival', status: 6, appPayable: true, shopPayable: false };
const toBeCharged = placed({ paid: 'payrequested', pickup: 'pickup' }, { shopkey: 'cards', tableno: null });

// The payment intent is stored under the id b, so the same order passes as b and is left to the
// platform as c. With a total of 0 no intent is needed.
whoMay('ordering where only cards are taken', { 'list/cards': cardsOnly, 'server/payments/intents/b': { agreedCents: 450 } }, [
  ['with a card announced', set('order/b', toBeCharged), everybody],
  ['without one', set('order/c', toBeCharged), platform],
  ['without one, for nothing', set('order/c', placed({ pickup: 'pickup', ordertotal: 0 }, { shopkey: 'cards', tableno: null })), everybody],
]);

const refund = { order: { detail: { shopkey: 'cafe' } }, amount: 5 };

// Refunds can be read but not written here: booking, lowering and removing one are refused even to
// the platform.
whoMay('refunds of online payments', { 'orderRefund/a': refund }, [
  ["list the shop's", list('orderRefund', where('order.detail.shopkey', '==', 'cafe')), team],
  ["list everybody's", list('orderRefund'), platform],
  ['book one', add('orderRefund', refund), []],
  ['lower one', update('orderRefund/a', { amount: 1 }), []],
  ['remove one', remove('orderRefund/a'), []],
]);
