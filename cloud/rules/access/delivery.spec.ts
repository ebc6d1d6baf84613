import { serverTimestamp } from 'firebase/firestore';
import { get, mergeTogether, platform, set, team, update, whoMay } from './table.fixture';
import { order } from './town.fixture';

const job = (uid: string | null) => ({ status: 9, shop: { shopkey: 'cafe' }, customer: { uid } });
const withOrder = (uid: string | null) =>
  mergeTogether({ 'order/b': order({ orderdate: serverTimestamp(), unchecked: true }), 'delivery/b': job(uid) });

whoMay('deliveries', { 'delivery/a': job('customer') }, [
  ['follow one', get('delivery/a'), ['customer', ...team]],
  ['book one with its order', withOrder(null), team],
  ["book one in the customer's name", withOrder('customer'), platform],
  ['book one without an order', set('delivery/b', job(null)), platform],
  ['give one to another customer', update('delivery/a', { 'customer.uid': 'rival' }), []],
]);
