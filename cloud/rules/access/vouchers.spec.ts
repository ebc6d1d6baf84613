/*
 * Tabulates which callers may read, query and write vouchers. Three variants of one voucher are
 * seeded, unused, used and expired, and each row pairs an operation on them with the callers
 * expected to succeed, an empty list meaning nobody.
 */
import { where } from 'firebase/firestore';
import { get, list, platform, remove, set, team, update, whoMay } from './table.fixture';

const voucher = { code: 'YRQ1LN532BPLM', shopkey: 'cafe', type: 'fixed', amount: 10, used: false };
/**
 * This filter leaves the shopkey open, so the table expects `platform` for it alone but `team`
 * once a filter on shopkey joins it.
 */
const byCode = where('code', '==', voucher.code);

// Using and expiring go one way: `team` may do either to the fresh voucher, while the used and
// ended ones refuse to be changed back.
whoMay(
  'vouchers',
  { 'voucher/fresh': voucher, 'voucher/used': { ...voucher, used: true }, 'voucher/ended': { ...voucher, expired: true } },
  [
    ['read one', get('voucher/fresh'), team],
    ["find one among the shop's", list('voucher', byCode, where('shopkey', '==', 'cafe')), team],
    ['find one by its code alone', list('voucher', byCode), platform],
    ['use one', update('voucher/fresh', { used: true, usedDate: new Date(), received: 10, usageKey: 'a' }), team],
    ['use one again', update('voucher/used', { used: true, usageKey: 'b' }), []],
    ['make a used one fresh', update('voucher/used', { used: false }), []],
    ['change its worth', update('voucher/fresh', { used: true, amount: 100 }), []],
    ['make one', set('voucher/new', me => ({ ...voucher, generatedBy: { uid: me } })), team],
    ["make one in somebody else's name", set('voucher/new', { ...voucher, generatedBy: { uid: 'nobody' } }), []],
    ['count a reprint', update('voucher/fresh', { printCount: 2 }), team],
    ['expire one', update('voucher/fresh', { expired: true, forceExpiredDate: new Date() }), team],
    ['expire a used one', update('voucher/used', { expired: true }), []],
    ['bring an expired one back', update('voucher/ended', { expired: false }), []],
    ['delete one', remove('voucher/used'), []],
  ],
);
