/*
 * Checks who may request, amend, cancel and read bookings, above all what people outside the team
 * may do to a booking with a deposit. The builders make a change that is acceptable by default,
 * and each row spoils or varies one thing in it. The outcome then depends on the stored booking
 * the row aims at: its time, its state, its deposit and whether a mail's link is open. Times are
 * in milliseconds and are taken when the file loads.
 */
import { serverTimestamp, where } from 'firebase/firestore';
import { get, list, platform, remove, set, team, update, whoMay } from './table.fixture';
import { everybody, members, type Person } from './town.fixture';

const bookby = (me: Person) => ({ uid: me === 'guest' ? null : me, name: null, shopmember: false });
/**
 * The rows treat this fixed time as past, so they need a clock that is later. Its text says 6 pm
 * where `value` is 08:00 UTC: times are written on a UTC+10 clock. `endvalue` is one hour on.
 */
const bookingdate = { text: 'Sat 11 Jul, 6:00 pm', value: 1783756800000, endvalue: 1783760400000 };
const hourAgo = { text: 'Today', value: Date.now() - 3.6e6, endvalue: Date.now() + 3.6e6 };
const justNow = { text: 'Today', value: Date.now(), endvalue: Date.now() + 3.6e6 };
/**
 * Months count from 0, hence the 1. Sydney is an hour ahead of UTC+10 in summer, so a booking for
 * just now on that clock began an hour ago there, which is too late for a guest to move. In the
 * other months it has only just begun. Perth is two hours behind, so there a start an hour ago is
 * still an hour ahead.
 */
const isSummer = ![4, 5, 6, 7, 8, 9].includes(new Date().getUTCMonth() + 1);
const farAhead = { text: 'Fri 2 Oct, 5:06 pm', value: 4e12, endvalue: 4e12 + 3.6e6 };
const depositUsed = { id: 'x', time: new Date(), by: 'Hana' };
function booking(fields: object = {}) {
  return {
    shopkey: 'cafe',
    state: 1,
    name: 'Ann',
    contact: '0412',
    email: 'ann@example.com',
    note: '',
    adults: 2,
    children: 0,
    bookingdate,
    ...fields,
  };
}
/**
 * Carries the server's time, the person's own `bookby` and a time to come, so it passes for
 * everybody. `fields` comes last, and what it overrides is the sole reason for another outcome.
 */
const request = (fields?: object) =>
  set('booking/new', me => booking({ createdDate: serverTimestamp(), bookby: bookby(me), bookingdate: farAhead, ...fields }));
/**
 * State 2 asks for an amendment. Fields not given keep their stored values, so a row without
 * `bookingdate` leaves the time alone, even one that has passed.
 */
const amend = (id: string, fields: object) => update(`booking/${id}`, me => ({ state: 2, bookby: bookby(me), ...fields }));
/**
 * The stored booking already bears the `amendId` x. A further change by a guest must bring a new
 * id such as y; repeating x would hide that it is another change, so only the team may.
 */
const amendAs = (amendId: string, fields: object) =>
  update('booking/amended', me => ({ state: 2, bookby: { ...bookby(me), amendId }, ...fields }));
const shop = (bookingOption: object) => ({ uid: 'owner', members, gridSet: [{ tblno: 1 }], bookingOption });

/**
 * A link's document has the same id as its booking. `openUntil` lies ten minutes ahead for
 * `opened` and `missed`, a second back for `shut`, and is absent for `mailed`. The endless amount
 * is 300,001 characters that form no number, so it must count as no deposit at all.
 */
const stored = {
  'list/closed': shop({ bookingDisable: true }),
  'list/deposit': shop({ onDeposit: true, amountDeposit: '10' }),
  'list/no-amount': shop({ onDeposit: true, amountDeposit: null }),
  'list/endless-amount': shop({ onDeposit: true, amountDeposit: `${'1'.repeat(300_000)}x` }),
  'booking/a': booking(),
  'booking/amended': booking({ state: 2, bookby: { uid: null, name: null, shopmember: false, amendId: 'x' } }),
  'booking/paid': booking({ depositamount: 20, bookingdate: farAhead }),
  'booking/over': booking({ depositamount: 20 }),
  'booking/paying': booking({ depositamount: 20, bookingdate: hourAgo }),
  'list/perth': { ...shop({}), timeZoneId: 'Australia/Perth' },
  'booking/perth': booking({ shopkey: 'perth', depositamount: 20, bookingdate: hourAgo }),
  'list/sydney': { ...shop({}), timeZoneId: 'Australia/Sydney' },
  'booking/sydney': booking({ shopkey: 'sydney', depositamount: 20, bookingdate: justNow }),
  'booking/late': booking({ depositamount: 20, bookingdate: justNow }),
  'booking/seated': booking({ depositamount: 20, bookingdate: farAhead, checkedIn: true }),
  'booking/used': booking({ depositamount: 20, bookingdate: farAhead, depositUsed }),
  'booking/cancelled': booking({ state: -1 }),
  'booking/given-back': booking({ state: -1, depositamount: 20, bookingdate: farAhead }),
  'booking/given-up': booking({ state: 3, depositamount: 20, bookingdate: farAhead }),
  'booking/by-phone': booking({ email: '' }),
  'booking/mailed': booking(),
  'server/bookings/links/mailed': { secret: 'x' },
  'booking/opened': booking(),
  'server/bookings/links/opened': { secret: 'x', openUntil: new Date(Date.now() + 600_000) },
  'booking/missed': booking({ state: -1 }),
  'server/bookings/links/missed': { secret: 'x', openUntil: new Date(Date.now() + 600_000) },
  'booking/shut': booking(),
  'server/bookings/links/shut': { secret: 'x', openUntil: new Date(Date.now() - 1000) },
  'booking/block': booking({ state: 0, type: 'block' }),
};

// A guest may move a paid booking that starts now but not one that began an hour ago, so there is
// some grace for being late. Being checked in or having the deposit used ends that early. Once a
// link document exists, the booking's id alone no longer lets a guest cancel; the link must be
// open. An open link even revives a booking that staff cancelled, but not where a deposit is
// involved. Asking to cancel twice is harmless and allowed. Deleting is refused even to the
// platform, except for blocks, so turning a paid booking into a block is refused to the team.
whoMay('bookings', stored, [
  ['read one by its id', get('booking/a'), everybody],
  ["list the shop's", list('booking', where('shopkey', '==', 'cafe')), team],
  ['list all', list('booking'), platform],
  ['request one', request(), everybody],
  ['request a time that is hardly over', request({ bookingdate: hourAgo }), everybody],
  ['request a time that has passed', request({ bookingdate }), team],
  ['store one that is confirmed', request({ state: 0 }), team],
  ['block a day', request({ type: 'block' }), team],
  ['request one for a crowd', request({ adults: 1000 }), team],
  ["request one in another's name", request({ bookby: { uid: 'somebody', name: null, shopmember: false } }), team],
  ['request one where bookings are disabled', request({ shopkey: 'closed' }), team],
  ['request one at a shop that is not approved', request({ shopkey: 'bar' }), ['rival', ...platform]],
  ['leave out the deposit', request({ shopkey: 'deposit' }), team],
  ['leave out a deposit that has no amount', request({ shopkey: 'no-amount' }), everybody],
  ['leave out a deposit that is an endless text', request({ shopkey: 'endless-amount' }), everybody],
  ['store one with a deposit', request({ depositamount: 20 }), platform],
  ['raise a deposit', update('booking/paid', { depositamount: 200 }), platform],
  ['ask to amend one', amend('a', { contact: '0499', adults: 4 }), everybody],
  ['ask to come at a time that has passed', amend('a', { bookingdate: { ...bookingdate, value: bookingdate.value + 1 } }), team],
  ['ask to amend one again', amendAs('y', { bookingdate: farAhead }), everybody],
  ['ask so under the id of the change before, as if staff had made this one', amendAs('x', { bookingdate: farAhead }), team],
  ['ask to amend one that is paid for', amend('paid', { contact: '0499' }), everybody],
  ['bring more people than were paid for', amend('paid', { adults: 4 }), team],
  ['come another time for a deposit that was used', amend('over', { bookingdate: farAhead }), team],
  ['come another time while the bill is paid', amend('paying', { bookingdate: farAhead }), team],
  ['come another time where the evening is yet to begin', amend('perth', { bookingdate: farAhead }), everybody],
  ['come another time where it has begun an hour ago in summer', amend('sydney', { bookingdate: farAhead }), isSummer ? team : everybody],
  ['come another time when they are late', amend('late', { bookingdate: farAhead }), everybody],
  ['come another time when they have come', amend('seated', { bookingdate: farAhead }), team],
  ['come another time for a deposit that is marked as used', amend('used', { bookingdate: farAhead }), team],
  ["come after all to one that staff have cancelled, by the mail's link", amend('missed', { bookingdate: farAhead }), everybody],
  ['have one back that staff have cancelled, without a link', amend('cancelled', { bookingdate: farAhead }), team],
  ['come after all for a deposit that staff have given back', amend('given-back', { bookingdate: farAhead }), team],
  ['come after all when they have cancelled, for a deposit that may be given back', amend('given-up', { bookingdate: farAhead }), team],
  ['cancel once more', update('booking/given-up', { state: 3 }), everybody],
  ['cancel one that was made by phone', update('booking/by-phone', { state: 3 }), team],
  ['cancel one by its id, when a mail has gone out', update('booking/mailed', { state: 3 }), team],
  ["cancel it by the mail's link", update('booking/opened', { state: 3 }), everybody],
  ["amend it by the mail's link", amend('opened', { contact: '0499' }), everybody],
  ['cancel it by its id later', update('booking/shut', { state: 3 }), team],
  ["read what makes a mail's code", get('server/bookings/links/mailed'), []],
  ['check in', amend('a', { checkedIn: true }), team],
  ['amend a block', amend('block', { adults: 1 }), team],
  ['confirm one', update('booking/a', { state: 0 }), team],
  ['ask to cancel one', update('booking/a', { state: 3 }), everybody],
  ['ask to cancel one that is paid for', update('booking/paid', { state: 3 }), everybody],
  ['ask to cancel when they have eaten', update('booking/seated', { state: 3 }), team],
  ['ask to cancel one whose deposit is marked as used', update('booking/used', { state: 3 }), team],
  ['mark a deposit as used', update('booking/paid', { depositUsed }), team],
  ['ask to cancel the day after', update('booking/over', { state: 3 }), team],
  ['ask to cancel a cancelled one', update('booking/cancelled', { state: 3 }), team],
  ['move one to another shop', update('booking/a', { shopkey: 'bar' }), platform],
  ['delete one', remove('booking/a'), []],
  ['call it a block, to delete it with its deposit', update('booking/paid', { type: 'block' }), platform],
  ['delete a block', remove('booking/block'), team],
  ["read a day's list", get('list/cafe/booked/2026-07-11'), everybody],
  ['write it', set('list/cafe/booked/2026-07-11', { stays: [] }), []],
]);
