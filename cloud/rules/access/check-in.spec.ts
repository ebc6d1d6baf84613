/*
 * Tables who may make, read, change and delete check-ins: each row pairs an attempt with the
 * people it should succeed for, and an empty list expects it to fail for everybody.
 */
import { where } from 'firebase/firestore';
import { add, list, platform, remove, team, update, whoMay } from './table.fixture';
import { everybody } from './town.fixture';

const visit = { shopkey: 'cafe', checkin: new Date(), customer: [{ name: 'Ann', contact: '1', email: 'a', address: 'b' }] };

// Refused check-ins spread the accepted visit and change one field, so that field alone explains
// the refusal.
whoMay('check-ins', { 'checkin/a': visit }, [
  ['check in', add('checkin', visit), everybody],
  ['check in at a shop that nobody has approved', add('checkin', { ...visit, shopkey: 'bar' }), []],
  ['store something else there', add('checkin', { ...visit, customer: 'Ann' }), []],
  ["read a shop's", list('checkin', where('shopkey', '==', 'cafe')), team],
  ["read every shop's", list('checkin'), platform],
  ['change one', update('checkin/a', { customer: [] }), []],
  ['delete one', remove('checkin/a'), []],
]);
