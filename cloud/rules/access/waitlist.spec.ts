/*
 * Tabulates who may touch a shop's waiting list, the line derived paths under `list/cafe/line`,
 * and the text messages. Each whoMay call seeds its own documents and then pairs operations with
 * the callers expected to succeed, an empty list meaning nobody.
 */
import { serverTimestamp, where } from 'firebase/firestore';
import { add, get, list, platform, remove, set, team, update, whoMay } from './table.fixture';
import { everybody } from './town.fixture';

const entry = { shopkey: 'cafe', number: 1, contact: '+61412345678', status: 'wait', cancelby: '' };
const givenUp = { status: 'cancel', cancelby: 'Custormer' };
/**
 * One entry for each status, because the same `givenUp` write is tried on all three: everybody may
 * make it while waiting, `team` once called, and nobody once seated.
 */
const entries = {
  'waitinglist/waits': entry,
  'waitinglist/called': { ...entry, status: 'call' },
  'waitinglist/seated': { ...entry, status: 'confirm' },
};

// The two rows with a `notice` differ in its text: 'call' passes for `team`, whereas free wording
// is refused even with the same moveId.
whoMay('the waiting list', entries, [
  ['read an entry by its id', get('waitinglist/waits'), everybody],
  ["list a shop's entries", list('waitinglist', where('shopkey', '==', 'cafe')), team],
  ['find an entry by its phone number', list('waitinglist', where('contact', '==', entry.contact)), platform],
  ['add an entry past the function', add('waitinglist', entry), []],
  ['give up waiting', update('waitinglist/waits', givenUp), everybody],
  ['give up once called', update('waitinglist/called', givenUp), team],
  ['cancel a seated party', update('waitinglist/seated', givenUp), []],
  ['call a party, with an SMS', update('waitinglist/waits', { status: 'call', callcount: 1, moveId: 'm', notice: 'call' }), team],
  ['have a party told something else', update('waitinglist/waits', { moveId: 'm', notice: 'You have won' }), []],
  ['renumber a party', update('waitinglist/waits', { number: 0 }), []],
  ['delete an entry', remove('waitinglist/seated'), []],
  ['read the line', get('list/cafe/line/parties'), everybody],
  ['write the line', set('list/cafe/line/parties', { parties: [] }), []],
  ['set the last number', set('list/cafe/line/last', { number: 0 }), []],
]);

/**
 * The server fills in this timestamp when the message is written; the seeded copy below replaces
 * it with a plain Date.
 */
const message = { shopkey: 'cafe', from: 'SERVORA', to: '+61412345678', body: 'Your turn', createdDate: serverTimestamp() };

whoMay('text messages', { 'sms/sent': { ...message, createdDate: new Date(), sentDate: new Date() } }, [
  ['send one in their own words', add('sms', { ...message, sentDate: null }), []],
  ["list a shop's", list('sms', where('shopkey', '==', 'cafe')), team],
  ['read one', get('sms/sent'), team],
  ['take one off the bill', remove('sms/sent'), []],
]);
