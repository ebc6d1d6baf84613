import { expect, it } from 'vitest';
import { deleteField, GeoPoint, increment, serverTime } from '../functions/documents';
import type { DocumentChange } from './documents';
import { newProject, plainCloud } from './sdk.fixture';

const emptyDocuments = async () => (await plainCloud()).firestore.project(newProject());

it('gives back the plain values it was given, without the undefined ones', async () => {
  const documents = await emptyDocuments();
  const data = {
    at: new Date(5),
    place: new GeoPoint(-27.5, 153),
    lines: [{ price: 4.5, note: null }],
    'a.b': NaN,
  };
  documents.set('order/a', { ...data, nothing: undefined });
  expect(documents.get('order/a')).toStrictEqual(data);
  expect(documents.get('order/a\0b')).toBeUndefined();
});

it.each([
  {
    how: 'merge',
    data: { detail: { count: increment(2), table: deleteField() }, 'x.y': 1 },
    result: { detail: { count: 3, state: 1 }, 'x.y': 1 },
  },
  { how: 'update', data: { 'detail.count': increment(2), 'detail.table': deleteField() }, result: { detail: { count: 3, state: 1 } } },
  { how: 'update', data: { detail: { at: serverTime() } }, result: { detail: { at: expect.any(Date) } } },
  { how: 'set', data: { detail: { count: increment(2) } }, result: { detail: { count: 2 } } },
] as const)('$how with marks gives $result', async ({ how, data, result }) => {
  const documents = await emptyDocuments();
  documents.create('order/a', { detail: { count: 1, state: 1, table: 7 } });
  documents[how]('order/a', data);
  expect(documents.get('order/a')).toEqual(result);
});

it('stores nothing of a batch that creates what exists', async () => {
  const documents = await emptyDocuments();
  documents.create('order/a', { n: 1 });
  const attempt = () =>
    documents.batch(batch => {
      batch.set('order/b', {});
      batch.create('order/a', { n: 2 });
    });
  expect(attempt).toThrow(expect.objectContaining({ status: 'ALREADY_EXISTS' }));
  expect(documents.list({ collection: 'order' })).toEqual([{ id: 'a', data: { n: 1 } }]);
});

it('lists from a collection of many pages, by fields it was not asked about before', async () => {
  const documents = await emptyDocuments();
  documents.batch(batch => {
    for (let n = 0; n < 1050; n++) batch.set(`list/cafe/menu/d${n}`, { "chef's": n, sold: n % 2 ? null : true });
  });
  expect(documents.list({ collection: 'list/cafe/menu' })).toHaveLength(1050);
  documents.delete('list/cafe/menu/d1049');
  const last = documents.list({ collection: 'list/cafe/menu', where: [['sold', '==', null]], orderBy: [["chef's", 'desc']], limit: 2 });
  expect(last.map(({ id }) => id)).toEqual(['d1047', 'd1045']);
});

it('tells triggers of commits, and lets them write', async () => {
  const documents = await emptyDocuments();
  const seen: DocumentChange[] = [];
  documents.onCommit(changes => {
    seen.push(...changes);
    if (changes[0].after) documents.delete(changes[0].path);
  });
  documents.set('mail/a', { to: 'x' });
  await expect
    .poll(() => seen)
    .toEqual([
      { path: 'mail/a', after: { to: 'x' } },
      { path: 'mail/a', before: { to: 'x' } },
    ]);
});

it.each([{}, { limit: 30 }])('lets others go first while it reads much, and gives what stands there at the end: %j', async more => {
  const documents = await emptyDocuments();
  const note = 'x'.repeat(100_000);
  for (let at = 10; at < 50; at++) documents.set(`order/${at}`, { at, note });
  let [turns, isRead] = [0, false];
  const query = { collection: 'order', where: [['at', '>', 0]] as const, orderBy: ['at'], ...more };
  const listing = documents.listInTurns(query).finally(() => (isRead = true));
  for (; !isRead; turns++) {
    await new Promise(setImmediate);
    if (turns !== 1) continue;
    documents.delete('order/10');
    documents.update('order/11', { at: 60 });
    documents.update('order/49', { at: 1 });
    documents.set('order/new', { at: 12.5, note });
  }
  expect(turns).toBeGreaterThan(2);
  expect((await listing).map(({ id }) => id)).toEqual(documents.list(query).map(({ id }) => id));
});
