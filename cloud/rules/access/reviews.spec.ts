/*
 * Tries everybody in the town on a shop's reviews: reading, writing, editing, replying, reporting
 * and blocking. The documents stored here are added to the shared town, and each row of the table
 * names exactly the people who get through. A new review is written together with the order it
 * belongs to, so many rows vary that order and leave the review alone. Edits, replies and reports
 * are tried on reviews that are stored beforehand.
 */
import { arrayUnion, serverTimestamp, where } from 'firebase/firestore';
import { add, get, list, mergeTogether, platform, team, update, whoMay } from './table.fixture';
import { everybody, hoursAgo, order, type Person } from './town.fixture';

/**
 * Dotted keys make an update set single fields inside shopReply. A row can therefore change the
 * date alone by spreading this and naming the same key again.
 */
const reply = (me: Person) => ({ 'shopReply.comment': 'Thanks', 'shopReply.uid': me, 'shopReply.createdDate': new Date() });

/**
 * Writes the review and marks its order in one batch, so both are stored or neither is. The
 * orderkey goes into the review and into the path: with 'unpaid', review/mine names that order and
 * order/unpaid gets shopreviewkey 'mine'. Merging keeps the order's stored uid and paid. The given
 * fields come last, so a shopRating of 6 replaces the 5.
 */
const review = (fields: object = {}, { orderkey = 'done', shoptip = { amount: 2, paid: null } as object } = {}) =>
  mergeTogether((me: Person) => ({
    'review/mine': { uid: me, orderkey, shopkey: 'cafe', shopRating: 5, shopFeedbackDate: serverTimestamp(), ...fields },
    [`order/${orderkey}`]: { orderinfo: { shopreviewkey: 'mine', shoptip } },
  }));
/**
 * The orders differ from order/done in few fields, so a wrong outcome points to its cause. Three
 * of them total 0, but order/buffet has a bill with a subtotal of 80 and may be reviewed.
 * review/new is a day old, while review/old is 360 hours old, past the 336 of two weeks.
 */
const stored = {
  'order/done': order({ uid: 'customer', paid: 'paid' }, { state: 0 }),
  'order/unpaid': order({ uid: 'customer' }, { state: 0 }),
  'order/free': order({ uid: 'customer', paid: 'app-paid', ordertotal: 0 }, { state: 0 }),
  'order/freeToo': order({ uid: 'customer', paid: 'paid', ordertotal: 0, billKey: 'free' }, { state: 0 }),
  'order/buffet': order({ uid: 'customer', paid: 'paid', ordertotal: 0, billKey: 'seats' }, { state: 0 }),
  'bill/free': { shopkey: 'cafe', data: [{ subtotal: 0 }] },
  'bill/seats': { shopkey: 'cafe', data: [{ subtotal: 80 }] },
  'order/waiters': order({ uid: 'staff', paid: 'paid' }, { state: 0 }),
  'order/keyed': order({ uid: 'customer', paid: 'paid', customerorder: false }, { state: 0 }),
  'order/rated': order({ uid: 'customer', paid: 'paid', shopreviewkey: 'new' }, { state: 0 }),
  'review/new': { uid: 'customer', shopkey: 'cafe', shopReview: 'Good', shopFeedbackDate: hoursAgo(24), report: ['rival'] },
  'review/old': { uid: 'customer', shopkey: 'cafe', shopReview: 'Good', shopFeedbackDate: hoursAgo(15 * 24) },
  'review/reported': { uid: 'customer', shopkey: 'cafe', shopReview: 'Cold', report: ['staff'] },
  'review/driven': { uid: 'customer', reviewtype: 'driver', driverkey: 'driver', driverReview: 'He came in' },
};

/** The rival and the developer have signed in without a phone number. */
const mayReport: Person[] = ['customer', 'staff', 'manager', 'owner', 'admin'];

// An empty list means that nobody gets through, not even the admin. arrayUnion adds a name only
// once, so the staff member's report on review/reported changes nothing there and still has to be
// allowed. Doubling a name takes a plain array, which replaces the whole field.
whoMay('reviews', stored, [
  ["read a shop's", list('review', where('shopkey', '==', 'cafe')), everybody],
  ['learn that one is gone', get('review/gone'), everybody],
  ['read what a customer says of a driver', get('review/driven'), ['customer', ...platform]],
  ['list what customers say of drivers', list('review', where('reviewtype', '==', 'driver')), platform],
  ['write one', review(), ['customer']],
  [
    'write one without an order',
    add('review', me => ({ uid: me, shopkey: 'cafe', shopRating: 5, shopFeedbackDate: serverTimestamp() })),
    [],
  ],
  ['write one before the order is done', review({}, { orderkey: 'a' }), []],
  ['write one of an order that nobody has paid', review({}, { orderkey: 'unpaid' }), []],
  ['write one of an order that cost nothing', review({}, { orderkey: 'free' }), []],
  ['write one of an order that cost nothing at the counter', review({}, { orderkey: 'freeToo' }), []],
  ['write one of the dishes of a buffet', review({}, { orderkey: 'buffet' }), ['customer']],
  ['rate their own shop', review({}, { orderkey: 'waiters' }), []],
  ['review, once they have left, an order that they keyed in as staff', review({}, { orderkey: 'keyed' }), []],
  ['write a second one', review({}, { orderkey: 'rated' }), []],
  ['write one of another shop', review({ shopkey: 'bar' }), []],
  ['call its tip paid', review({}, { shoptip: { amount: 2, paid: true } }), []],
  ['read the order that a review names', get('order/rated'), ['customer', ...team]],
  ['write one with a date of their own', review({ shopFeedbackDate: hoursAgo(-24) }), []],
  ['give six stars', review({ shopRating: 6 }), []],
  ['give none', review({ shopRating: 0 }), []],
  ['write one with its reply', review({ shopReply: { comment: 'We agree' } }), []],
  ['write one that nobody can report', review({ report: 0 }), []],
  ['edit one', update('review/new', { shopReview: 'Bad' }), ['customer', 'admin']],
  ['edit one after two weeks', update('review/old', { shopReview: 'Bad' }), ['admin']],
  ['reply', update('review/new', reply), ['manager', 'owner', 'admin']],
  [
    'reply for good, with a date of two weeks ago',
    update('review/new', me => ({ ...reply(me), 'shopReply.createdDate': hoursAgo(15 * 24) })),
    ['admin'],
  ],
  ['report one', update('review/new', me => ({ report: arrayUnion(me) })), mayReport],
  [
    'report one that a waiter of the shop has reported',
    update('review/reported', me => ({ report: arrayUnion(me) })),
    mayReport.filter(person => person !== 'manager' && person !== 'owner'),
  ],
  ["double the rival's report", update('review/new', { report: ['rival', 'rival'] }), ['admin']],
  ['block one', update('review/new', { disabled: 'admin' }), ['admin']],
]);
