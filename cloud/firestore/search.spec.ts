/*
 * Checks that searches through indexes find what looking at each document finds, and that they
 * stay within their bounds or are refused. The tests of the search itself build a `Store` straight
 * on a disk and give it queries in wire form, turned into a `Query` by `parseQuery`. The tests of
 * large results go through a running cloud and the real SDK instead, because there commits come
 * between the slices of an answer. Rolled data and queries come from `dice`, so a failure comes
 * back in the next run.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import * as sdk from 'firebase/firestore';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { openDisk } from '../disk';
import { Archive } from './archive';
import type { IndexFile } from './indexes';
import { localIndexes } from './local-index';
import { toValue, toWrite } from './plain';
import { parseQuery } from './query-parser';
import { connect, dice, follow, newProject, plainCloud } from './sdk.fixture';
import { deviceBounds, type Bounds } from './search';
import { Store } from './store';
import { parseWrites } from './write-parser';

/**
 * Stores and queries must share this root, or the paths of the documents and of the references in
 * filters would not meet.
 */
const root = 'projects/p/databases/(default)/documents';

/** `a,tags[]` is an index on `a` and the elements of `tags`. */
const indexFile = (...indexes: string[]): IndexFile => ({
  indexes: indexes.map(index => ({
    collectionGroup: 'item',
    queryScope: 'COLLECTION',
    fields: index
      .split(',')
      .map(name => (name.endsWith('[]') ? { fieldPath: name.slice(0, -2), arrayConfig: 'CONTAINS' } : { fieldPath: name })),
  })),
});

/**
 * Several calls with the same `disk` act like restarts of one database with other indexes. `write`
 * puts its whole list into one commit, and a path without data is a delete.
 */
function storeWith(indexes: string[], disk = openDisk(undefined, 'documents')) {
  const store = new Store(root, new Archive(disk, localIndexes(indexFile(...indexes))), () => undefined);
  const write = (documents: [path: string, data?: object][]) =>
    store.commit(
      parseWrites(
        root,
        documents.map(([path, data]) => toWrite(data ? 'set' : 'delete', `${root}/${path}`, data ?? {})),
      ),
    );
  return { store, write };
}

const test = (fieldPath: string, op: string, value: unknown) => ({ fieldFilter: { field: { fieldPath }, op, value: toValue(value) } });
const by = (fieldPath: string, direction = 'ASCENDING') => ({ field: { fieldPath }, direction });
/**
 * The parent is the root, so only the top collection `item` is searched. `more` is spread last and
 * adds an order, cursors or a limit.
 */
const queryOf = (filters: object[], more: object = {}) =>
  parseQuery(root, root, {
    from: [{ collectionId: 'item' }],
    where: filters.length ? { compositeFilter: { op: 'AND', filters } } : undefined,
    ...more,
  });

describe('indexes', () => {
  it('lead to the same documents in the same order as looking at every document', () => {
    const roll = dice(3);
    const pick = <T>(list: readonly T[]) => list[roll(list.length)];
    const long = 'x'.repeat(100);
    const texts = ['', 'a', 'a b', 'a\0', 'a\x01b', 'ab', '김', '\uffff', '🍮', 'a🍮', 'a\ud800', long, `${long}a`, `${long}\n`];
    const scalars = [
      null,
      false,
      true,
      NaN,
      -Infinity,
      -2.5,
      -1,
      -0,
      0,
      1,
      1.5,
      2 ** 53,
      2 ** 60,
      new Date(5),
      new Date(6),
      ...texts,
      { a: 1 },
      { b: 0 },
    ];
    // Arrays stay out of `scalars`, because `tags` is filled from those and Firestore allows no
    // array directly within an array.
    const values = [...scalars, [], [1], [1, 'a']];
    // The number at the end keeps the ids unique whichever beginning is rolled.
    const ids = Array.from({ length: 700 }, (_, at) => `${pick(['d', 'd-', '🍮', long])}${at}`);
    // `m` is empty when the roll is 0, about one time in five, so some documents lack `m.b`.
    // `tags` may hold the same element twice, which must not make a document appear twice in a
    // result.
    const data = () => ({
      a: pick(values),
      m: roll(5) ? { b: pick(values) } : {},
      c: roll(3),
      tags: [pick(scalars), pick(scalars), roll(3)],
    });

    const { store, write } = storeWith(['a', 'm.b', 'c,a', 'c,m.b,a', 'a,c', 'tags[]', 'c,tags[],a']);
    write(ids.map(id => [`item/${id}`, data()]));
    // Rewrites about a third of the documents and deletes about a quarter of those, so entries of
    // the old data would show up as wrong results if they stayed behind.
    write(ids.filter(() => !roll(3)).map(id => [`item/${id}`, roll(4) ? data() : undefined]));
    // The same collection id below another document. It is not part of `everything`, so a search
    // that strays into it fails the comparison.
    write([['list/x/item/d1', data()]]);
    const everything = ids.flatMap(id => store.get(`item/${id}`) ?? []);

    const name = () => ({ referenceValue: `${root}/item/${pick(ids)}` });
    const compare = () => pick(['LESS_THAN', 'LESS_THAN_OR_EQUAL', 'GREATER_THAN', 'GREATER_THAN_OR_EQUAL']);
    // Functions rather than filters, so that each use rolls new values.
    const conditions = [
      () => test('c', 'EQUAL', roll(3)),
      () => test('c', 'IN', [roll(3), roll(3)]),
      () => test(pick(['a', 'm.b']), pick(['EQUAL', 'NOT_EQUAL', compare(), compare()]), pick(values)),
      () => test(pick(['a', 'm.b']), 'IN', [pick(scalars), pick(scalars), pick(scalars)]),
      () => test('tags', 'ARRAY_CONTAINS', pick(scalars)),
      () => test('tags', 'ARRAY_CONTAINS_ANY', [pick(scalars), roll(3)]),
      () => ({ unaryFilter: { field: { fieldPath: 'a' }, op: pick(['IS_NULL', 'IS_NAN', 'IS_NOT_NULL']) } }),
      () => ({ compositeFilter: { op: 'OR', filters: [test('c', 'EQUAL', 0), test('a', compare(), pick(values))] } }),
      () => ({ fieldFilter: { field: { fieldPath: '__name__' }, op: compare(), value: name() } }),
    ];
    let found = 0;
    for (let round = 0; round < 1200; round++) {
      const filters = Array.from({ length: roll(3) }, () => pick(conditions)());
      const orderBy = pick([[], ['a'], ['a'], ['m.b', 'a'], ['c', 'a'], ['a', 'c']]).map(field =>
        by(field, pick(['ASCENDING', 'DESCENDING'])),
      );
      // Parsed once without cursors to learn the full order: the parser adds `__name__`, which
      // `orderBy` here never mentions, and a cursor gives its values in that order.
      const { order } = queryOf(filters, { orderBy });
      // One roll in three gives a cursor. It may hold only the first values of the order: with
      // `c`, `a` and `__name__`, a roll of 0 leaves just `c`, a place that many documents share.
      const cursor = () => {
        const row = pick(everything);
        const place = order.map(({ field }) => (field.text === '__name__' ? name() : (row.valueAt(field) ?? toValue(1))));
        return roll(3) ? undefined : { values: place.slice(0, 1 + roll(place.length)), before: !roll(2) };
      };
      // The limits meet different page sizes in `firstOf`, which reads `Math.min(200, limit + 10)`
      // entries: 11 for 1, 17 for 7, and 200 for 250, which therefore needs more than one page.
      const query = queryOf(filters, { orderBy, startAt: cursor(), endAt: cursor(), limit: pick([undefined, 1, 7, 250]) });

      // Both sides use the same `matches` and `window`, so a difference points to the ranges that
      // were read or to stopping too early.
      const expected = query.window(everything.filter(document => query.matches(document))).map(({ path }) => path);
      expect(
        store.run(query).map(({ path }) => path),
        JSON.stringify(query.structured),
      ).toEqual(expected);
      // Slices have no order and may repeat a document, so only the sets are compared. They are
      // meant for queries without a limit.
      if (query.limit === undefined) {
        const sliced = [...store.search(query).slices()].flatMap(({ documents }) => documents.map(({ path }) => path));
        expect(new Set(sliced)).toEqual(new Set(expected));
      }
      found += expected.length;
    }
    // Guards against rounds that agree because both sides are empty: more than 20,000 in 1200
    // rounds is over 16 documents for each query on average.
    expect(found).toBeGreaterThan(20_000);
  }, 120_000);

  // Small against the 200 documents that the cases store, so reading a whole collection or a whole
  // shop goes beyond it.
  const tight: Bounds = { atOnce: 30, sizeAtOnce: 2 ** 20, inAll: 100 };
  const shop = test('shop', 'EQUAL', 'cafe');
  const ninety = { values: [toValue(90), { referenceValue: `${root}/item/90` }] };

  // `found` counts results, while `tight` limits what is read for them. The range takes n from 11
  // to 20, ten documents. With `x` beside `n` below 20, twenty are read and none is left. With
  // `shop` and `x`, the index on `shop` leads to all 200, so the search starts and is refused at
  // the 31st document.
  it.each([
    { why: 'a range of numbers', filters: [shop, test('n', 'GREATER_THAN', 10), test('n', 'LESS_THAN', 21)], found: 10 },
    { why: 'a field without an index beside those with one', filters: [shop, test('n', 'LESS_THAN', 20), test('x', 'EQUAL', 1)], found: 0 },
    { why: 'the narrower of two indexes', filters: [shop, test('tags', 'ARRAY_CONTAINS', 't7')], found: 1 },
    {
      why: 'a page from the middle, downwards',
      filters: [shop],
      more: { orderBy: [by('n', 'DESCENDING')], startAt: ninety, limit: 5 },
      found: 5,
    },
    { why: 'the first few of many equals', filters: [test('state', 'EQUAL', 0)], more: { limit: 5 }, found: 5 },
    { why: 'the first few of a collection', filters: [], more: { limit: 5 }, found: 5 },
    { why: 'no index', filters: [test('x', 'EQUAL', 1)], refusal: 'without an index' },
    { why: 'an order without an index', filters: [], more: { orderBy: [by('n')], limit: 1 }, refusal: 'without an index' },
    { why: 'an index that narrows too little', filters: [shop, test('x', 'EQUAL', 1)], refusal: 'more than 30' },
  ])('let a query read little more than it finds, or refuse it: $why', ({ filters, more, found, refusal }) => {
    const { store, write } = storeWith(['shop,n', 'tags[]', 'state']);
    write(Array.from({ length: 200 }, (_, n) => [`item/${n}`, { shop: 'cafe', n, state: 0, tags: [`t${n}`] }]));
    const run = () => store.search(queryOf(filters, more), tight).all();
    if (refusal) expect(run).toThrow(refusal);
    else expect(run().length).toBe(found);
    // Slices are held to `inAll` instead of `atOnce`. The 200 documents of the shop exceed 100,
    // and the generator throws when its first slice is asked for.
    expect(() => [...store.search(queryOf([shop]), tight).slices()]).toThrow('more than 100');
  });

  it('are searched by their whole key, so that no read or write costs more as they grow', () => {
    const disk = openDisk(undefined, 'documents');
    // The spy has to be there before the store is made, to see the statements prepared on the way.
    const prepared = vi.spyOn(disk, 'prepare');
    storeWith([], disk);
    // Asks SQLite for its plan of each statement on `entries`. The placeholders are filled so that
    // the statement can run without parameters; the plan still prints `=?` for a column it
    // searches by.
    const steps = prepared.mock.calls
      .map(([sql]) => sql)
      .filter(sql => sql.includes('FROM entries'))
      .flatMap(sql => disk.prepare(`EXPLAIN QUERY PLAN ${sql.replaceAll('?', '1')}`).all() as { detail: string }[])
      .filter(({ detail }) => detail.includes('entries'));
    // Without this, the loop below would pass with no steps at all.
    expect(steps.length).toBeGreaterThan(3);
    // A step bound by `number` alone would walk through all entries of an index.
    for (const { detail } of steps) expect(detail).toMatch(/number=\? AND .*key/);
  });

  it('lead to large documents a few at a time', () => {
    const { store, write } = storeWith([]);
    write(Array.from({ length: 9 }, (_, n) => [`item/${n}`, { text: 'x'.repeat(n % 3 ? 600_000 : 1) }]));
    // Each group of three holds 1,200,001 characters of text, so size ends a slice long before 200
    // documents do. The empty slice at the end is the one marked `isLast`, which is sent even when
    // nothing remains.
    const slices = [...store.search(queryOf([])).slices()].map(({ documents }) => documents.map(({ path }) => path.at(-1)).join(''));
    expect(slices).toEqual(['012', '345', '678', '']);
  });

  it('take no array that would keep them busy', () => {
    const { write } = storeWith(['tags[]']);
    const numbers = Array.from({ length: 20_000 }, (_, n) => n);
    // 20,000 entries at 2 ** 11 each make 40,960,000, more than the 2 ** 25 = 33,554,432 that a
    // commit may cost. The same numbers in `others` pass, since no index covers that field.
    expect(() => write([['item/a', { tags: numbers }]])).toThrow('too large');
    expect(() => write([['item/a', { tags: numbers.slice(0, 500), others: numbers }]])).not.toThrow();
  });

  it('are made at the start for documents stored without them, also when they come back after a start without them', () => {
    const folder = mkdtempSync(join(tmpdir(), 'indexes-'));
    const disk = openDisk(folder, 'documents');
    const told = vi.spyOn(console, 'log').mockImplementation(() => undefined);
    onTestFinished(() => {
      told.mockRestore();
      disk.close();
      rmSync(folder, { recursive: true });
    });
    storeWith(['n'], disk).write([['item/first', { n: 7 }]]);
    // These 600 are stored while no index on `n` exists, so the next start with it has to add them
    // to what it knew of `item/first`.
    storeWith([], disk).write(Array.from({ length: 600 }, (_, n) => [`item/${n}`, { n }]));
    const { store } = storeWith(['n'], disk);
    // One more start with nothing to catch up on. All four starts together may log only once.
    storeWith(['n'], disk);
    // The bounds of `tight` would refuse 600 documents without an index. The order is that of the
    // ids as texts: '599', '7', 'first'.
    expect(
      store
        .search(queryOf([test('n', 'IN', [7, 599])]), tight)
        .all()
        .map(({ path }) => path),
    ).toEqual(['item/599', 'item/7', 'item/first']);
    expect(told).toHaveBeenCalledOnce();
  });
});

describe('a large result', () => {
  // The cloud is shared between tests, so each gets a project of its own. Notes of 2000 characters
  // make the result too large for a single slice.
  async function projectOf(count: number) {
    const [cloud, project] = [await plainCloud(), newProject()];
    const documents = cloud.firestore.project(project);
    documents.batch(batch => Array.from({ length: count }, (_, n) => batch.set(`list/${n}`, { open: true, note: 'n'.repeat(2000) })));
    return { documents, db: connect(cloud.origin, project, { guest: true }) };
  }

  it('is shown whole, with what changed while it went out', async () => {
    const { documents, db } = await projectOf(2500);
    const roll = dice(5);
    const sizes: number[] = [];
    const open = sdk.query(sdk.collection(db, 'list'), sdk.where('open', '==', true));
    const seen = follow(open);
    sdk.onSnapshot(open, ({ size }) => sizes.push(size));
    let changes = 0;
    // Goes on writing until the client has a result from the server. The pause gives the event
    // loop a turn, without which no slice could leave between two writes.
    for (; !seen.ids && changes < 500; changes++) {
      documents.set(`list/${roll(2500)}`, { open: roll(2) === 0 });
      await new Promise(later => setTimeout(later));
    }
    const stored = documents.list({ collection: 'list', where: [['open', '==', true]] }).map(({ id }) => id);
    // The joined ids compare order as well as content. Polling leaves time for the last changes to
    // arrive.
    await expect.poll(() => seen.ids?.join(), { timeout: 50_000, interval: 200 }).toBe(stored.join());
    // Each change closes at most one document, so a smaller first snapshot would mean that a part
    // was shown as the whole.
    expect(sizes[0]).toBeGreaterThanOrEqual(2500 - changes);
  }, 60_000);

  it('is refused to a device where no index narrows the search, and its other queries go on', async () => {
    // One document more than a search without an index may cover.
    const { db } = await projectOf(deviceBounds.atOnce + 1);
    const blind = follow(sdk.query(sdk.collection(db, 'list'), sdk.where('madeUp', '==', 1)));
    // Runs on the same client as the refused query, so it also shows that the refusal does not end
    // the others.
    const first = follow(sdk.query(sdk.collection(db, 'list'), sdk.limit(2)));
    await expect.poll(() => [blind.failure, first.ids]).toEqual(['failed-precondition', ['0', '1']]);
  });
});

// NaN sorts before all other numbers in Firestore, so a comparison by order alone would count it
// as less than 5.
it.each([
  { why: 'less than', filter: test('n', 'LESS_THAN', 5), ids: ['1'] },
  { why: 'in', filter: test('n', 'IN', [NaN, 1]), ids: ['1'] },
  { why: 'array-contains-any', filter: test('list', 'ARRAY_CONTAINS_ANY', [NaN]), ids: [] },
])('NaN is not found by $why', ({ filter, ids }) => {
  const { store, write } = storeWith([]);
  write([NaN, 1].map(n => [`item/${n}`, { n, list: [n] }]));
  expect(store.run(queryOf([filter])).map(({ path }) => path.slice('item/'.length))).toEqual(ids);
});

/**
 * A filter by id in its proper form, with a reference as its value; the cases below change it or
 * put it beside something that does not go with it.
 */
const named = { fieldFilter: { field: { fieldPath: '__name__' }, op: 'EQUAL', value: { referenceValue: `${root}/item/a` } } };

// The parser itself refuses these, so no store is needed.
it.each([
  { why: 'with a text', filters: [test('__name__', 'EQUAL', 'a')] },
  { why: 'as an array', filters: [{ fieldFilter: { ...named.fieldFilter, op: 'ARRAY_CONTAINS' } }] },
  { why: 'beside an inequality', filters: [named, test('n', 'LESS_THAN', 5)] },
  { why: 'as an order before another', filters: [], orderBy: [by('__name__'), by('n')] },
  { why: 'as the only, falling order', filters: [], orderBy: [by('__name__', 'DESCENDING')] },
])("refuses a document's id $why", ({ filters, orderBy }) => expect(() => queryOf(filters, { orderBy })).toThrow(/name/));
