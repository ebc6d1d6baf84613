import { where } from 'firebase/firestore';
import { add, get, list, platform, set, team, update, whoMay } from './table.fixture';

const earning = { type: 'earn', shopKey: 'cafe', points: 45, phoneNumber: '+61400000001' };
const stored = { 'shopGroups/g': { shopKeys: ['cafe'] }, 'shopGroups/g/loyaltyHistory/a': earning, 'loyaltyProgram/m': {} };

whoMay('reward points', stored, [
  ['read a group that the shop does not name', get('shopGroups/g'), platform],
  ['change a group', update('shopGroups/g', { rewardRate: 100 }), []],
  ["search the shop's history", list('shopGroups/g/loyaltyHistory', where('shopKey', '==', 'cafe')), team],
  ["search all the group's", list('shopGroups/g/loyaltyHistory'), platform],
  ['add to it', add('shopGroups/g/loyaltyHistory', earning), []],
  ['read a member', get('loyaltyProgram/m'), []],
  ['set a balance', set('loyaltyProgram/m/shopGroups/g', { totalUsablePoints: 1000 }), []],
]);
