/*
 * Tables who may manage groups of shops that share reward points, the history and balances in
 * them, and the devices that customers use in a shop. Histories and balances cannot be written by
 * anybody here, while a shop's team may search its own part of the history.
 */
import { where } from 'firebase/firestore';
import { add, get, leaders, list, mergeTogether, platform, remove, set, team, update, whoMay } from './table.fixture';

const earning = { type: 'earn', shopKey: 'cafe', points: 45, phoneNumber: '+61400000001' };
const stored = { 'shopGroups/g': { shopKeys: ['cafe'] }, 'shopGroups/g/loyaltyHistory/a': earning, 'loyaltyProgram/m': {} };

// A new group is accepted only if the shop names it in shopGroupId within the same call and the
// group holds no other shop.
whoMay('reward points', stored, [
  ['read a group that the shop does not name', get('shopGroups/g'), platform],
  ['start a group', mergeTogether({ 'shopGroups/new': { shopKeys: ['cafe'] }, 'list/cafe': { shopGroupId: 'new' } }), team],
  ['start one that the shop does not name', set('shopGroups/new', { shopKeys: ['cafe'] }), []],
  [
    'start one with another shop in it',
    mergeTogether({ 'shopGroups/new': { shopKeys: ['cafe', 'bar'] }, 'list/cafe': { shopGroupId: 'new' } }),
    [],
  ],
  ['change a group', update('shopGroups/g', { rewardRate: 100 }), leaders],
  ['add a shop to it', update('shopGroups/g', { shopKeys: ['cafe', 'bar'] }), platform],
  ["search the shop's history", list('shopGroups/g/loyaltyHistory', where('shopKey', '==', 'cafe')), team],
  ["search all the group's", list('shopGroups/g/loyaltyHistory'), platform],
  ['add to it', add('shopGroups/g/loyaltyHistory', earning), []],
  ['read a member', get('loyaltyProgram/m'), []],
  ['set a balance', set('loyaltyProgram/m/shopGroups/g', { totalUsablePoints: 1000 }), []],
]);

const device = { shopID: 'cafe', deviceId: 'a', currentStep: 'wait-screen' };

// The team may change what a device shows, but shopID is fixed: moving a device to bar is refused
// to everybody.
whoMay("customers' devices", { 'devices/a': device }, [
  ["list the shop's", list('devices', where('shopID', '==', 'cafe')), team],
  ['register one', add('devices', device), team],
  ['hand it an earning', update('devices/a', { currentStep: 'request-client', data: { totalPaid: 5 } }), team],
  ['move it to another shop', update('devices/a', { shopID: 'bar' }), []],
  ['delete it', remove('devices/a'), leaders],
]);
