/*
 * Tables which parts of an account people may read and change themselves, and which are left to an
 * administrator or the platform. ME in a path stands for whoever tries the row, so a single row
 * covers each person's own document.
 */
import { arrayUnion, limit, where } from 'firebase/firestore';
import { add, get, list, mergeTogether, platform, set, signedIn, update, whoMay } from './table.fixture';
import { CUSTOMERS_PHONE } from './town.fixture';

// The customer has the shopkey cafe, yet the cafe's team is not expected to read the account.
// Moving staff to bar changes the shop's members and the user's shopkey in one call, so neither
// change can serve as an earlier permission for the other.
whoMay('people', { 'user/customer': { name: 'Cleo', contact: '+61400000009', shopkey: 'cafe' } }, [
  ['change their own name', update('user/ME', { name: 'Kim' }), signedIn],
  ['take a number for a name', update('user/ME', { name: 5 }), platform],
  ['make themselves an administrator', set('user/ME', { admin: true }), ['admin']],
  ['make a customer a driver', update('user/customer', { driver: true }), ['admin']],
  ['read a customer', get('user/customer'), ['customer', ...platform]],
  ['read a colleague', get('user/staff'), ['staff', ...platform]],
  ['find people by phone numbers', list('user', where('contact', 'in', [CUSTOMERS_PHONE, '+61400000002']), limit(5)), platform],
  ["call the customer's phone number their own", update('user/ME', { contact: CUSTOMERS_PHONE }), ['customer', ...platform]],
  ['set their own wages', update('user/ME', { wages: { cafe: 99 } }), platform],
  ['rate themselves', update('user/ME', { reviews: { count: 1 } }), platform],
  ["set a member's permissions", update('user/staff', { shopPermission: { report: true } }), ['staff', ...platform]],
  [
    "move the staff's till to the rival's shop",
    mergeTogether({ 'list/bar': { members: arrayUnion('staff') }, 'user/staff': { shopkey: 'bar' } }),
    platform,
  ],
  ["read a customer's application to drive", get('userdetail/customer'), ['customer']],
  ["ask for the end of a customer's account", add('enquiry', { uid: 'customer' }), ['customer']],
  ["read a customer's saved card", get('savePaymethod/customer'), ['customer']],
]);
