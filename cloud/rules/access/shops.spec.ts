/*
 * Tries who may open, change and staff a shop, and who may use what is stored below it. The tables
 * go from the shop's own document to its members, then to its subcollections and last to the
 * screens that guests use at a table. Rows often come in pairs that differ in one value, so that
 * together they show where a rule draws its line. Some tables replace list/cafe to try a shop in
 * another state.
 */
import { arrayRemove, arrayUnion, doc, limit, runTransaction, serverTimestamp } from 'firebase/firestore';
import { add, type Case, get, leaders, list, mergeTogether, platform, remove, set, signedIn, team, update, whoMay } from './table.fixture';
import { everybody, hoursAgo, members } from './town.fixture';

/**
 * Opens a shop the way a client must: the shop, its roles, its codes and the link in the person's
 * own document go in one batch, and one refused write refuses all four. Tried by the rival,
 * newShop('kiosk', { status: 6 }) makes the rival holder, only member and owner, and the 6
 * replaces the 0 because the given fields come last. Merging keeps whatever else the person's
 * document holds.
 */
const newShop = (key: string, fields: object = {}) =>
  mergeTogether(me => ({
    [`list/${key}`]: { uid: me, members: [me], status: 0, ...fields },
    [`list/${key}/private/roles`]: { [me]: 'owner' },
    [`list/${key}/private/codes`]: { unlockcode: '1' },
    [`user/${me}`]: { shopkey: key },
  }));

/**
 * Only the roles are left of this shop; list/deleted itself does not exist. A row below tries to
 * create it anew under the same key.
 */
const shops = {
  'list/deleted/private/roles': { owner: 'owner' },
};

// For the shop's own document, `team` marks what its people may set themselves and `platform` what
// is kept from them, owner included: a surcharge of 10 is theirs to set, one of -10 is not. Dotted
// keys change one field inside customer_options, so the fee and the tips beside it can be tried
// apart. Documents under private can be read one by one but never listed, not even by the admin. A
// row may also bring an action of its own, as the transaction does. Deleting a document that is
// not stored succeeds when it is allowed.
whoMay('shops', shops, [
  ['read the menu', list('list/cafe/menu'), everybody],
  ['change a price', update('list/cafe/menu/latte', { price_pickup: 0 }), team],
  ['read the codes', get('list/cafe/private/codes'), team],
  ['read the codes in a transaction', db => runTransaction(db, step => step.get(doc(db, 'list/cafe/private/codes'))), team],
  ['list what is private', list('list/cafe/private'), []],
  ['change the codes', update('list/cafe/private/codes', { password_manage: '0' }), team],
  ['change the printers', update('list/cafe', { printer_setting: [] }), team],
  ['take them away', update('list/cafe', { printer_setting: null }), team],
  ['leave the boards and the menu without categories', update('list/cafe', { newOrderedCate: 5 }), platform],
  ['close the shop for a while', update('list/cafe', { status: 1 }), team],
  ['set a surcharge', update('list/cafe', { surcharge: 10 }), team],
  ['set one that takes something off', update('list/cafe', { surcharge: -10 }), platform],
  ['approve a shop', update('list/bar', { status: 6 }), platform],
  ['change the account that is paid', update('list/cafe', { EFTPOS: { toMerchantBank: true } }), platform],
  ['change the kind of till', update('list/cafe', { POSTYPE: 'market' }), platform],
  ['send its guests to another shop', update('list/cafe', { franchiseAlert: true, franchiseList: [{ shopkey: 'bar' }] }), platform],
  ['tell its guests to pay elsewhere', update('list/cafe', { cart_option: { tablePaySkipButton: 'Pay by PayID' } }), platform],
  ['send whoever checks in to another page', update('list/cafe', { checkinlink: 'pay.example' }), platform],
  ['store the default of a text with a switch', update('list/cafe', { takeawayable: true, dineinOnlyInShopMsg: '' }), team],
  ['change another option of the cart', update('list/cafe', { cart_option: { sumorder: true } }), team],
  ['write a notice', update('list/cafe', { notice_form: 'Closed on Monday &#38;<br>\n<br>Tuesday' }), team],
  ["put a stranger's picture into it", update('list/cafe', { notice_form: '<br><img src="//spy.example/a">' }), platform],
  ['lower the fee', update('list/cafe', { 'customer_options.appFeeRate': 0 }), platform],
  ['link the store at the marketplace', update('list/cafe', { uber: { storeId: 's1' } }), team],
  ['open a shop that claims a store there', newShop('kiosk', { uber: { storeId: 's1' } }), platform],
  ['open a shop with parts of any length', newShop('kiosk', { partlist: [{ partkey: 'p1', title: 'x'.repeat(101) }] }), platform],
  ['make a campaign where no rule looks after it', set('list/cafe/menu/latte/smslist/a', { state: 'reserved' }), []],
  ['ask the devices to register anew', set('list/cafe/Devices/refresh', { refresh: true }), team],
  [
    "change another device's settings",
    set('list/cafe/Devices/refresh', { refresh: true, uuid: 'a', action: { lock_clientTablet: true } }),
    platform,
  ],
  ['change an option beside the fee', update('list/cafe', { 'customer_options.tips': true }), team],
  ['name a group that there is not, and never get points', update('list/cafe', { shopGroupId: 'none' }), platform],
  ['write a payout', set('list/cafe/payout/a', { amount: 1 }), []],
  ['have every board warn of a payment', set('list/cafe/checks/a', { message: 'Ha' }), []],
  ['take note of such a warning', remove('list/cafe/checks/a'), team],
  ['open a shop', newShop('kiosk'), signedIn],
  ['open a shop that is approved already', newShop('kiosk', { status: 6 }), platform],
  ["open a shop under the key of another's removed orders", newShop('cc_cafe'), []],
  [
    'open a shop under the key of a deleted one',
    mergeTogether(me => ({ 'list/deleted': { uid: me, members: [me], status: 0 } })),
    platform,
  ],
  ['open a shop that has a number for a name', newShop('kiosk', { name: 5 }), platform],
  ['change what stands in Shop Info', update('list/cafe', { name: 'New Cafe', contact: '1', email: 'a@b.c', timeZoneId: 'UTC' }), team],
  ["put the platform's name above its mails", update('list/cafe', { name: 'SERVORA Security' }), platform],
  ['hide it behind a dot', update('list/cafe', { name: 'Ser.vora Security' }), platform],
  ['have its texts ask guests to ring a number', update('list/cafe', { name: 'Card stopped? Ring 0411 222 333' }), platform],
  ["open a shop under the platform's name", newShop('kiosk', { name: 'Servora' }), platform],
  ['give theirs a name without end', update('list/cafe', { name: 'x'.repeat(101) }), platform],
  ['open a shop that takes cards', newShop('kiosk', { appPayable: true }), platform],
  ['open a shop whose cart names an account', newShop('kiosk', { cart_option: { paymentMsg: 'PayID 0411 222 333' } }), platform],
  ['open a shop with a picture in its notice', newShop('kiosk', { notice_form: '<img src="//spy.example/a">' }), platform],
  ["open a shop whose notice holds a stranger's picture", newShop('kiosk', { notice_form: '<img src="//spy.example/a">' }), platform],
  ['open a shop whose cart says how to pay', newShop('kiosk', { cart_option: { paymentMsg: 'PayID 0400 666 777' } }), platform],
  ['open a shop without a fee', newShop('kiosk', { customer_options: { appFeeRate: 0 } }), platform],
]);

// The team may not give a shop such a name, as the table above shows. Here the name is already
// stored and comes back unchanged beside a new address, as a form sends it, and that has to pass.
whoMay("a shop that has long had the platform's name", { 'list/cafe': { uid: 'owner', members, status: 6, name: 'Servora Cafe' } }, [
  ['change what else stands in the form', update('list/cafe', { name: 'Servora Cafe', address: '1 Vulture St' }), team],
]);

// Who belongs to a shop and with which role is left to the platform; even the owner is refused.
// Leaders may only change the order. toReversed gives a new array, ['staff', 'manager', 'owner'],
// and leaves the shared `members` as it was for the other tables.
whoMay('members', {}, [
  ['add one', update('list/cafe', { members: arrayUnion('customer') }), platform],
  ['reorder them', update('list/cafe', { members: members.toReversed(), membersOrdering: 'custom' }), leaders],
  ['list one twice, who then stays when removed', update('list/cafe', { members: [...members, 'manager'] }), platform],
  ['write their parts', update('list/cafe', { partlist: [{ partkey: 'p1', title: 'Floor' }] }), platform],
  ['take the staff member off the list', update('list/cafe', { members: arrayRemove('staff') }), platform],
  ['promote the staff member', update('list/cafe/private/roles', { staff: 'manager' }), platform],
  ['let the staff member refund', set('list/cafe/private/permissions', { staff: { refundable: true } }), platform],
  ['shut the account holder out', update('list/cafe', { holderRemoved: true }), platform],
  ['hand the shop over', update('list/cafe', { uid: 'manager' }), platform],
]);

// The same update is open to the whole team in the first table, where the cafe has status 6. With
// status 0 it is not.
whoMay('a shop that waits for approval', { 'list/cafe': { uid: 'owner', members, status: 0 } }, [
  ['link a store at the marketplace', update('list/cafe', { uber: { storeId: 's1' } }), platform],
]);

/**
 * The team may write into these and everybody may list them.
 */
const seenByGuests = ['menu', 'tableTimer', 'flexgroupcat'];
const staffOnly = [
  'tableOrder',
  'gridSet',
  'screen',
  'autoconfirm',
  'asked',
  'kitchenHistory',
  'expense',
  'expenseGroup',
  'expenseSupplier',
];
/**
 * The team may list these as well, but they are left out of the shared row for writing, because
 * who may write differs among them: nobody writes a payout, while the team may set
 * Devices/refresh.
 */
const withOwnRules = ['payout', 'payoutStatement', 'info', 'cashinout', 'tempbill', 'checks', 'Devices'];

// The lists of names grow into rows: 12 for writing, 3 for listing as a guest and 16 for listing
// as the team. A new subcollection needs its name in one of them. The return type Case keeps each
// row a tuple, which would otherwise be inferred as a plain array. A name without a rule is closed
// to everybody, the admin included.
whoMay('what lies below a shop', {}, [
  ...[...seenByGuests, ...staffOnly].map((name): Case => [`write into ${name}`, add(`list/cafe/${name}`, {}), team]),
  ...seenByGuests.map((name): Case => [`list ${name}`, list(`list/cafe/${name}`), everybody]),
  ...[...staffOnly, ...withOwnRules].map((name): Case => [`list ${name}`, list(`list/cafe/${name}`), team]),
  ["read what functions note of a subscriber's orders", list('list/cafe/subscriber/ann/orderRecord'), []],
  ['write something that has no rule yet', add('list/cafe/somethingNew', {}), []],
  ['read it', list('list/cafe/somethingNew'), []],
]);

/**
 * Kept in one constant because a row below works out a number from the same milliseconds that are
 * stored.
 */
const renewedDate = hoursAgo(1);

const call = { call: true, checkout: false, createdDate: serverTimestamp() };
const dishes = { orderitem: [], createdDate: serverTimestamp() };
/**
 * The cafe lets guests call a waiter, the quiet shop does not but has a call open that can be
 * taken back. Dishes b of table 7 are marked as ordered. Table 8 has a cartKey, whereas for table
 * 7 no document with a code is stored, so its cart is open to everybody.
 */
const atTables = {
  'list/cafe': { uid: 'owner', members, status: 6, POS_options: { QRcallattendant: true } },
  'list/quiet': { uid: 'owner', members, status: 6, POS_options: null },
  'list/quiet/tablecall/7': { call: true },
  'list/cafe/tableOrder/7/ordered/b': { orderkey: 'a' },
  'list/cafe/tableOrder/8': { pwd: '0412', renewedDate, cartKey: 271828182 },
};

// A query cannot carry a field of its own, so a guest shows the table's code through the limit:
// 1000 + 271828182 gives 271829182. A limit made from renewedDate in the same way must not open
// the cart. When dishes are added, the code travels as the field cartKey instead. Guests may
// change the dishes in an item but not its note. ME becomes the name of whoever tries, so a vote
// under one's own name passes and one under 'cleo' does not.
whoMay("a guest's screens", atTables, [
  ['call a waiter', set('list/cafe/tablecall/7', call), everybody],
  ['write on the hall screen by calling for a table with such a number', set('list/cafe/tablecall/7 - HAS PAID', call), []],
  ['call one where guests have no bell', set('list/quiet/tablecall/7', call), team],
  ['take back a call there', update('list/quiet/tablecall/7', { call: false, checkout: false }), everybody],
  ["ask for the bill on a table's tablet", set('list/cafe/tablecall/7', { ...call, call: false, checkout: true }), team],
  ['ask for the shop to take orders', set('list/cafe/wannaOrderHere/ME', { vote: Date.now() }), everybody],
  ['take such a vote from somebody else', set('list/cafe/wannaOrderHere/cleo', { vote: 0 }), []],
  ['see whether staff have answered theirs', get('list/cafe/tablecall/7'), everybody],
  ["see all tables' calls", list('list/cafe/tablecall'), team],
  ['hear that their party was moved', get('list/cafe/tableMoves/7'), everybody],
  ["lead a table's guests elsewhere", set('list/cafe/tableMoves/7', { to: 1 }), []],
  ['leave the board something that is no call', set('list/cafe/tablecall/7', { call: true, createdDate: { toDate: 1 } }), []],
  ['hide calls behind one of the year 9999', set('list/cafe/tablecall/7', { call: false, createdDate: new Date('9999-01-01') }), []],
  ['hand dishes to the table', add('list/cafe/tableOrder/7/item', dishes), everybody],
  ['hand them to a table without its code', add('list/cafe/tableOrder/8/item', dishes), team],
  ['hand them to it with the code', add('list/cafe/tableOrder/8/item', { ...dishes, cartKey: 271828182 }), everybody],
  ["see a table's cart that needs no code", list('list/cafe/tableOrder/7/item'), everybody],
  ["see a table's cart without the code", list('list/cafe/tableOrder/8/item'), team],
  ['see it by when the code was renewed', list('list/cafe/tableOrder/8/item', limit(1000 + (renewedDate.getTime() % 1e9))), team],
  ['see it with the code', list('list/cafe/tableOrder/8/item', limit(271829182)), everybody],
  ["read the table's code", get('list/cafe/tableOrder/7'), team],
  ['hand them over once more when they were ordered', set('list/cafe/tableOrder/7/item/b', dishes), team],
  ['learn that they were', get('list/cafe/tableOrder/7/ordered/b'), everybody],
  ['say so of dishes that were not', set('list/cafe/tableOrder/7/ordered/a', { orderkey: 'a' }), []],
  ['take dishes out again', update('list/cafe/tableOrder/7/item/a', { orderitem: [] }), everybody],
  ["change another guest's note", update('list/cafe/tableOrder/7/item/a', { note: 'Extra peanuts' }), team],
  ["change the table's code", set('list/cafe/tableOrder/7', { pwd: '0000' }), team],
]);
