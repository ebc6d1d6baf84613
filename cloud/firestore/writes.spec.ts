/*
 * Drives the Firestore SDK against a new project in each test and compares what can be read
 * afterwards, often through a second client, so that the answer cannot come from the writer's own
 * cache. Single writes come first, then batches, writes sent ahead, the size limit and
 * transactions. The last test goes without the SDK and gives a parsed write straight to
 * `applyUpdate`, because only there can it see which objects are shared.
 */
import { Bytes, GeoPoint, Timestamp, arrayRemove, arrayUnion, deleteField, increment, serverTimestamp } from 'firebase/firestore';
import { collection, deleteDoc, doc, getDoc, runTransaction, setDoc, updateDoc, writeBatch } from 'firebase/firestore';
import type { DocumentReference, Firestore } from 'firebase/firestore';
import { describe, expect, it } from 'vitest';
import { applyUpdate } from './apply';
import { toValue, toWrite } from './plain';
import { emptyProject, follow } from './sdk.fixture';
import { parseWrites } from './write-parser';

const read = async (db: Firestore, path: string) => (await getDoc(doc(db, path))).data();

describe('writes through the SDK', () => {
  it.each([{}, { experimentalForceLongPolling: true }])('bring every kind of value to another client, with settings %o', async settings => {
    const client = await emptyProject();
    // These are values that are easily lost on the way: JSON has no number for NaN and the
    // infinities and writes -0 as 0, -1 seconds lies before 1970, a field path must quote the dot
    // and the backtick, and `toString` is also a name that every plain object inherits.
    const data = {
      texts: ['', 'Crème brûlée 🍮 寿司', 'a\n"b"\\\0'],
      numbers: [0, -0, 1.5, -7, 2 ** 53 - 1, 1e300, NaN, Infinity, -Infinity],
      times: [new Timestamp(1_700_000_000, 123_456_000), new Timestamp(-1, 0)],
      'odd.key`': { nothing: null, yes: true, empty: {}, none: [], toString: 1 },
      place: new GeoPoint(0, 153.02),
      bytes: Bytes.fromUint8Array(Uint8Array.of(1, 2, 255)),
    };
    await setDoc(doc(client(settings), 'menu/crème 🍮'), data);
    expect(await read(client(settings), 'menu/crème 🍮')).toEqual(data);
  });

  const stored = { count: 1, tags: ['a', 'b'], detail: { state: 1, table: 7 } };
  // With set, increment(2) gives 2 and not 3, since the stored count of 1 goes with the replaced
  // document. On the list `tags`, increment(4) starts afresh and gives 4.
  it.each<[string, (order: DocumentReference) => Promise<void>, object | undefined]>([
    ['set replaces', order => setDoc(order, { count: increment(2) }), { count: 2 }],
    [
      'merge goes into maps',
      order => setDoc(order, { detail: { state: 2 } }, { merge: true }),
      { ...stored, detail: { state: 2, table: 7 } },
    ],
    ['update replaces a map', order => updateDoc(order, { detail: { state: 2 } }), { ...stored, detail: { state: 2 } }],
    [
      'a path removes one field',
      order => updateDoc(order, { 'detail.table': deleteField(), 'no.such': deleteField() }),
      { ...stored, detail: { state: 1 } },
    ],
    ['a path makes a map of a number', order => updateDoc(order, { 'count.1st': 3 }), { ...stored, count: { '1st': 3 } }],
    [
      'increment adds, or starts',
      order => updateDoc(order, { count: increment(0.5), tags: increment(4) }),
      { ...stored, count: 1.5, tags: 4 },
    ],
    ['union adds what is missing', order => updateDoc(order, { tags: arrayUnion('b', 'c', 'c') }), { ...stored, tags: ['a', 'b', 'c'] }],
    ['remove drops', order => updateDoc(order, { tags: arrayRemove('a', 'x') }), { ...stored, tags: ['b'] }],
    ['the server tells the time', order => updateDoc(order, { at: serverTimestamp() }), { ...stored, at: expect.any(Timestamp) }],
    ['delete removes', order => deleteDoc(order), undefined],
  ])('%s', async (_, write, expected) => {
    const client = await emptyProject();
    const order = doc(client(), 'order/a');
    await setDoc(order, stored);
    await write(order);
    expect(await read(client(), 'order/a')).toEqual(expected);
  });

  it('show a batch in one snapshot, and store nothing of one that fails', async () => {
    const client = await emptyProject();
    const db = client();
    const board = follow(collection(client(), 'order'));
    // The listener must have its first, empty snapshot before the batches, or the `{}` expected
    // below might never come.
    await expect.poll(() => board.ids).toEqual([]);
    const [a, b, c] = ['a', 'b', 'c'].map(id => doc(db, 'order', id));
    // Setting `c` would work alone, but `b` does not exist yet, so its update fails and must take
    // `c` with it.
    await expect(writeBatch(db).set(c, { n: 1 }).update(b, { n: 1 }).commit()).rejects.toMatchObject({ code: 'not-found' });
    await writeBatch(db)
      .set(a, { n: 1 })
      .set(b, { n: 1 })
      .update(a, { n: increment(1) })
      .commit();
    // The writes of a batch build on each other: `a` is set to 1, then raised to 2. No snapshot
    // shows the 1, nor the `c` of the failed batch.
    await expect.poll(() => board.results).toEqual([{}, { a: { n: 2 }, b: { n: 1 } }]);
  });

  it('count once each when one among those sent ahead fails', async () => {
    const client = await emptyProject();
    const db = client();
    await setDoc(doc(db, 'stock/a'), { sold: 0 });
    // All ten leave without waiting for an answer, and the fifth has no document to update. A
    // total above 9 would mean that a write sent again counted twice, one below 9 that it was
    // lost.
    const sales = Array.from({ length: 10 }, (_, at) => updateDoc(doc(db, at === 4 ? 'stock/none' : 'stock/a'), { sold: increment(1) }));
    expect((await Promise.allSettled(sales)).findIndex(({ status }) => status === 'rejected')).toBe(4);
    expect(await read(client(), 'stock/a')).toEqual({ sold: 9 });
  });

  it('refuse a document that grows beyond 1 MiB, and go on', async () => {
    const db = (await emptyProject())();
    const big = doc(db, 'menu/big');
    // Either text fits into 1,048,576 bytes, but both together do not, so the merged document has
    // to be measured and not just the request.
    await setDoc(big, { a: 'x'.repeat(600_000) });
    await expect(updateDoc(big, { b: 'x'.repeat(600_000) })).rejects.toMatchObject({ code: 'invalid-argument' });
    await updateDoc(big, { b: 'small' });
  });

  it('give competing transactions a number each', async () => {
    const client = await emptyProject();
    const draw = (db: Firestore) =>
      runTransaction(db, async transaction => {
        // This document is read but not written, so the SDK adds a `verify` for it to the commit.
        await transaction.get(doc(db, 'list/only-read'));
        const number = Number((await transaction.get(doc(db, 'counter/day'))).get('last') ?? 0) + 1;
        transaction.set(doc(db, 'counter/day'), { last: number });
        return number;
      });
    expect(new Set(await Promise.all([client(), client(), client()].map(draw)))).toEqual(new Set([1, 2, 3]));
  });

  it.each([
    { why: 'again when what it read has changed', price: 6, runs: 2 },
    { why: 'once when a write beside it changed nothing', price: 5, runs: 1 },
  ])('run a transaction $why', async ({ price, runs }) => {
    const db = (await emptyProject())();
    await setDoc(doc(db, 'menu/tea'), { price: 5 });
    let run = 0;
    await runTransaction(db, async transaction => {
      const tea = await transaction.get(doc(db, 'menu/tea'));
      // Only the first run writes beside the transaction. If each did, a changed price would make
      // every run fail.
      if (++run === 1) await setDoc(tea.ref, { price });
      transaction.set(doc(db, 'bill/a'), { total: tea.get('price') });
    });
    expect([run, await read(db, 'bill/a')]).toEqual([runs, { total: price }]);
  });
});

it('a change copies nothing that it does not touch, and leaves the stored document as it was', () => {
  const stored = { log: toValue(['long']), detail: toValue({ state: 1, lines: ['many'] }) };
  const before = structuredClone(stored);
  const [write] = parseWrites('projects/p/databases/(default)/documents', [
    toWrite('update', 'projects/p/databases/(default)/documents/order/a', { 'detail.state': 2, 'detail.table': 7 }),
  ]);
  if (write.kind !== 'update') throw new Error('It is an update.');
  const { fields } = applyUpdate(stored, write, 0);
  expect([fields, stored]).toEqual([{ ...before, detail: toValue({ state: 2, lines: ['many'], table: 7 }) }, before]);
  // `toBe` asks for the very same object, where an equal copy would fail.
  expect(fields['log']).toBe(stored.log);
});
