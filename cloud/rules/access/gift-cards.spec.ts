import { limit, where } from 'firebase/firestore';
import { add, get, list, platform, remove, set, team, update, whoMay } from './table.fixture';

const card = { barcodeNumber: '9001', cvv: '123', uuid: 'u-1', shopkeys: ['cafe'], amount: '20.00' };
const paidAt = (shopkey: string, status = 'paid') => ({ shopkey, giftcardPaid: '5.00', status });
const stored = {
  'giftcard/g': card,
  'giftcard/g/log/a': paidAt('cafe'),
  'giftcard/g/log/b': paidAt('partner'),
  'giftcard/g/log/c': paidAt('cafe', 'refund'),
};
const sale = { isOwedToShop: true, data: { shopkey: 'cafe', amount: 500 } };
const byNumber = [where('barcodeNumber', '==', '9001'), where('cvv', '==', '123'), limit(1)];

whoMay('gift cards', stored, [
  ['read one', get('giftcard/g'), team],
  ["find one among the shop's", list('giftcard', where('shopkeys', 'array-contains', 'cafe'), ...byNumber), team],
  ['find one by number and CVV alone', list('giftcard', ...byNumber), platform],
  ['find one by its uuid alone', list('giftcard', where('uuid', '==', 'u-1')), platform],
  ["list the shop's", list('giftcard', where('shopkeys', 'array-contains', 'cafe')), team],
  ['name the shops that share them', update('list/cafe', { 'giftcard.shopkeys': ['bar'] }), platform],
  ['make one', set('giftcard/new', card), platform],
  ['set the balance', update('giftcard/g', { amount: '15.00' }), team],
  ['have another shop take it', update('giftcard/g', { shopkeys: ['cafe', 'bar'] }), platform],
  ['delete one', remove('giftcard/g'), ['admin']],
  ['read its log', list('giftcard/g/log'), team],
  ['log a payment', add('giftcard/g/log', { shopkey: 'cafe', giftcardPaid: '1.00' }), team],
  ["log one in another shop's name", add('giftcard/g/log', { shopkey: 'bar', giftcardPaid: '1.00' }), platform],
  ['give a payment back', update('giftcard/g/log/a', { status: 'refund', cancelledDate: new Date() }), team],
  ["give a partner's payment back", update('giftcard/g/log/b', { status: 'refund' }), platform],
  ['call a refunded payment paid again', update('giftcard/g/log/c', { status: 'paid' }), platform],
  ['change what was paid', update('giftcard/g/log/a', { giftcardPaid: '50.00' }), platform],
  ['note a new balance', add('gcLog', me => ({ type: 'paid', userUid: me, giftcardId: 'g' })), team],
  ['note a sale', add('gcLog', me => ({ ...sale, type: 'paid', userUid: me, giftcardId: 'g' })), platform],
  ["read the shop's sales", list('gcLog', where('data.shopkey', '==', 'cafe')), team],
  ['read the balances noted', list('gcLog'), platform],
]);
