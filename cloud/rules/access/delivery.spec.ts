/*
 * Tables what customers, drivers, shops and the platform may do with deliveries and the orders
 * beside them. The first table covers following and booking a delivery and the changes that are
 * refused to everybody. The second seeds deliveries in the situations that a driver can meet,
 * several with an order under the same id, and then tries to accept, pick up, complete, tip and
 * rate them. Writes that concern both an order and its delivery go through one mergeTogether call.
 */
import { limit, serverTimestamp, where } from 'firebase/firestore';
import { GeoPoint } from '../../functions/documents';
import { get, list, mergeTogether, platform, set, signedIn, team, update, whoMay } from './table.fixture';
import { order } from './town.fixture';

/**
 * Status 9 is what the query for open jobs filters on, so a job is open unless the caller
 * overrides its status.
 */
const job = (uid: string | null) => ({ status: 9, shop: { shopkey: 'cafe' }, customer: { uid } });
const withOrder = (uid: string | null) =>
  mergeTogether({ 'order/b': order({ orderdate: serverTimestamp(), unchecked: true }), 'delivery/b': job(uid) });

whoMay('deliveries', { 'delivery/a': job('customer') }, [
  ['follow one', get('delivery/a'), ['customer', ...team]],
  ['book one with its order', withOrder(null), platform],
  ['cancel one', update('delivery/a', { status: -1, delivery: null }), []],
  ['offer it again', update('delivery/a', { status: 9, delivery: null }), []],
  ['have one paid out in another week', update('delivery/a', { createdDate: serverTimestamp() }), []],
  ['give one to another customer', update('delivery/a', { 'customer.uid': 'rival' }), []],
]);

// The rival and the manager drive too; the rival has the jobs that are taken.
const twoKm = { shop_position: { geopoint: new GeoPoint(-27.47, 153.02) }, customer_position: { geopoint: new GeoPoint(-27.452, 153.02) } };
/**
 * The overrides have to follow the spread of job: taken(5) then has shop bar and status 5, where
 * the reverse order would bring back cafe and 9.
 */
const taken = (status: number) => ({ ...job('customer'), shop: { shopkey: 'bar' }, status, delivery: { uid: 'rival', earning: 7 } });
/**
 * The change is a function of whoever tries it, so each person enters themselves as the driver,
 * along with the earning that they claim.
 */
const accept = (id: string, earning: number) => update(`delivery/${id}`, me => ({ status: 1, delivery: { uid: me, earning } }));
/**
 * The order names the shop gone while its delivery names bar, so the owner of bar is expected to
 * read delivery/taken but not order/taken.
 */
const deliveryOrder = (state: number) => order({ uid: 'customer', paid: 'app-paid', pickup: 'delivery' }, { shopkey: 'gone', state });
/**
 * Order and delivery change in one call. The rows expect this to work from order state 2 or 3, but
 * not from 1.
 */
const pickUp = (id: string) => mergeTogether({ [`order/${id}`]: { detail: { state: 0 } }, [`delivery/${id}`]: { status: 4 } });
/**
 * Ties three documents together by the key mine: the review, the order and the delivery. Only
 * shown varies between the rows; it is the copy of the rating on the delivery, so the review still
 * holds a 4 where the copy says 'good'.
 */
const rateDriver = (shown: object) =>
  mergeTogether(me => ({
    'review/mine': {
      uid: me,
      reviewtype: 'driver',
      orderkey: 'done',
      driverkey: 'rival',
      driverRating: 4,
      driverFeedbackDate: serverTimestamp(),
    },
    'order/done': { orderinfo: { driverreviewkey: 'mine' } },
    'delivery/done': { driverreviewkey: 'mine', reviews: shown, drivertip: { amount: 0, paid: null } },
  }));
/**
 * Several deliveries differ only in the state of their order: taken(1) stands beside state 1 for
 * waiting, 2 for cooking, 9 for snapped, 3 for prepared and -1 for cancelled. The positions of
 * twoKm lie 0.018 degrees of latitude apart (27.47 less 27.452), which is about 2 km. In far the
 * later customer_position replaces the one from twoKm. With 10 already noted for rival in
 * snatched, his next attempt is the eleventh.
 */
const onTheRoad = {
  'user/rival': { driver: true },
  'user/manager': { driver: true },
  'list/bar': { uid: 'owner' },
  'delivery/open': { ...job('customer'), ...twoKm },
  'delivery/own': { ...job('rival'), ...twoKm },
  'delivery/snatched': { ...job('customer'), ...twoKm, takenBy: { rival: 10 } },
  'delivery/far': { ...job('customer'), ...twoKm, customer_position: { geopoint: new GeoPoint(-31.95, 115.86) } },
  'delivery/taken': taken(5),
  'order/taken': deliveryOrder(2),
  'delivery/waiting': taken(1),
  'order/waiting': deliveryOrder(1),
  'delivery/cooking': taken(1),
  'order/cooking': deliveryOrder(2),
  'delivery/snapped': taken(1),
  'order/snapped': deliveryOrder(9),
  'delivery/prepared': taken(1),
  'order/prepared': deliveryOrder(3),
  'delivery/cancelled': taken(1),
  'order/cancelled': deliveryOrder(-1),
  'delivery/done': taken(0),
  'delivery/unnamed': taken(0),
  'order/unnamed': order({ uid: 'customer', pickup: 'delivery', driverreviewkey: null }, { state: 0 }),
  'order/done': deliveryOrder(0),
};

// Over the 2 km of open, an earning of 7.68 is expected to pass and 11.5 is not. The manager may
// accept snatched and own while rival may not, since the count and the customer's uid in them are
// his.
whoMay('jobs', onTheRoad, [
  ['look for open ones', list('delivery', where('status', '==', 9)), ['rival', 'manager', ...platform]],
  ['list completed ones', list('delivery', where('status', '==', 0), limit(10)), platform],
  ['read a taken one', get('delivery/taken'), ['customer', 'rival', 'owner', ...platform]],
  ['read its order', get('order/taken'), ['customer', 'rival', ...platform]],
  ['read the order of one that has not been let through', get('order/snapped'), ['customer', ...platform]],
  ['read a cancelled order', get('order/cancelled'), ['customer', 'rival', ...platform]],
  ['accept one', accept('open', 7.68), ['rival', 'manager', ...platform]],
  ['accept one for the eleventh time', accept('snatched', 7.68), ['manager', ...platform]],
  ['accept one of his own', accept('own', 7.68), ['manager', ...platform]],
  ['accept one for a fortune', accept('open', 11.5), []],
  ['accept one across the country for more than 30 km', accept('far', 27), []],
  ['take one from its driver', update('delivery/taken', { 'delivery.uid': 'manager' }), []],
  ['raise the fee', update('delivery/taken', { 'delivery.earning': 70 }), []],
  ['complete one', update('delivery/taken', { status: 0 }), ['rival']],
  ['complete one that its shop has not begun to cook', update('delivery/waiting', { status: 0 }), []],
  ['say that it was picked up, too', mergeTogether({ 'order/waiting': { detail: { state: 0 } }, 'delivery/waiting': { status: 0 } }), []],
  ['pick one up', pickUp('prepared'), ['rival']],
  ['pick one up while the kitchen still prepares it', pickUp('cooking'), ['rival']],
  ['pick one up that its shop has not confirmed', pickUp('waiting'), []],
  ['complete one that is still being cooked', update('delivery/cooking', { status: 0 }), []],
  [
    'leave one to the next driver with a time that is none',
    update('delivery/taken', { status: 9, delivery: null, estimatetime: 'soon' }),
    [],
  ],
  ['take one a step back', update('delivery/taken', { status: 4 }), []],
  [
    'tip again after the first tip was charged',
    update('delivery/unnamed', { driverreviewkey: null, reviews: { driverRating: 5 }, drivertip: { amount: 9000 } }),
    [],
  ],
  ["take a delivered one's fee from its driver", update('delivery/done', { status: -1, delivery: null }), []],
  ['call its tip paid', update('delivery/done', { drivertip: { amount: 5, paid: true } }), []],
  ['rate the driver', rateDriver({ driverRating: 4, driverReview: '' }), ['customer']],
  ["show the driver's page a rating that is none", rateDriver({ driverRating: 'good' }), []],
  ["show the driver's page a review that is no text", rateDriver({ driverRating: 4, driverReview: { toString: 1 } }), []],
  ['pick an order up', update('order/taken', { 'detail.state': 0 }), ['rival', ...platform]],
  ['pick up a cancelled one', update('order/cancelled', { 'detail.state': 0 }), platform],
  ['apply to drive', set('userdetail/ME', { state: 'pending', createdDate: serverTimestamp() }), signedIn],
  ['approve their own application', set('userdetail/ME', { state: 'approved', createdDate: serverTimestamp() }), []],
]);
