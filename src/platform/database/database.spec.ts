/*
 * Runs Database through the real SDK on documents that each test brings along, and checks what
 * callers see of reads, writes and live queries while the connection is cut, restored or renewed.
 * News arrives asynchronously, so the tests poll for it. Some go past Database to its SDK client,
 * so that it has to notice a loss by itself.
 */
import { disableNetwork, enableNetwork } from 'firebase/firestore';
import { firstValueFrom } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { pause, type QueryResult, serverTime, Timestamp } from '#platform';
import { orderPath } from '#records';
import { databaseWith, projectWith } from '#testing';

const failOnError = (error: Error) => expect.unreachable(error.message);

it('drops fields without a value and keeps nulls', async () => {
  const db = await databaseWith({});
  expect(await db.set('order/a', { detail: { processdone: null, tableno: undefined } })).toBe('stored');
  // The query finds the order only if null was stored as a value, and the strict comparison would
  // also fail on a tableno key holding undefined.
  expect(await db.list({ collection: 'order', where: [['detail.processdone', '==', null]] })).toStrictEqual([
    { id: 'a', data: { detail: { processdone: null } } },
  ]);
});

it("leaves gaps out of a shop's lists, but not out of those whose places count", async () => {
  // Gaps vanish even from the nested groupCate, while globalOptions keeps its null, so that "Extra
  // sauce" stays at index 1.
  const category = { name: 'Mains', groupCate: [null, { slug: 'food' }] };
  const globalOptions = [null, { name: 'Extra sauce' }];
  const stored = { newOrderedCate: [null, category], gridSet: [null], globalOptions, addorder_option: { commonOptions: [null] } };
  const db = await databaseWith({ 'list/cafe1': stored });
  const newOrderedCate = [{ name: 'Mains', groupCate: [{ slug: 'food' }] }];
  const shop = { newOrderedCate, gridSet: [], globalOptions, addorder_option: { commonOptions: [] } };
  expect(await db.get('list/cafe1')).toEqual(shop);
  const heard: unknown[] = [];
  db.watchDoc('list/cafe1', { next: data => heard.push(data), error: failOnError });
  await expect.poll(() => heard[0]).toEqual(shop);
});

it("reads a gap among an order's lines as a cancelled line, which keeps the others in their places", async () => {
  const db = await databaseWith({ 'order/a': { detail: { item: [null, { menuname: 'Soup' }] }, itemstate: { item_1: 3 } } });
  expect(await db.get('order/a')).toMatchObject({ detail: { item: [{ canceled: 'missing' }, { menuname: 'Soup' }] } });
});

it('queues a write without a connection and delivers it later', async () => {
  const db = await databaseWith({});
  await db.setConnected(false);
  expect(await db.set('order/a', { orderdate: serverTime() })).toBe('queued');
  // The server has not set the time yet, so the device's copy has to fill in a Timestamp of its
  // own.
  expect(await db.get('order/a')).toEqual({ orderdate: expect.any(Timestamp) });

  await db.setConnected(true);
  await db.delivered();
  // Read from the server alone, since the device's copy would be there even if nothing had been
  // delivered.
  expect(await db.get('order/a', { serverOnly: true })).toBeDefined();
});

it("takes the device's time while its live queries have lost the server, also when nothing else tells of it", async () => {
  const db = await databaseWith({});
  let isCached: boolean | undefined;
  db.watch({ collection: 'order' }, { metadata: true, next: ({ fromCache }) => (isCached = fromCache), error: failOnError });
  for (const [change, isLost] of [
    [enableNetwork, false],
    [disableNetwork, true],
    [enableNetwork, false],
  ] as const) {
    // Switching the SDK's client directly leaves switchedOff untouched, so offline stays false and
    // only the live query can tell of the loss. It notes this before it delivers, so now() has
    // changed by the time isCached has.
    await change(db['client']);
    await expect.poll(() => isCached).toBe(isLost);
    expect([db.offline, db.now() instanceof Timestamp]).toEqual([false, isLost]);
  }
});

it('is back with the first live news, although the last look for the server was in vain', async () => {
  const db = await databaseWith({});
  const heard: unknown[] = [];
  const next = ({ fromCache }: QueryResult<unknown>) => heard.push([fromCache, db.offline]);
  db.watch({ collection: 'order' }, { metadata: true, next, error: failOnError });
  await expect.poll(() => heard.at(-1)).toEqual([false, false]);
  // Set by hand, as after a failed look. The first snapshot from the server has to clear it before
  // the watcher is called, or the last pair would be [false, true].
  db['reconnect'].serverAway = true;
  await disableNetwork(db['client']);
  await expect.poll(() => heard.at(-1)).toEqual([true, true]);
  await enableNetwork(db['client']);
  await expect.poll(() => heard.at(-1)).toEqual([false, false]);
});

it('fails a refused write, and tells of one that is refused after it was queued', async () => {
  const db = await databaseWith({});
  await expect(db.update('order/gone', { state: 2 })).rejects.toMatchObject({ code: 'not-found' });

  await db.setConnected(false);
  expect(await db.update('order/gone', { state: 2 })).toBe('queued');
  // Subscribed before the connection returns, because a Subject does not repeat a refusal to those
  // who come later.
  const refused = firstValueFrom(db.refusedLater);
  await db.setConnected(true);
  expect(await refused).toMatchObject({ paths: ['order/gone'] });
});

it('takes a refused write for delivered only once it is made in another way', async () => {
  const db = await databaseWith({});
  let isMade = false;
  // During these 100 ms the refused write is no longer pending in the SDK but its replacement is
  // still under way, so delivered() has to wait for the recoveries too.
  const anew = () => pause(100).then(() => (isMade = true));
  void db.batch(writes => writes.update(orderPath('gone'), { 'detail.state': 2 }), anew);
  await db.delivered();
  expect(isMade).toBe(true);
});

it('takes "does not exist" only from the server', async () => {
  const db = await databaseWith({});
  await db.setConnected(false);
  await expect(db.get('qrlink/t12')).rejects.toMatchObject({ code: 'unavailable' });
  // Here the SDK would answer with an empty list from its cache, which readList turns into a
  // failure.
  await expect(db.list({ collection: 'qrlink' })).rejects.toMatchObject({ code: 'unavailable' });

  const heard: unknown[] = [];
  db.watchDoc('qrlink/t12', { next: link => heard.push(link), unreachable: () => heard.push('unreachable'), error: failOnError });
  await expect.poll(() => heard).toEqual(['unreachable']);
  await db.setConnected(true);
  // The undefined is the server's word that the document does not exist; before that, the watcher
  // heard only that nobody could say.
  await expect.poll(() => heard).toStrictEqual(['unreachable', undefined]);
});

it('refuses a query with an undefined value and goes on working', async () => {
  const db = await databaseWith({ 'order/a': { shopkey: 'cafe1' } });
  const ordersOf = (shopkey?: string) => ({ collection: 'order', where: [['shopkey', '==', shopkey]] }) as const;
  const error = vi.fn();
  db.watch(ordersOf(undefined), { next: () => expect.unreachable(), error });
  await expect(db.list(ordersOf(undefined))).rejects.toThrow('no value for "shopkey"');
  // The query fails while it is being built, and listen reports that from a timer, after watch has
  // returned its release.
  await expect.poll(() => error).toHaveBeenCalledOnce();
  expect(await db.list(ordersOf('cafe1'))).toHaveLength(1);
});

it('goes on reading when its connection is renewed meanwhile', async () => {
  const project = await projectWith({ 'order/a': { state: 1 } });
  const { db } = project;
  project.misbehave('read', 'order', { delayMs: 300, times: 3 });
  const reading = Promise.all([db.get('order/a'), db.get('order/a', { serverOnly: true }), db.list({ collection: 'order' })]);
  // After 100 ms the three reads, each held back for 300, are still under way when the renewal
  // breaks them off. The changed count of renewals makes read() ask again instead of failing.
  await pause(100);
  await db.renewConnection();
  expect(await reading).toEqual([{ state: 1 }, { state: 1 }, [{ id: 'a', data: { state: 1 } }]]);
});

it('hands a live query only what changed, and keeps the other documents as they were', async () => {
  const project = await projectWith({ 'order/a': { state: 1 }, 'order/b': { state: 1 } });
  const results: QueryResult<unknown>[] = [];
  project.db.watch({ collection: 'order' }, { next: result => results.push(result), error: failOnError });
  await expect.poll(() => results.at(-1)?.fromCache).toBe(false);
  const before = results.at(-1)!;

  // Changed on the server's side, as another device would, so the news comes only through the live
  // query.
  project.cloud.firestore.project(project.id).update('order/b', { state: 2 });
  await expect.poll(() => results.at(-1)?.changes).toMatchObject([{ type: 'modified', id: 'b', data: { state: 2 } }]);
  // Compares identity, not content: order a has to be the very same object as before.
  expect(results.at(-1)!.docs[0]).toBe(before.docs[0]);
});
