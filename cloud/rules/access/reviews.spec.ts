import { arrayUnion, serverTimestamp } from 'firebase/firestore';
import { add, signedIn, update, whoMay } from './table.fixture';
import { hoursAgo, type Person } from './town.fixture';

const reply = (me: Person) => ({ 'shopReply.comment': 'Thanks', 'shopReply.uid': me, 'shopReply.createdDate': new Date() });

const review =
  (fields: object = {}) =>
  (me: Person) => ({ uid: me, shopkey: 'cafe', shopRating: 5, shopFeedbackDate: serverTimestamp(), ...fields });
const stored = {
  'review/new': { uid: 'customer', shopkey: 'cafe', shopReview: 'Good', shopFeedbackDate: hoursAgo(24), report: ['rival'] },
  'review/old': { uid: 'customer', shopkey: 'cafe', shopReview: 'Good', shopFeedbackDate: hoursAgo(15 * 24) },
};

whoMay('reviews', stored, [
  ['write one', add('review', review()), signedIn],
  ['write one with a date of their own', add('review', review({ shopFeedbackDate: hoursAgo(-24) })), []],
  ['give six stars', add('review', review({ shopRating: 6 })), []],
  ['give none', add('review', review({ shopRating: 0 })), []],
  ['write one with its reply', add('review', review({ shopReply: { comment: 'We agree' } })), []],
  ['edit one', update('review/new', { shopReview: 'Bad' }), ['customer', 'admin']],
  ['edit one after two weeks', update('review/old', { shopReview: 'Bad' }), ['admin']],
  ['reply', update('review/new', reply), ['manager', 'owner', 'admin']],
  ['report one', update('review/new', me => ({ report: arrayUnion(me) })), signedIn],
  ["double the rival's report", update('review/new', { report: ['rival', 'rival'] }), ['admin']],
  ['block one', update('review/new', { disabled: 'admin' }), ['admin']],
]);
