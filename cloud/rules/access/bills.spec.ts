/*
 * Checks who may read and write what a till stores about money: bills, cash counts, payments taken
 * and a table's saved price. Each `whoMay` call gets the documents that exist beforehand, then
 * rows of an action and the people it must succeed for. A path among those documents makes a `set`
 * an overwrite, any other path makes it a create. Many rows come in pairs that differ in one
 * value, to show where the line runs. Tills also work without a connection, so several rows send
 * changes that arrive late.
 */
import { serverTimestamp, where } from 'firebase/firestore';
import { add, get, list, platform, remove, set, signedIn, team, update, whoMay } from './table.fixture';
import { hoursAgo, order } from './town.fixture';

const bill = (fields: object = {}) => ({ shopkey: 'cafe', orderkeyArr: ['a'], ...fields });
/**
 * Each bill differs from `bill/a` in one respect, so a differing outcome can be put down to it.
 * `bill/cancelled` needs its order stored as well, since it is that order's state of -1 that lets
 * the team delete the bill.
 */
const stored = {
  'bill/a': bill(),
  'bill/table': bill({ orderkeyArr: ['a', 'b'] }),
  'bill/removed': bill({ shopkey: 'cc_cafe' }),
  'bill/refunded': bill({ revision: { id: 'r1', after: null } }),
  'bill/online': bill({ onlinepay: true }),
  'bill/cancelled': bill({ orderkeyArr: ['cancelled'] }),
  'order/cancelled': order({}, { state: -1 }),
};

// Revisions form a chain: the stored one is `r1`, so a change that says `after: 'r1'` has seen it,
// while `after: null` would overwrite another till's change unseen and is refused to the team. A
// queued bill may be created by the team but not stored over an existing one. `onlinepay: 1` is
// there because a rule that only looked for `true` would let it through. A bill's date may go back
// 30 days, but not 400.
whoMay('bills', stored, [
  ['list all', list('bill'), platform],
  ["list the shop's", list('bill', where('shopkey', '==', 'cafe')), team],
  ['read a removed one', get('bill/removed'), platform],
  ['see that there is none', get('bill/b'), signedIn],
  ['store one', set('bill/b', bill()), team],
  ['store one that was completed without a connection', set('bill/b', bill({ queued: { clears: true } })), team],
  ['store it again in that way', set('bill/a', bill({ queued: { clears: true } })), platform],
  ['store one with more orders than a table has', set('bill/b', bill({ orderkeyArr: Array(301).fill('a') })), platform],
  ['split one into more parts than a table has guests', update('bill/a', { data: Array(301).fill({}) }), platform],
  ['store one that is paid online', set('bill/b', bill({ onlinepay: true })), platform],
  ['call one paid online', update('bill/a', { onlinepay: true }), platform],
  ['call one paid online in other words', update('bill/a', { onlinepay: 1 }), platform],
  ['book a refund on one that is paid online', update('bill/online', { data: [], tbldata: [], updatedDate: new Date() }), team],
  ['change its payments in turn', update('bill/refunded', { revision: { id: 'r2', after: 'r1' } }), team],
  ["change them past another till's change", update('bill/refunded', { revision: { id: 'r2', after: null } }), platform],
  ['give one that is paid online another date', update('bill/online', { createdDate: new Date() }), platform],
  ['delete that one', remove('bill/online'), platform],
  ['remove one', update('bill/a', { shopkey: 'cc_cafe' }), team],
  ['move one to another shop', update('bill/a', { shopkey: 'bar' }), platform],
  ['date one by when it was sold', update('bill/a', { createdDate: hoursAgo(30 * 24) }), team],
  ['hide one in another year', update('bill/a', { createdDate: hoursAgo(400 * 24) }), platform],
  ["delete a single order's", remove('bill/a'), platform],
  ["delete a cancelled order's", remove('bill/cancelled'), team],
  ["delete a table's", remove('bill/table'), platform],
]);

// The stored count is two hours old. One from now or an hour ago is newer and replaces it; one
// from three hours ago is refused even to the platform, so a till that reconnects late cannot undo
// a newer count.
whoMay('reports', { 'report/cafe/daily/counted': { cashupDate: hoursAgo(2) } }, [
  ['read them', list('report/cafe/daily'), team],
  ['store one', set('report/cafe/daily/a', { total: 1 }), team],
  ['count the drawer again', update('report/cafe/daily/counted', { cashupDate: serverTimestamp() }), team],
  ['bring a later count, made without a connection', update('report/cafe/daily/counted', { cashupDate: hoursAgo(1) }), team],
  ['bring an earlier one', update('report/cafe/daily/counted', { cashupDate: hoursAgo(3) }), []],
]);

// The same order in time holds for `createdDate`: three hours ago loses against the stored two. A
// change of `cashin` alone leaves the date as it is and passes.
whoMay('the cash list', { 'list/cafe/cashinout/starting': { createdDate: hoursAgo(2), cashin: 100 } }, [
  ['change an entry', update('list/cafe/cashinout/starting', { cashin: 90 }), team],
  ['count the starting cash again', set('list/cafe/cashinout/starting', { createdDate: serverTimestamp() }), team],
  ['bring an earlier count, made without a connection', set('list/cafe/cashinout/starting', { createdDate: hoursAgo(3) }), []],
  ['add one', add('list/cafe/cashinout', { cashout: '5' }), team],
  ['remove one', remove('list/cafe/cashinout/starting'), team],
]);

const cash = { orders: ['o1'], entries: [{ type: 'Cash', received: 20 }], bill: null };
/**
 * Refunds are kept by id in a map, so a new one can be added by a dotted key without touching the
 * others.
 */
const refunds = { first: { amount: 5 } };
// A payment can only move forward. Orders and refunds may be added but not dropped or altered, and
// `bill` goes from null to an id once, never to another or back. The row with hundreds of refunds
// keeps `first` and adds the keys 0 to 49, 51 in all, so it is refused for their number alone.
// `knew` lists the refunds a till had seen when it took the payment off: if it lacks `first`, the
// payment may still go on a bill.
whoMay(
  'money that was taken',
  {
    'list/cafe/tenders/free': { ...cash, refunds },
    'list/cafe/tenders/billed': { ...cash, bill: 'b1' },
    'list/cafe/tenders/off': { ...cash, refunds, off: { why: 'reversed', knew: ['first'] } },
    'list/cafe/tenders/refunded': { ...cash, refunds, off: { why: 'reversed', knew: [] } },
  },
  [
    ['list what is on no bill yet', list('list/cafe/tenders', where('bill', '==', null)), team],
    ['take some', set('list/cafe/tenders/new', cash), team],
    ['take some for a bill that is stored', set('list/cafe/tenders/new', { ...cash, bill: 'b1' }), team],
    ['take many payments as one', set('list/cafe/tenders/new', { ...cash, entries: Array(6).fill(cash.entries[0]) }), []],
    ['note a refund', update('list/cafe/tenders/free', { 'refunds.second': { amount: 3 } }), team],
    [
      'note hundreds of refunds',
      update('list/cafe/tenders/free', { refunds: Object.assign({ ...refunds }, Array(50).fill({ amount: 0.01 })) }),
      [],
    ],
    ['change a refund', update('list/cafe/tenders/free', { 'refunds.first': { amount: 3 } }), []],
    ['forget a refund', update('list/cafe/tenders/free', { refunds: {} }), []],
    ['change the amount', update('list/cafe/tenders/free', { entries: [{ type: 'Cash', received: 2 }] }), []],
    ['put it on a bill', update('list/cafe/tenders/free', { bill: 'b2' }), team],
    ['take it for another order too', update('list/cafe/tenders/free', { orders: ['o1', 'o2'] }), team],
    ['take it for another order instead', update('list/cafe/tenders/free', { orders: ['o2'] }), []],
    ['take it off', update('list/cafe/tenders/free', { off: { why: 'reversed' } }), team],
    ["put another bill's on theirs", update('list/cafe/tenders/billed', { bill: 'b2' }), []],
    ['free it from its bill', update('list/cafe/tenders/billed', { bill: null }), []],
    ['put on a bill what was taken off', update('list/cafe/tenders/off', { bill: 'b2' }), []],
    [
      'put on a bill what was refunded before a till that knew nothing of that took it off',
      update('list/cafe/tenders/refunded', { bill: 'b2' }),
      team,
    ],
    ['remove it', remove('list/cafe/tenders/free'), []],
  ],
);

// Here the price decides and not a date: over a stored 5, a 6 passes and a 4 is refused. Table 13
// has nothing stored, so the same 4 is accepted there.
whoMay("a table's saved bill", { 'list/cafe/tempbill/12': { priced: 5 } }, [
  ['change its price', set('list/cafe/tempbill/12', { priced: 6 }), team],
  ['bring an earlier price, made without a connection', set('list/cafe/tempbill/12', { priced: 4 }), []],
  ['save the first', set('list/cafe/tempbill/13', { priced: 4 }), team],
  ['drop it', remove('list/cafe/tempbill/12'), team],
]);
