import { GeoPoint } from 'firebase/firestore';
import { expect, it } from 'vitest';
import { CloudFunctions } from '#platform';
import { LongLists } from '#platform/long-lists';
import { addDays, type GiftCard, type Order, type OrderLine, ordersPath, roundToCent, type Stamp, uuid } from '#records';
import { testCards } from '#records/payment';
import { deviceOn, line, menuItem, order, projectWith, shop, stamp, user } from '#testing';
import { EVERYBODY, getdata, getdriverdata } from './reading';
import { getDriverlist, getShoplist, payableTo } from './rules/earnings';
import { periodOf } from './rules/periods';

const positionAt = (latitude: number, longitude: number) => ({ geohash: 'r7hgdp0', geopoint: new GeoPoint(latitude, longitude) });
const brisbane = positionAt(-27.47, 153.02);
const suburb = positionAt(-27.5, 153.06);
const perth = positionAt(-31.95, 115.86);
const doorIn = ({ geopoint: { latitude, longitude } }: typeof brisbane) => ({ address: '1 Vulture St', latitude, longitude });
const dish = (menuprice: number) => [line({ menuprice })];

/** A cafe whose waiter pays with a card of his own, a colleague who may refund, and a driver who helps them. */
async function cafe() {
  const project = await projectWith({
    'list/cafe1': shop({ uid: 'max', members: ['max', 'will'], position: brisbane, testfeature: { eGiftcard: true } }),
    'list/cafe1/menu/latte': menuItem(),
    'user/will': user({ shopkey: 'cafe1', shopowner: 'staff' }),
    'user/dan': user({ driver: true }),
    'user/ada': user({ admin: true }),
    'driver/dan': { ondrive: true, position: brisbane, lastupdate: new Date() },
  });
  const [will, max, dan, ada] = await Promise.all(['will', 'max', 'dan', 'ada'].map(uid => deviceOn(project, { uid })));
  const functions = will.get(CloudFunctions);
  const stored = async (id: string) => (await will.db.get<Order>(`order/${id}`))!;

  async function pay(item: OrderLine[], total: number, request: object = {}) {
    const id = will.db.newId();
    const statedata = {
      paymentMethod: { type: 'scheme', encryptedCardNumber: `test_${testCards.authorised.number}` },
      amount: 100 * total,
      shopperEmail: 'will@example.com',
    };
    await functions.post('/adyCheckout', { id, attempt: id, orderdata: order({ item }), statedata, ...request });
    return id;
  }
  const deliver = (to: typeof brisbane) =>
    pay(dish(11), 16, { orderdata: order({ item: dish(11), pickup: 'delivery' }), delivery: doorIn(to) });
  const accept = (id: string, earning: number) =>
    dan.db.update(`delivery/${id}`, { status: 1, delivery: { uid: 'dan', name: 'Dan', earning } });

  return {
    project,
    will,
    pay,
    deliver,
    /** The card of such an order is charged when the shop confirms it. */
    async announce() {
      await project.db.set('order/announced', order({ item: dish(10), paid: 'payrequested' }));
      await project.db.set('server/payments/intents/announced', { card: { type: 'scheme', token: 'authorised', lastFour: '1111' } });
      return 'announced';
    },
    confirm: (ok: string) => functions.get('/payconfirm', { ok }),
    async cancel(id: string) {
      await will.db.update(`order/${id}`, { 'detail.state': -1 });
      await max.get(CloudFunctions).call('refundpay', { piid: (await stored(id)).orderinfo.piid, amount: 1 });
    },
    async refundGiftcardAsOrder() {
      const [id, email] = [uuid(), 'will@example.com'];
      await pay([], 50, { giftcard: { uuid: id, code: '123', purchaserEmail: email, recipientEmailAddress: email } });
      const [{ data: card }] = await project.db.list<GiftCard>({ collection: 'giftcard' });
      await max.db.set(`order/${id}`, order({ paid: 'paid' }));
      await max.get(CloudFunctions).call('refundpay', { piid: card.paymentInfo, amount: 50 });
    },
    accept,
    async bring(id: string, earning: number) {
      await accept(id, earning);
      await will.db.update(`order/${id}`, { 'detail.state': 3 });
      await dan.db.update(`delivery/${id}`, { status: 0 });
    },
    async refund(id: string, amount: number) {
      await max.get(CloudFunctions).call('refundpay', { piid: (await stored(id)).orderinfo.piid, amount });
    },
    /** All that has happened so far was a week earlier. */
    async aWeekPasses() {
      const dates = {
        order: ['orderinfo.orderdate'],
        delivery: ['createdDate'],
        orderRefund: ['createdDate', 'order.orderinfo.orderdate'],
        'server/payments/charges': ['createdDate'],
      };
      for (const [collection, fields] of Object.entries(dates))
        for (const { id, data } of await project.db.list<object>({ collection }))
          for (const field of fields) {
            const date = field.split('.').reduce<unknown>((value, key) => (value as Record<string, unknown>)[key], data) as Stamp;
            await project.db.update(`${collection}/${id}`, { [field]: addDays(date.toDate(), -7) });
          }
    },
    async books(weeksAgo = 0) {
      // An accepted delivery changes its order.
      await project.cloud.runner.idle();
      const week = periodOf('stripe', addDays(new Date(), -7 * weeksAgo), new Date());
      const shops = getShoplist(await getdata(ada.db, week, EVERYBODY, 'cafe1'), []);
      const drivers = getDriverlist(await getdriverdata(ada.db, week, 'dan'));
      const charges = await project.db.list<{ purchase: { cents: number } }>({ collection: 'server/payments/charges' });
      const refunds = await project.db.list<{ list: { cents: number }[] }>({ collection: 'server/payments/refunds' });
      const refunded = refunds.flatMap(({ data }) => data.list).reduce((sum, { cents }) => sum + cents, 0);
      return {
        kept: (charges.reduce((sum, { data }) => sum + data.purchase.cents, 0) - refunded) / 100,
        owed: [shops.reduce((sum, entry) => sum + payableTo(entry), 0), drivers.reduce((sum, { total }) => sum + total, 0)],
      };
    },
  };
}

type Cafe = Awaited<ReturnType<typeof cafe>>;

it.each<[what: string, kept: number, mischief: (cafe: Cafe) => Promise<unknown>]>([
  ['an honest order', 20, ({ pay }) => pay(dish(20), 20)],
  [
    'a plate with a negative price',
    0,
    ({ pay }) => pay([line({ menuprice: 5000, selectedPlateIdx: 0, selectedPlate: { key: 'a', name: 'A', price: -4999, color: '' } })], 1),
  ],
  [
    'an order that is done again after it was cancelled and refunded',
    0,
    async ({ pay, cancel, will }) => {
      const id = await pay(dish(500), 500);
      await cancel(id);
      await will.db.update(`order/${id}`, { 'detail.state': 0 });
    },
  ],
  [
    'a surcharge that is raised before the shop confirms',
    10,
    async ({ announce, confirm, will }) => {
      const id = await announce();
      await will.db.update(`order/${id}`, { 'detail.surcharge': 100_000 });
      await confirm(id);
    },
  ],
  [
    'refunds that are taken back before the shop confirms',
    10,
    async ({ announce, confirm, will }) => {
      const id = await announce();
      await will.db.update(`order/${id}`, { 'orderinfo.refundamount': -4000, 'orderinfo.refundcount': -4000 });
      await confirm(id);
    },
  ],
  [
    'a card that was never charged, with fees of the shop’s own',
    0,
    async ({ announce, will }) => {
      const id = await announce();
      await will.db.update(`order/${id}`, { 'orderinfo.addProcessingFee': true, 'orderinfo.customerFeeRate': 5000 });
    },
  ],
  ['a gift card that is refunded as if it were an order', 50, ({ refundGiftcardAsOrder }) => refundGiftcardAsOrder()],
  ['a lemonade to the other side of the country', 0, async ({ deliver, bring }) => bring(await deliver(perth), 1900)],
  [
    'a job that was made up',
    0,
    async ({ will, bring }) => {
      const job = { paid: 'app-paid', status: 9, shop: { shopkey: 'cafe1' }, shop_position: brisbane, customer_position: perth };
      await will.db.batch(writes => {
        writes.set('order/made', order({ pickup: 'delivery', paid: 'paid' }));
        writes.set('delivery/made', { ...job, createdDate: stamp() });
      });
      await bring('made', 1900);
    },
  ],
  [
    'an order that was refunded and removed in its week, and cancelled later',
    0,
    async ({ pay, refund, will, aWeekPasses, cancel }) => {
      const id = await pay(dish(1000), 1000);
      await refund(id, 1000);
      await will.db.update(`order/${id}`, { 'detail.shopkey': 'cc_cafe1' });
      await aWeekPasses();
      await cancel(id);
    },
  ],
])('owes no more than it has kept for %s', async (_, kept, mischief) => {
  const place = await cafe();
  // What is refused does no harm.
  await mischief(place).catch(() => undefined);
  const books = await place.books();
  expect(books.kept).toBe(kept);
  expect(roundToCent(books.owed[0] + books.owed[1])).toBeLessThanOrEqual(kept);
});

type Step = (cafe: Cafe, id: string) => Promise<unknown>;

/** Its way earns the driver more than the platform has kept of the customer's $16. */
const bringIt: Step = ({ bring }, id) => bring(id, 9);

it.each<[what: string, weeks: Step[], owed: [shop: number, driver: number][]]>([
  ['nothing', [bringIt], [[8.8, 9]]],
  ['all of it in the same week', [(place, id) => bringIt(place, id).then(() => place.cancel(id))], [[-10.75, 9]]],
  [
    'all of it before it was brought, by a shop that then removes the order',
    [
      async (place, id) => {
        await place.refund(id, 10);
        await place.refund(id, 6);
        await bringIt(place, id);
        await place.will.db.update(`order/${id}`, { 'detail.shopkey': 'cc_cafe1' });
      },
    ],
    [[-12.5, 9]],
  ],
  [
    'a part, and then the rest',
    [bringIt, ({ refund }, id) => refund(id, 5), ({ cancel }, id) => cancel(id)],
    [
      [8.8, 9],
      [-6.75, 0],
      [-14.55, 0],
    ],
  ],
  [
    'an order that has been removed',
    [
      bringIt,
      async ({ project, cancel }, id) => {
        await project.db.update(`order/${id}`, { 'detail.shopkey': 'cc_cafe1' });
        await cancel(id);
      },
    ],
    [
      [8.8, 9],
      [-19.55, 0],
    ],
  ],
  [
    'an order of which the platform has noted since that the shop has given a part back',
    [
      bringIt,
      async ({ project, cancel }, id) => {
        await project.db.update(`order/${id}`, { 'orderinfo.refundamount': 9 });
        await cancel(id);
      },
    ],
    [
      [8.8, 9],
      [-19.55, 0],
    ],
  ],
  [
    'an order whose driver never came',
    [({ accept }, id) => accept(id, 9), ({ cancel }, id) => cancel(id)],
    [
      [8.8, 0],
      [-10.55, 0],
    ],
  ],
  [
    'an order that was cancelled in its own week',
    [({ will }, id) => will.db.update(`order/${id}`, { 'detail.state': -1 }), ({ cancel }, id) => cancel(id)],
    [
      [8.8, 0],
      [-10.55, 0],
    ],
  ],
])('pays a driver whole, and takes what is refunded from the shop, in the week of the refund: %s', async (_, weeks, owed) => {
  const place = await cafe();
  const id = await place.deliver(suburb);
  const paidOut: number[][] = [];
  for (const happens of weeks) {
    if (paidOut.length) await place.aWeekPasses();
    await happens(place, id);
    paidOut.push((await place.books()).owed);
  }
  expect(paidOut.map(week => week.map(roundToCent))).toEqual(owed);
  // A look back shows what was paid out then.
  expect((await place.books(weeks.length - 1)).owed.map(roundToCent)).toEqual(owed[0]);
});

it('are worked out however many orders wait for their payment, which anybody can place', async () => {
  const project = await projectWith({ 'user/ada': user({ admin: true }), 'order/paid': order({ paid: 'app-paid' }) });
  project.readAtMost({ inAll: 600 });
  const unpaid = { orderinfo: { paid: 'payrequested', orderdate: new Date() }, detail: { state: 1, shopkey: 'cafe1' } };
  project.cloud.firestore.project(project.id).batch(batch => {
    for (let at = 0; at < 700; at++) batch.set(`order/${at}`, unpaid);
  });
  const ada = await deviceOn(project, { uid: 'ada' });
  const records = await getdata(ada.db, periodOf('stripe', new Date(), new Date()), EVERYBODY, undefined);
  expect(records.filter(({ orderinfo }) => orderinfo.paid === 'app-paid')).toHaveLength(1);
});

it('are worked out however large such orders are, and so is the day of their shop', async () => {
  const project = await projectWith({ 'user/ada': user({ admin: true }), 'order/paid': order({ paid: 'app-paid' }) });
  const documents = project.cloud.firestore.project(project.id);
  project.readAtMost({ sizeAtOnce: 2 ** 21 });
  const large = { orderinfo: { paid: 'payrequested', orderdate: new Date(), comment: 'x'.repeat(110_000) }, detail: { shopkey: 'cafe1' } };
  for (let at = 0; at < 40; at++) documents.set(`order/${at}`, large);
  const ada = await deviceOn(project, { uid: 'ada' });
  const records = await getdata(ada.db, periodOf('stripe', new Date(), new Date()), EVERYBODY, undefined);
  expect(records.filter(({ orderinfo }) => orderinfo.paid === 'app-paid')).toHaveLength(1);
  expect(await ada.get(LongLists).list({ collection: ordersPath })).toHaveLength(41);
});
