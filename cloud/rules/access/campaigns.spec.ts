/*
 * Checks what a shop's team may do with SMS campaigns, against stored documents in each state a
 * campaign can be in here. The team writes drafts, while whatever costs money or records consent
 * is closed to every client, the platform included.
 */
import { collectionGroup, getDocsFromServer, query, where } from 'firebase/firestore';
import { add, get, list, remove, set, team, update, whoMay } from './table.fixture';

const campaign = { from: 'Cafe', message: 'Free coffee', show: true };
const documents = {
  'list/cafe/subscriber/ann': { contact: '+61412345678', sbid: '10', subscribeStatus: false },
  'list/cafe/smslist/saved': { ...campaign, state: 'saved' },
  'list/cafe/smslist/reserved': { ...campaign, state: 'reserved' },
  'list/cafe/smslist/sent': { ...campaign, state: 'confirmed', totalRecipient: 5 },
  'list/cafe/info/smsSetting': { totalSent: 5, expenseUntilNow: 0.9 },
};

// An empty list stands for what no client may write: opt-outs, totals, and any step towards
// sending. The state alone is not enough, as a draft that is `saved` but carries `sending` is
// refused too. A sent campaign can be hidden through `show` but neither reset nor deleted.
whoMay('SMS campaigns', documents, [
  ["list a shop's subscribers", list('list/cafe/subscriber'), team],
  ['find a subscriber by the link', db => getDocsFromServer(query(collectionGroup(db, 'subscriber'), where('sbid', '==', '10'))), []],
  ['undo an opt-out', update('list/cafe/subscriber/ann', { subscribeStatus: true }), []],
  ['add a subscriber', add('list/cafe/subscriber', { contact: '+61400000000', subscribeStatus: true }), []],
  ['read a campaign', get('list/cafe/smslist/sent'), team],
  ['save one', add('list/cafe/smslist', { ...campaign, state: 'saved' }), team],
  ['change a saved one', update('list/cafe/smslist/saved', { message: 'Free tea' }), team],
  ['schedule one past the function', update('list/cafe/smslist/saved', { state: 'reserved' }), []],
  ['have one sent without its bill', add('list/cafe/smslist', { ...campaign, state: 'saved', sending: true }), []],
  ['turn a sent one back', set('list/cafe/smslist/sent', { ...campaign, state: 'saved' }), []],
  ['hide a sent one', update('list/cafe/smslist/sent', { show: false }), team],
  ['cancel a scheduled one', remove('list/cafe/smslist/reserved'), team],
  ['delete a sent one', remove('list/cafe/smslist/sent'), []],
  ['mark a guide as read', update('list/cafe/info/smsSetting', { guideShow: [false, true] }), team],
  ['lower the totals', update('list/cafe/info/smsSetting', { expenseUntilNow: 0 }), []],
]);
