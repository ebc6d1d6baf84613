import { expect, it } from 'vitest';
import { billPath, fieldChange, lineKey, LineState, type Order, orderPath, ordersPath, shopPath } from '#records';
import { databaseWith } from '#testing';
import type { Database } from './database';
import { arrayUnion, deleteField, increment, serverTime } from './marks';

it('changes fields by dotted path, with marks and keys that are put together', async () => {
  const db: Database = await databaseWith({ 'order/a': { detail: { state: 1, tableno: 4 } } });
  await db.update(orderPath('a'), {
    'detail.tableno': deleteField(),
    'itemsplit.item_3': increment(2),
    ...fieldChange<Order>(`itemstate.${lineKey(1)}`, LineState.ready),
  });
  expect(await db.list({ collection: ordersPath, where: [['detail.state', 'in', [1, 2]]] })).toEqual([
    { id: 'a', data: { detail: { state: 1 }, itemsplit: { item_3: 2 }, itemstate: { item_1: 3 } } },
  ]);
});

/** Never run: the type check is the test. */
export const wrongCalls = (db: Database, shopkey?: string) => [
  // @ts-expect-error a path that no builder made
  db.get('order/a'),
  // @ts-expect-error a key that may be missing
  db.get(shopPath(shopkey)),
  // @ts-expect-error a misspelt field
  db.update(orderPath('a'), { 'detail.stat': 2 }),
  // @ts-expect-error a value of the wrong type
  db.update(orderPath('a'), { 'itemstate.item_3': 'two' }),
  // @ts-expect-error the same, under a key that is put together
  fieldChange<Order>(`itemstate.${lineKey(1)}`, 'two'),
  // @ts-expect-error a mark that does not fit the field
  db.update(billPath('a'), { shopkey: serverTime() }),
  // @ts-expect-error an element that does not fit the list
  db.update(billPath('a'), { orderkeyArr: arrayUnion(7) }),
  // @ts-expect-error not a bill
  db.set(billPath('a'), { totl: '12' }),
  // @ts-expect-error a merge takes maps, not dotted paths
  db.batch(writes => writes.merge(orderPath('a'), { 'detail.state': 2 })),
  // @ts-expect-error a search for a misspelt field
  db.list({ collection: ordersPath, where: [['detail.shopky', '==', 'cafe1']] }),
  // @ts-expect-error a search for a value that may be missing
  db.list({ collection: ordersPath, where: [['detail.shopkey', '==', shopkey]] }),
  // @ts-expect-error an order by a misspelt field
  db.list({ collection: ordersPath, orderBy: ['orderinfo.date'] }),
];
