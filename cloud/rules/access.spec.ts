// Who may do what under the project's own firestore.rules. Everything is tried by every kind of person.

import {
  addDoc,
  arrayRemove,
  arrayUnion,
  collection,
  deleteDoc,
  doc,
  type Firestore,
  type FirestoreError,
  getCountFromServer,
  getDocFromServer,
  getDocsFromServer,
  increment,
  limit,
  query,
  type QueryConstraint,
  runTransaction,
  serverTimestamp,
  setDoc,
  updateDoc,
  where,
  writeBatch,
} from 'firebase/firestore';
import { describe, expect, it } from 'vitest';
import { follow } from '../firestore/sdk.fixture';
import { everybody, hoursAgo, members, order, type Person, type TokenFor, townSeenBy } from './access.fixture';

/**
 * An action gets the person as well as the db, because some paths and data depend on who tries.
 * What it resolves to is ignored: it counts only whether it was let through.
 */
type Action = (db: Firestore, me: Person) => Promise<unknown>;
type Data = object | ((me: Person) => object);

/**
 * A function is called with the person who tries, so that one row can write everybody's own id. A
 * plain object is passed on as it is, the same one for all of them.
 */
const dataFor = (data: Data, me: Person): object => (typeof data === 'function' ? data(me) : data);
/**
 * For the staff member `user/ME` becomes `user/staff`. A string pattern replaces its first match
 * only, so a path can hold one ME, and helpers that do not call this leave it as it stands.
 */
const pathFor = (path: string, me: Person) => path.replace('ME', me);

/**
 * Asks the server itself, since an answer from the local cache would say nothing about the rules.
 */
const get =
  (path: string): Action =>
  (db, me) =>
    getDocFromServer(doc(db, pathFor(path, me)));
/**
 * The rules judge a query by its constraints, not by the documents it happens to find. One that
 * could reach a forbidden document is refused as a whole, even if it would find none.
 */
const list =
  (path: string, ...constraints: QueryConstraint[]): Action =>
  db =>
    getDocsFromServer(query(collection(db, path), ...constraints));
const add =
  (path: string, data: Data): Action =>
  (db, me) =>
    addDoc(collection(db, path), dataFor(data, me));
/**
 * Nothing is merged here: over a stored document this is an update that drops every field not
 * given, and at a free path it is a create. The rules can treat the two differently.
 */
const set =
  (path: string, data: Data): Action =>
  (db, me) =>
    setDoc(doc(db, pathFor(path, me)), dataFor(data, me));
/**
 * A dotted key such as `orderinfo.paid` changes that nested field alone, while an object as the
 * value replaces the whole map.
 */
const update =
  (path: string, data: Data): Action =>
  (db, me) =>
    updateDoc(doc(db, pathFor(path, me)), dataFor(data, me));
const remove =
  (path: string): Action =>
  db =>
    deleteDoc(doc(db, path));
/**
 * Writes all documents in one batch, so a single refusal undoes the lot and rules can look at the
 * state after the batch. Merging creates what is missing and keeps the other fields of what is
 * there. The keys are full paths and do not go through `pathFor`; a row that needs the person in a
 * path builds it in a function.
 */
const mergeTogether =
  (documents: Data): Action =>
  (db, me) =>
    Object.entries(dataFor(documents, me))
      .reduce((batch, [path, data]) => batch.set(doc(db, path), data, { merge: true }), writeBatch(db))
      .commit();

const signedIn = everybody.filter(person => person !== 'guest');
const platform: Person[] = ['developer', 'admin'];
/**
 * Each group contains the one before it, so platform people are also leaders and team. The
 * customer and the rival are in none of them: a row that allows `team` also checks that those two
 * and the guest are refused.
 */
const leaders: Person[] = ['manager', 'owner', ...platform];
const team: Person[] = ['staff', ...leaders];

/**
 * Asks for a db anew at each attempt, as the one person and the one action are all that an outcome
 * should depend on.
 */
async function isAllowed(person: Person, action: Action) {
  const { db } = await townSeenBy(person);
  try {
    await action(db, person);
    return true;
  } catch (error) {
    // Only this code counts as a refusal. A missing index, a wrong path or a refused token is
    // thrown on and fails the test; otherwise a broken row that allows nobody would pass.
    if ((error as FirestoreError).code === 'permission-denied') return false;
    throw error;
  }
}

/**
 * Makes one test of each row. The list must name exactly those who get through: a person too many
 * fails it just as one too few does, and an empty list means that even the administrator is
 * refused.
 */
function whoMay(subject: string, cases: [what: string, action: Action, allowed: readonly Person[]][]) {
  describe(`${subject}: who may`, () =>
    it.each(cases)('%s', async (_what, action, allowed) => {
      // The outcomes keep the order of `everybody`, which lets the filter below find each person's
      // outcome by position.
      const outcomes = await Promise.all(everybody.map(person => isAllowed(person, action)));
      // Sets are compared, so the order of names in a row does not matter, and a failure shows
      // which persons differ.
      expect(new Set(everybody.filter((_, at) => outcomes[at]))).toEqual(new Set(allowed));
    }));
}

const byPhone = where('contact', '==', '+61400000001');

// The two phone number queries have the same limit and differ in the filter alone: an exact number
// is open to leaders and the rival, a range over all numbers to the platform only. Staff may set
// permissions on the staff member's document, which is their own, but not on the manager's.
whoMay('people', [
  ['change their own name', update('user/ME', { name: 'Kim' }), signedIn],
  ['make themselves an administrator', set('user/ME', { admin: true }), ['admin']],
  ['make a customer a driver', update('user/customer', { driver: true }), ['admin']],
  ['read a customer', get('user/customer'), ['customer', ...platform]],
  ['read a colleague', get('user/staff'), team],
  ['find somebody by phone number', list('user', byPhone, limit(5)), ['rival', ...leaders]],
  ['page through all phone numbers', list('user', where('contact', '>', ''), limit(5)), platform],
  ["set a member's permissions", update('user/staff', { shopPermission: { report: true } }), team],
  ["set a manager's permissions", update('user/manager', { shopPermission: { report: true } }), leaders],
  ["change a member's phone number", update('user/staff', { contact: '+61400000002' }), ['staff', ...platform]],
  ["read a customer's saved card", get('savePaymethod/customer'), ['customer']],
]);

/**
 * Opening a shop takes four documents that refer to each other: the shop, its roles, its codes and
 * the opener's own record. `fields` comes last and so wins, which is how `{ status: 6 }` replaces
 * the status of 0.
 */
const newShop = (key: string, fields: object = {}) =>
  mergeTogether(me => ({
    [`list/${key}`]: { uid: me, members: [me], status: 0, ...fields },
    [`list/${key}/private/roles`]: { [me]: 'owner' },
    [`list/${key}/private/codes`]: { unlockcode: '1' },
    [`user/${me}`]: { shopkey: key },
  }));

// The codes are read by a plain read and in a transaction, since these reach the server by
// different calls and must be ruled alike. Knowing a private document's path is enough for the
// team, but listing that collection is refused to everybody. The key `cc_cafe` is barred even to
// the platform, because removed orders of the cafe are kept under it.
whoMay('shops', [
  ['read the menu', list('list/cafe/menu'), everybody],
  ['change a price', update('list/cafe/menu/latte', { price_pickup: 0 }), team],
  ['read the codes', get('list/cafe/private/codes'), team],
  ['read the codes in a transaction', db => runTransaction(db, step => step.get(doc(db, 'list/cafe/private/codes'))), team],
  ['list what is private', list('list/cafe/private'), []],
  ['change the codes', update('list/cafe/private/codes', { password_manage: '0' }), team],
  ['change the printers', update('list/cafe', { printer_setting: [] }), team],
  ['close the shop for a while', update('list/cafe', { status: 1 }), team],
  ['approve a shop', update('list/bar', { status: 6 }), platform],
  ['lower the fee', update('list/cafe', { 'customer_options.appFeeRate': 0 }), platform],
  ['change an option beside the fee', update('list/cafe', { 'customer_options.tips': true }), team],
  ['write a payout', set('list/cafe/payout/a', { amount: 1 }), []],
  ['open a shop', newShop('kiosk'), signedIn],
  ['open a shop that is approved already', newShop('kiosk', { status: 6 }), platform],
  ["open a shop under the key of another's removed orders", newShop('cc_cafe'), []],
  ["list the shop's QR links", list('qrlink', where('shopkey', '==', 'cafe')), team],
  ['move a QR link to another shop', update('qrlink/table7', { shopkey: 'bar' }), platform],
]);

// Taking a name off the list is open to the whole team, but adding one needs a leader, so nobody
// can join by writing themselves into `members`. A change of `uid` hands over the shop, which a
// manager may not do.
whoMay('members', [
  [
    'add one',
    mergeTogether({
      'list/cafe': { members: arrayUnion('customer') },
      'list/cafe/private/roles': { customer: 'staff' },
      'user/customer': { shoplist: [{ shopkey: 'cafe' }] },
    }),
    leaders,
  ],
  ['withdraw a manager', mergeTogether({ 'list/cafe': { members: arrayRemove('manager') }, 'user/manager': { shopkey: null } }), leaders],
  ['take the staff member off the list', update('list/cafe', { members: arrayRemove('staff') }), team],
  ['join by themselves', update('list/cafe', me => ({ members: [...members, me] })), leaders],
  ['promote the staff member', update('list/cafe/private/roles', { staff: 'manager' }), leaders],
  ['hand the shop over', update('list/cafe', { uid: 'manager' }), ['owner', ...platform]],
]);

/**
 * `count` is either an increment or a plain number. Both rows write the same fields to the same
 * document, so only the way of counting can make the difference between them.
 */
const scans = (count: unknown) => mergeTogether({ 'ananlytics/cafe/performance/door': { count, lastScanedDate: serverTimestamp() } });

// Guests may change `orderitem` of a stored item but not its `note`, so the rule has to look at
// which fields change and not just at the document.
whoMay("a guest's screens", [
  ['follow a QR link', get('qrlink/table7'), everybody],
  ['count a scan', scans(increment(1)), everybody],
  ['set the number of scans', scans(0), []],
  ['call a waiter', set('list/cafe/tablecall/7', { call: true, checkout: false, createdDate: serverTimestamp() }), everybody],
  ['hand dishes to the table', add('list/cafe/tableOrder/7/item', { orderitem: [], createdDate: serverTimestamp() }), everybody],
  ['take dishes out again', update('list/cafe/tableOrder/7/item/a', { orderitem: [] }), everybody],
  ["change another guest's note", update('list/cafe/tableOrder/7/item/a', { note: 'Extra peanuts' }), team],
  ["change the table's code", set('list/cafe/tableOrder/7', { pwd: '0000' }), team],
  ['log a failed order', add('errorOrder', { error: 'offline' }), everybody],
  ['read that log', list('errorOrder'), platform],
  ['read the counter of subscribers', get('app/common'), []],
  ["read the functions' books", get('server/a'), []],
  ['use a collection without rules of its own', set('giftcard/a', { balance: 1 }), signedIn],
]);

const ofShop = where('detail.shopkey', '==', 'cafe');
const ofTable = where('detail.tableno', '==', 7);
/**
 * Worked out when the rows are built, so by the time a query runs its cutoff lies slightly further
 * back than the hours given.
 */
const since = (hours: number) => where('orderinfo.orderdate', '>', hoursAgo(hours));
/**
 * The server's own time is the default because a date from the client is accepted from the team
 * only, as the row with a bare `order()` shows. `info` can override it.
 */
const placed = (info: object = {}, detail: object = {}) => order({ orderdate: serverTimestamp(), ...info }, detail);
const job = (uid: string | null) => ({ status: 9, shop: { shopkey: 'cafe' }, customer: { uid } });

// Outside the team, a list needs both the shop and either one table within hours or one order
// number within a day. A week, a range of tables or the shop alone is too wide. `add` creates,
// whereas `set` on `order/a` meets a stored order and is judged as a change, hence the platform
// only. A delivery by itself needs the team, but a guest may write it in one batch with its order.
whoMay('orders', [
  ['follow one by its id', get('order/a'), everybody],
  ["list a table's", list('order', ofShop, ofTable, since(4)), everybody],
  ['find one by its number', list('order', ofShop, where('orderinfo.orderno', '==', '123456'), since(24)), everybody],
  ["list a table's of last week", list('order', ofShop, ofTable, since(7 * 24)), team],
  ['list those of a range of tables', list('order', ofShop, where('detail.tableno', '>', 0), since(4)), team],
  ["list the shop's", list('order', ofShop, since(4)), team],
  ["count the shop's", db => getCountFromServer(query(collection(db, 'order'), ofShop)), team],
  ["list the shop's with the removed ones", list('order', where('detail.shopkey', 'in', ['cafe', 'cc_cafe'])), team],
  ["list two shops'", list('order', where('detail.shopkey', 'in', ['cafe', 'bar'])), platform],
  ["list a table's in every shop", list('order', ofTable, since(4)), platform],
  ["list a customer's", list('order', where('orderinfo.uid', '==', 'customer')), ['customer', ...platform]],
  ['place one', add('order', placed()), everybody],
  ['place one that is paid', add('order', placed({ paid: 'app-paid' })), team],
  ["place one in the customer's name", add('order', placed({ uid: 'customer' })), ['customer', ...team]],
  [
    'place one at a shop that is not approved',
    add('order', placed({ pickup: 'pickup' }, { shopkey: 'bar', tableno: null })),
    ['rival', ...platform],
  ],
  ['place an unpaid delivery', add('order', placed({ pickup: 'delivery' }, { tableno: null })), team],
  ['place an unpaid takeaway', add('order', placed({ pickup: 'pickup' }, { tableno: null })), everybody],
  ['place one with a date of their own', add('order', order()), team],
  ['place one over another', set('order/a', placed()), platform],
  ['place one with its delivery', mergeTogether({ 'order/b': placed({}, { state: 9 }), 'delivery/b': job(null) }), everybody],
  ["book a delivery in the customer's name", mergeTogether({ 'order/b': placed(), 'delivery/b': job('customer') }), ['customer', ...team]],
  ['book a delivery without an order', set('delivery/b', job(null)), team],
  ['mark one paid', update('order/a', { 'orderinfo.paid': 'paid' }), team],
  ['hide one from the home page', update('order/a', { hidemain: true }), ['customer', ...team]],
  ['remove one from the board', update('order/a', { 'detail.shopkey': 'cc_cafe' }), team],
  ['move one to another shop', update('order/a', { 'detail.shopkey': 'bar' }), platform],
  ['delete one', remove('order/a'), platform],
]);

/**
 * Handed to `update` as a function, so the reply bears the id of whoever tries. The dotted keys
 * leave anything else in `shopReply` alone.
 */
const reply = (me: Person) => ({ 'shopReply.comment': 'Thanks', 'shopReply.uid': me, 'shopReply.createdDate': new Date() });

// Anyone signed in may add their own id to `report`, but a list that names the rival twice is
// refused to all but the administrator, so the rule checks the resulting list and not merely the
// field.
whoMay('reviews', [
  ['write one', add('review', me => ({ uid: me, shopkey: 'cafe' })), signedIn],
  ['write one with its reply', add('review', me => ({ uid: me, shopkey: 'cafe', shopReply: { comment: 'We agree' } })), []],
  ['edit one', update('review/new', { shopReview: 'Bad' }), ['customer', 'admin']],
  ['edit one after two weeks', update('review/old', { shopReview: 'Bad' }), ['admin']],
  ['reply', update('review/new', reply), ['manager', 'owner', 'admin']],
  ['report one', update('review/new', me => ({ report: arrayUnion(me) })), signedIn],
  ["double the rival's report", update('review/new', { report: ['rival', 'rival'] }), ['admin']],
  ['block one', update('review/new', { disabled: 'admin' }), ['admin']],
]);

it("ends the live queries of somebody who is taken off the shop's members, and no others", async () => {
  const { db, stored } = await townSeenBy('staff');
  const [orders, menu] = [follow(query(collection(db, 'order'), ofShop)), follow(collection(db, 'list/cafe/menu'))];
  // Both queries must have delivered before the membership changes. Otherwise the refusal below
  // could be that of a query which had never been let in.
  await expect.poll(() => [orders.ids, menu.ids]).toEqual([['a'], ['latte']]);

  // Changes the store directly and not through the staff member's db, as if somebody else had
  // removed them.
  stored.update('list/cafe', { members: ['owner'] });
  await expect.poll(() => orders.failure).toBe('permission-denied');
  // Added only after the orders have failed, so its arrival proves that the menu query outlived
  // the change.
  stored.set('list/cafe/menu/mocha', { name: 'Mocha' });
  await expect.poll(() => menu.ids).toEqual(['latte', 'mocha']);
});

// Every token here is made for the administrator, who may count orders, so a refusal can only come
// from the token. The first is made as of two hours ago, and an ID token lasts one hour.
it.each<[string, TokenFor]>([
  ['has expired', (accounts, project, uid) => accounts.idToken(project, uid, { now: hoursAgo(2).getTime() })],
  ['is of another project', (accounts, _project, uid) => accounts.idToken('support', uid)],
  [
    "bears the signature of somebody else's",
    (accounts, project, uid) => {
      // A token is three parts joined by dots, and the signature covers the first two. Header and
      // claims stay the administrator's while the third part comes from the customer's token: each
      // piece is genuine, but they do not belong together.
      const [header, claims] = accounts.idToken(project, uid).split('.');
      return [header, claims, accounts.idToken(project, 'customer').split('.')[2]].join('.');
    },
  ],
])("an administrator's token that %s is refused", async (_why, tokenFor) => {
  const { db } = await townSeenBy('admin', tokenFor);
  // A bad token must give `unauthenticated` and not `permission-denied`: the request is turned
  // down as such, not treated as one from a guest.
  await expect(getCountFromServer(collection(db, 'order'))).rejects.toMatchObject({ code: 'unauthenticated' });
});
