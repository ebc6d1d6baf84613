import { where } from 'firebase/firestore';
import { get, list, platform, remove, set, team, update, whoMay } from './table.fixture';

const voucher = { code: 'YRQ1LN532BPLM', shopkey: 'cafe', type: 'fixed', amount: 10, used: false };
const byCode = where('code', '==', voucher.code);

whoMay('vouchers', { 'voucher/fresh': voucher, 'voucher/used': { ...voucher, used: true } }, [
  ['read one', get('voucher/fresh'), team],
  ["find one among the shop's", list('voucher', byCode, where('shopkey', '==', 'cafe')), team],
  ['find one by its code alone', list('voucher', byCode), platform],
  ['use one', update('voucher/fresh', { used: true, usedDate: new Date(), received: 10, usageKey: 'a' }), team],
  ['use one again', update('voucher/used', { used: true, usageKey: 'b' }), []],
  ['make a used one fresh', update('voucher/used', { used: false }), []],
  ['change its worth', update('voucher/fresh', { used: true, amount: 100 }), []],
  ['make one', set('voucher/new', voucher), []],
  ['delete one', remove('voucher/used'), []],
]);
