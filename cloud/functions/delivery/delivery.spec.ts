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

it("reads the maps service's lines", () =>
  expect(decodePath('_p~iF~ps|U_ulLnnqC')).toEqual([
    { lat: 38.5, lng: -120.2 },
    { lat: 40.7, lng: -120.95 },
  ]));
