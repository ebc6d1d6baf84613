/*
 * Tries who may use the documents of shop TVs, and then the enquiries, chat records and stored
 * settings of support. Both tables add a few documents to the shared town and set what a guest may
 * do without signing in against what is left to the team, to the platform or to nobody.
 */
import { limit, where } from 'firebase/firestore';
import { add, get, list, platform, remove, set, team, update, whoMay } from './table.fixture';
import { everybody, hoursAgo } from './town.fixture';

// One TV belongs to the cafe, the other to no shop. Anybody may read a TV whose id they know, but
// searching by pin is a query and is left to the platform. Changing the uuid or moving the TV to
// another shop is refused even to the admin.
whoMay(
  'TVs',
  { 'androidtv/window': { uuid: 'u1', pincode: '123456', shopkey: 'cafe' }, 'androidtv/new': { uuid: 'u2', pincode: '654321' } },
  [
    ['announce a TV', set('androidtv/other', { uuid: 'u3', pincode: '111111' }), everybody],
    ["announce a TV as a shop's", set('androidtv/other', { uuid: 'u3', shopkey: 'cafe' }), []],
    ['store something else as a TV', set('androidtv/other', { uuid: 'u3', film: 'long' }), []],
    ['read a TV by its id', get('androidtv/window'), everybody],
    ["renew a TV's pin", update('androidtv/window', { pincode: '222222' }), everybody],
    ["change a TV's uuid", update('androidtv/window', { uuid: 'u9' }), []],
    ["list the cafe's TVs", list('androidtv', where('shopkey', '==', 'cafe')), team],
    ['search by pin', list('androidtv', where('pincode', '==', '654321'), limit(1)), platform],
    ["set the mode of the cafe's TV", update('androidtv/window', { display_mode: 'wait' }), team],
    ['release it', update('androidtv/window', { shopkey: '', name: '' }), team],
    ['move it to another shop', update('androidtv/window', { shopkey: 'bar' }), []],
    ['claim a free TV past the function', update('androidtv/new', { shopkey: 'bar' }), []],
  ],
);

// A negative number of hours lies ahead: hoursAgo(-2) is two hours from now and passes as a fast
// clock, while the year 9999 is refused. The admin may store the marketplace's token, but nobody
// can read it back through a client.
whoMay('support', { 'enquiry/one': { uid: null, title: 'Hello' }, 'history/one': { prompt: 'Why?' } }, [
  ['send an enquiry that is ticked already', add('enquiry', { uid: null, checked: true }), []],
  ['hide all others behind one of the year 9999', add('enquiry', { uid: null, createdDate: new Date('9999-01-01') }), []],
  ['send one from a device whose clock is fast', add('enquiry', { uid: null, createdDate: hoursAgo(-2) }), everybody],
  ['tick an enquiry', update('enquiry/one', { checked: true }), ['admin']],
  ['delete an enquiry', remove('enquiry/one'), ['admin']],
  ['record a question of the chat', add('history', { prompt: 'How?' }), []],
  ["replace the chat's vectors", set('gpt/embedding', { embedding: [] }), []],
  ["change the chat's answers", set('qna/entry1', { completion: 'No.' }), []],
  ['read a recorded question', get('history/one'), []],
  ["read the marketplace's token", get('app/uber'), []],
  ["store the marketplace's token", set('app/uber', { accessToken: 'a' }), ['admin']],
]);
