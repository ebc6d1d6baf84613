import * as sdk from 'firebase/firestore';
import { describe, expect, it, vi } from 'vitest';
import { connect, dice, emptyProject, follow, newProject, plainCloud } from './sdk.fixture';
import { Search } from './search';

const { collection, doc, query, where, orderBy, limit } = sdk;

const long = 'x'.repeat(220);

/** Without NaN, which the SDK's engine finds where the hosted service does not. */
const scalars = [
  ...[null, false, true, -Infinity, -1, 0, 1, 1.5, 2, 2 ** 53, '', 'a', 'ab', 'é', '\uffff', '🍮'],
  ...[long, `${long}a`, `${long}\uffff`, `${long}🍮`],
  ...[new sdk.Timestamp(5, 0), new sdk.Timestamp(5, 1000), new sdk.GeoPoint(1, 2), new sdk.GeoPoint(1, -2)],
  ...[sdk.Bytes.fromBase64String('AQ=='), sdk.Bytes.fromBase64String('/w=='), { a: 1 }, { a: 1, b: 0 }, { b: 0 }],
];
/** A null is never found in a list by the hosted service, though it is by the SDK's engine. */
const findable = scalars.filter(value => value !== null);
const values = [...scalars, [], [1], [1, 'a'], [2, null], [{ a: 1 }, 'é']];

/** The ids in the server's own order; the SDK would sort and filter them once more. */
async function askServer(db: sdk.Firestore, asked: sdk.Query): Promise<string[]> {
  const { settings, databaseId } = db.toJSON() as { settings: { host: string }; databaseId: { projectId: string } };
  const { _internalQueryToProtoQueryTarget: toProto } = sdk as unknown as Record<string, (query: sdk.Query) => { structuredQuery: object }>;
  const response = await fetch(`http://${settings.host}/v1/projects/${databaseId.projectId}/databases/(default)/documents:runQuery`, {
    method: 'POST',
    headers: { Authorization: 'Bearer owner' },
    body: JSON.stringify({ structuredQuery: toProto(asked).structuredQuery }),
  });
  const rows = (await response.json()) as { document?: { name: string } }[];
  return rows.flatMap(({ document }) => document?.name.split('/documents/')[1] ?? []);
}

describe('queries', () => {
  it("find what the SDK's own engine finds in its cache, in the same order", async () => {
    const db = (await emptyProject())();
    const roll = dice(7);
    const pick = <T>(list: readonly T[]) => list[roll(list.length)];
    const batch = sdk.writeBatch(db);
    for (let at = 0; at < 150; at++) {
      const data = { a: pick(values), ...(roll(4) ? { m: { b: pick(values) } } : {}), c: roll(3) };
      batch.set(doc(db, pick(['item', 'item', 'list/x/item', 'list/x-1/item']), `d${at}`), data);
    }
    await batch.commit();
    const everything = follow(sdk.collectionGroup(db, 'item'));
    await expect.poll(() => everything.ids?.length).toBe(150);

    const condition = (field: string) => {
      const operator = pick(['==', '!=', '<', '<=', '>', '>=', 'in', 'array-contains', 'array-contains-any'] as const);
      if (operator === 'in' || operator === 'array-contains-any') return where(field, operator, [pick(findable), pick(findable)]);
      return where(field, operator, pick(operator === 'array-contains' ? findable : values));
    };
    const way = () => pick(['asc', 'desc'] as const);
    const cursor = () => pick([sdk.startAt, sdk.startAfter, sdk.endAt, sdk.endBefore])(pick(values));
    const shapes: ((base: sdk.Query) => sdk.Query)[] = [
      base => query(base, condition(pick(['a', 'm.b']))),
      base => query(base, where('a', 'not-in', [pick(scalars), pick(scalars)]), limit(30)),
      base => query(base, condition('m.b'), where('c', '>=', roll(3)), orderBy('a', way())),
      base => query(base, sdk.or(condition('a'), sdk.and(where('c', '==', roll(3)), where('m.b', '>', pick(scalars.slice(3)))))),
      base => query(base, orderBy('m.b', way()), orderBy('c', way()), cursor(), limit(1 + roll(60))),
      base => query(base, where('c', '==', roll(3)), orderBy(sdk.documentId(), way())),
    ];
    let found = 0;
    for (let round = 0; round < 360; round++) {
      const asked = shapes[round % shapes.length](roll(2) ? collection(db, 'item') : sdk.collectionGroup(db, 'item'));
      const expected = (await sdk.getDocsFromCache(asked)).docs.map(({ ref }) => ref.path);
      expect(await askServer(db, asked), `query ${round}`).toEqual(expected);
      found += expected.length;
    }
    expect(found).toBeGreaterThan(2000);
  });

  it('count, sum and average', async () => {
    const db = (await emptyProject())();
    const totals = [4, 6.5, 'free', 1.5];
    await Promise.all(totals.map((total, at) => sdk.setDoc(doc(db, `list/a/bill/${at}`), { total, at })));
    const figures = async (...filters: sdk.QueryConstraint[]) => {
      const wanted = { count: sdk.count(), sum: sdk.sum('total'), average: sdk.average('total') };
      return (await sdk.getAggregateFromServer(query(collection(db, 'list/a/bill'), ...filters), wanted)).data();
    };
    expect(await figures()).toEqual({ count: 4, sum: 12, average: 4 });
    expect(await figures(where('at', '>', 9))).toEqual({ count: 0, sum: 0, average: null });
    await sdk.setDoc(doc(db, 'list/a/bill/odd'), { total: NaN });
    expect(await figures()).toEqual({ count: 5, sum: NaN, average: NaN });
  });
});

describe('live queries', () => {
  const open = (db: sdk.Firestore) => query(collection(db, 'order'), where('open', '==', true), orderBy('rank'));

  it('keep up with any changes, with and without a limit, also across gaps in the network', async () => {
    const client = await emptyProject();
    const [till, kitchen, board] = [client(), client(), client()];
    // Each on a client of its own, or one would fill the other's cache.
    const all = follow(open(kitchen));
    const first = follow(query(open(board), limit(3)));
    const roll = dice(11);
    const orders = new Map<string, { open: boolean; rank: number }>();

    for (let round = 1; round <= 80; round++) {
      const isGap = round % 8 === 0;
      if (isGap) await Promise.all([kitchen, board].map(sdk.disableNetwork));
      const batch = sdk.writeBatch(till);
      for (let change = roll(isGap ? 6 : 3); change >= 0; change--) {
        const [id, order] = [`o${roll(10)}`, { open: roll(4) > 0, rank: roll(1000) + round / 100 + change / 1000 }];
        if (roll(5)) batch.set(doc(till, 'order', id), orders.set(id, order).get(id)!);
        else if (orders.delete(id)) batch.delete(doc(till, 'order', id));
      }
      await batch.commit();
      if (isGap) await Promise.all([kitchen, board].map(sdk.enableNetwork));
      const expected = [...orders].filter(([, order]) => order.open).sort(([, a], [, b]) => a.rank - b.rank);
      await expect
        .poll(() => [all, first].map(({ results }) => Object.entries(results.at(-1) ?? { waiting: true })))
        .toEqual([expected, expected.slice(0, 3)]);
    }
  });

  it('search anew for the row that moves up only after the commit that has made room for it', async () => {
    const [cloud, project] = [await plainCloud(), newProject()];
    const documents = cloud.firestore.project(project);
    for (const id of ['a', 'b', 'c']) documents.set(`order/${id}`, { open: true, rank: id });
    const first = follow(query(open(connect(cloud.origin, project)), limit(2)));
    await expect.poll(() => first.ids).toEqual(['a', 'b']);
    const search = vi.spyOn(Search.prototype, 'all');
    documents.delete('order/a');
    expect(search).not.toHaveBeenCalled();
    await expect.poll(() => first.ids).toEqual(['b', 'c']);
    search.mockRestore();
  });

  it('keep no long texts in the memory to be ordered by', async () => {
    const client = await emptyProject();
    const till = client();
    for (const id of ['a', 'b', 'c']) await sdk.setDoc(doc(till, 'order', id), { rank: 1, text: 'x'.repeat(100_000) });
    const outcomeOf = (field: string) =>
      new Promise(told => sdk.onSnapshot(query(collection(client(), 'order'), orderBy(field), limit(3)), ({ size }) => told(size), told));
    expect([await outcomeOf('rank'), await outcomeOf('text')]).toEqual([3, expect.objectContaining({ code: 'invalid-argument' })]);
  });

  it('follow one document from before it exists until after it is gone', async () => {
    const client = await emptyProject();
    const [order, guest] = [doc(client(), 'order/a'), client()];
    const states: unknown[] = [];
    sdk.onSnapshot(doc(guest, 'order/a'), snapshot => states.push(snapshot.get('state')));
    await expect.poll(() => states).toEqual([undefined]);
    await sdk.setDoc(order, { state: 1 });
    await sdk.updateDoc(order, { state: 2 });
    await expect.poll(() => states).toEqual([undefined, 1, 2]);
    await sdk.disableNetwork(guest);
    await sdk.deleteDoc(order);
    await sdk.enableNetwork(guest);
    await expect.poll(() => states).toEqual([undefined, 1, 2, undefined]);
  });

  it('tell every change once and in order when far more flows than one request carries', async () => {
    const client = await emptyProject();
    const [till, board] = [client(), follow(collection(client(), 'order'))];
    await expect.poll(() => board.ids).toEqual([]);
    const steps = Array.from({ length: 20 }, (_, step) => step);
    for (const step of steps) await sdk.setDoc(doc(till, 'order/a'), { step, note: 'é'.repeat(40_000) });
    await expect.poll(() => board.results.slice(1).map(result => result['a']['step'])).toEqual(steps);
  });
});
