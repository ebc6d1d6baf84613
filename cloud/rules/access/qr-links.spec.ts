/*
 * Tables who may follow, make, change and renew QR links, and who may count their scans. Anybody
 * may follow a link or add one scan to a known code, while making links is left to the shop's team
 * and some changes to the platform.
 */
import { collectionGroup, getDocs, increment, serverTimestamp, where } from 'firebase/firestore';
import { get, list, mergeTogether, platform, set, team, update, whoMay } from './table.fixture';
import { everybody } from './town.fixture';

/**
 * Whatever is given as count is written beside the server's time: increment(1) adds to the stored
 * 4, while 0 would overwrite it.
 */
const scans = (count: unknown, of = 'cafe/performance/table7') =>
  mergeTogether({ [`ananlytics/${of}`]: { count, lastScanedDate: serverTimestamp() } });

const room = { label: 'Room number' };
const card = { label: 'Card number' };

// A new link's id has to begin with its shop's key, as cafe_x1 does for cafe. A renewal may keep
// the question of the link named in renewed: room matches that of table7, card does not.
whoMay('QR links', { 'qrlink/table7': { shopkey: 'cafe', do: 7, custom: room }, 'ananlytics/cafe/performance/table7': { count: 4 } }, [
  ['follow one', get('qrlink/table7'), everybody],
  ["list the shop's", list('qrlink', where('shopkey', '==', 'cafe')), team],
  ['make one', set('qrlink/cafe_x1', { shopkey: 'cafe' }), team],
  ['change one whose id names no shop', update('qrlink/table7', { do: 8 }), team],
  ['renew one with its question', set('qrlink/cafe_x1', { shopkey: 'cafe', custom: room, renewed: 'table7' }), team],
  ['renew it with another one', set('qrlink/cafe_x1', { shopkey: 'cafe', custom: card, renewed: 'table7' }), []],
  ["make one that asks for guests' cards", set('qrlink/cafe_x1', { shopkey: 'cafe', custom: card }), []],
  ['have one ask for them', update('qrlink/table7', { custom: card }), platform],
  ["put a title in place of the shop's name", update('qrlink/table7', { title: 'Pay by PayID' }), platform],
  ["make a deleted one anew, for the rival's shop", set('qrlink/cafe_x1', { shopkey: 'bar' }), []],
  ['make one whose id names no shop', set('qrlink/table8', { shopkey: 'bar' }), []],
  ['move one to another shop', update('qrlink/table7', { shopkey: 'bar' }), platform],
  ['count a scan', scans(increment(1)), everybody],
  ['count a scan of a made-up code', scans(increment(1), 'cafe/performance/made-up'), []],
  ['count a scan at a made-up shop', scans(increment(1), 'made-up/performance/table7'), []],
  ['read the scans of all shops', db => getDocs(collectionGroup(db, 'performance')), ['admin']],
  ['set the number of scans', scans(0), []],
]);
