/*
 * Tables who may handle gift cards, the payments logged under them and the balances noted in
 * gcLog. The cards stay with the platform, even for the shop that takes them, while the shop's
 * team may list the log entries and sales that carry its own shopkey. Logging or refunding a
 * payment and noting a balance are refused to everybody.
 */
import { limit, where } from 'firebase/firestore';
import { add, get, list, platform, remove, set, team, update, whoMay } from './table.fixture';

const card = { barcodeNumber: '9001', cvv: '123', uuid: 'u-1', shopkeys: ['cafe'], amount: '20.00' };
const payment = { shopkey: 'cafe', giftcardPaid: '5.00', status: 'paid' };
/**
 * Entry b belongs to another shop than a, which lets the rows tell one shop's part of a card's log
 * from the rest.
 */
const stored = { 'giftcard/g': card, 'giftcard/g/log/a': payment, 'giftcard/g/log/b': { ...payment, shopkey: 'bar', orderkeyArr: ['o'] } };
const byNumber = [where('barcodeNumber', '==', '9001'), where('cvv', '==', '123'), limit(1)];

// Writing the CVV that a card already has is restricted too: if only the right value were
// accepted, the outcome would give the CVV away.
whoMay('gift cards', stored, [
  ['read one, with its CVV', get('giftcard/g'), platform],
  ["find one among the shop's", list('giftcard', where('shopkeys', 'array-contains', 'cafe'), ...byNumber), platform],
  ['find one by number and CVV alone', list('giftcard', ...byNumber), platform],
  ['find one by its uuid alone', list('giftcard', where('uuid', '==', 'u-1')), platform],
  ["list the shop's", list('giftcard', where('shopkeys', 'array-contains', 'cafe')), platform],
  ['name the shops that share them', update('list/cafe', { 'giftcard.shopkeys': ['bar'] }), platform],
  ['make one', set('giftcard/new', card), platform],
  ['deactivate one', update('giftcard/g', { isActivated: false, deactivatedDetail: 'lost gift card' }), platform],
  ['learn its CVV by repeating it', update('giftcard/g', { cvv: '123' }), platform],
  ['set the balance', update('giftcard/g', { amount: '15.00' }), platform],
  ['have another shop take it', update('giftcard/g', { shopkeys: ['cafe', 'bar'] }), platform],
  ['delete one', remove('giftcard/g'), ['admin']],
  ["read the shop's part of its log", list('giftcard/g/log', where('shopkey', '==', 'cafe')), team],
  ['read a payment at another shop', get('giftcard/g/log/b'), ['rival', ...platform]],
  ['log a payment', add('giftcard/g/log', payment), []],
  ['give a payment back', update('giftcard/g/log/a', { status: 'refund' }), []],
  ['note a new balance', add('gcLog', me => ({ type: 'paid', userUid: me, giftcardId: 'g' })), []],
  ["read the shop's sales", list('gcLog', where('data.shopkey', '==', 'cafe')), team],
  ['read the balances noted', list('gcLog'), platform],
]);
