import { expect, it } from 'vitest';
import { projectWith, twoShops } from '../../services.fixture';
import { decodePath } from '../maps/remote';

const taken = { status: 6, customer: { uid: 'cleo' }, delivery: { uid: 'dan' } };

it('serves only the driver and the customer of a delivery, and brings no cancelled order back', async () => {
  const order = { orderinfo: { uid: 'cleo' }, detail: { shopkey: 'cafe', state: -1 } };
  const { get, post, documents } = await projectWith({ ...twoShops, 'order/first': order, 'delivery/first': taken });
  const tip = { orderkey: 'first', amountforshop: 500, amountfordriver: 0 };
  const statusesOf = async (uid: string) =>
    [
      await get(uid, 'newOrderwithAccept', { ok: 'first' }),
      await get(uid, 'arrivesoon', { uid: 'cleo' }),
      await post(uid, 'tipconfirm', tip),
    ].map(({ status }) => status);
  expect([await statusesOf('guest'), await statusesOf('rita'), await statusesOf('dan')]).toEqual([
    [401, 401, 401],
    [403, 403, 403],
    [200, 200, 403],
  ]);
  expect(documents.get('order/first')).toEqual(order);
});

it('lets a driver send notices to a customer only until the delivery is over', async () => {
  const past = { ...taken, status: 0, customer: { uid: 'rita' } };
  const { get } = await projectWith({ ...twoShops, 'delivery/first': taken, 'delivery/past': past });
  const answers = await Promise.all(['cleo', 'rita'].map(uid => get('dan', 'sendNoti', { uid, title: 'Driver has arrived' })));
  expect(answers.map(({ status }) => status)).toEqual([200, 403]);
});

it.each([
  { why: 'offered', status: 9, becomes: -1 },
  { why: 'accepted', status: 1, delivery: { uid: 'dan' }, becomes: -1 },
  { why: 'under way', status: 5, delivery: { uid: 'dan' }, becomes: -1 },
  { why: 'delivered, and has earned the fee', status: 0, delivery: { uid: 'dan' }, becomes: 0 },
])('ends a job with its order, unless it is delivered ($why)', async ({ status, delivery = null, becomes }) => {
  const order = { orderinfo: { pickup: 'delivery' }, detail: { shopkey: 'cafe', state: 2 } };
  const { cloud, documents } = await projectWith({ ...twoShops, 'order/a': order, 'delivery/a': { status, delivery } });
  documents.update('order/a', { 'detail.shopkey': 'cc_cafe', 'detail.state': -1 });
  await cloud.runner.idle();
  expect(documents.get('delivery/a')).toEqual({ status: becomes, delivery: becomes ? null : delivery });
});

it("reads the maps service's lines", () =>
  expect(decodePath('_p~iF~ps|U_ulLnnqC')).toEqual([
    { lat: 38.5, lng: -120.2 },
    { lat: 40.7, lng: -120.95 },
  ]));
