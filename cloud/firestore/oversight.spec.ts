/*
 * Starts one cloud for all tests here and drives it through the Firebase SDK as a guest, to check
 * what the access rules, the switches and the journal do to reads, writes and live queries. Each
 * test takes a new project, by which switches are set and the journal is asked, so tests sharing
 * the cloud do not see each other's data. The tests change data behind the guest's back through
 * `documents` and then look at what reaches the SDK. Snapshots arrive in their own time, hence the
 * polling.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import * as sdk from 'firebase/firestore';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { startCloud, type LocalCloud } from '../server';
import { connect, follow, newProject } from './sdk.fixture';

const { collection, doc, query, where } = sdk;
const refused = { code: 'permission-denied' };

/**
 * No rule matches `secret`, so a guest can do nothing there. A dish can be read while it is shown
 * but never written, and `note` is open to everyone.
 */
const rules = `rules_version = '2';
service cloud.firestore {
  match /databases/{database}/documents {
    match /note/{id} { allow read, write: if true; }
    match /dish/{id} { allow read: if resource.data.shown == true; }
  }
}`;

let cloud: LocalCloud;
beforeAll(async () => {
  const folder = mkdtempSync(join(tmpdir(), 'rules-'));
  writeFileSync(join(folder, 'test.rules'), rules);
  cloud = await startCloud({ rules: join(folder, 'test.rules'), ownerToken: true });
  // The folder goes as soon as the cloud has started, so the rules must have been read by then.
  rmSync(folder, { recursive: true });
});
afterAll(() => cloud.close());

/**
 * `documents.set` is not subject to the rules: it stores `secret/code`, which no guest could
 * write.
 */
function guestOfShop() {
  const project = newProject();
  const documents = cloud.firestore.project(project);
  documents.set('dish/tea', { shown: true });
  documents.set('secret/code', { pin: 1234 });
  return { project, documents, db: connect(cloud.origin, project, { guest: true }) };
}

describe('the access rules', () => {
  // Some cases are refused for less obvious reasons. The query on `dish` has no condition on
  // `shown`, so it could match a hidden dish, even though the one stored is shown. The update of
  // `secret/none` must fail like a forbidden one, not as "not found". The map with `valueOf` is
  // refused although the rules leave `note` open.
  it.each<[string, (db: sdk.Firestore) => Promise<unknown>]>([
    ['a read', db => sdk.getDoc(doc(db, 'secret/code'))],
    ['a query', db => sdk.getDocs(collection(db, 'dish'))],
    ['a count', db => sdk.getCountFromServer(collection(db, 'secret'))],
    ['a read in a transaction', db => sdk.runTransaction(db, transaction => transaction.get(doc(db, 'secret/code')))],
    ['a write in a transaction', db => sdk.runTransaction(db, async transaction => transaction.delete(doc(db, 'secret/code')))],
    ['a write that changes nothing', db => sdk.setDoc(doc(db, 'secret/code'), { pin: 1234 })],
    ['a map on which every page that shows it would stop', db => sdk.setDoc(doc(db, 'note/a'), { total: [{ valueOf: 1 }] })],
    ['an update, without telling that the document is missing', db => sdk.updateDoc(doc(db, 'secret/none'), { pin: 1 })],
    ['a whole batch for one of its writes', db => sdk.writeBatch(db).set(doc(db, 'note/a'), {}).delete(doc(db, 'secret/code')).commit()],
  ])('refuse %s', async (_, attempt) => {
    const { db, documents } = guestOfShop();
    await expect(attempt(db)).rejects.toMatchObject(refused);
    // Nothing may have been stored: neither the odd map nor the allowed half of the batch, both of
    // which aim at `note/a`.
    expect([documents.get('secret/code'), documents.get('note/a')]).toEqual([{ pin: 1234 }, undefined]);
    // This resolves once the cloud has accepted the write, so a refusal must not block the
    // client's later writes.
    await sdk.setDoc(doc(db, 'note/b'), {});
  });

  it('keep from live queries what a document holds once it is closed', async () => {
    const { db, documents } = guestOfShop();
    const menu = follow(query(collection(db, 'dish'), where('shown', '==', true)));
    await expect.poll(() => menu.ids).toEqual(['tea']);
    const failure = new Promise(failed => sdk.onSnapshot(doc(db, 'dish/tea'), () => undefined, failed));
    // Both listeners have to be running before the dish is closed. Otherwise the second could be
    // refused at its start, and the change under a live query would go untested.
    await expect.poll(() => cloud.firestore.journal.liveQueries(db.app.options.projectId!)).toHaveLength(2);
    documents.set('dish/tea', { shown: false, cost: 1 });
    expect(await failure).toMatchObject(refused);
    // The query goes on, since its condition still satisfies the rule; the dish merely leaves its
    // results.
    await expect.poll(() => menu.ids).toEqual([]);
    // The cache read rejects if the document is gone, which is as good as finding it without
    // `cost`.
    expect((await sdk.getDocFromCache(doc(db, 'dish/tea')).catch(() => undefined))?.get('cost')).toBeUndefined();
  });
});

describe('the switches', () => {
  it('refuse reads, ending the live queries they cover and no others', async () => {
    const { db, project, documents } = guestOfShop();
    const [notes, menu] = [follow(collection(db, 'note')), follow(query(collection(db, 'dish'), where('shown', '==', true)))];
    await expect.poll(() => [notes.ids, menu.ids]).toEqual([[], ['tea']]);
    // The target `note` covers the running query as well as later counts and single reads in that
    // collection.
    cloud.switches.add({ project, activity: 'read', target: 'note', outcome: 'refuse' });
    await expect.poll(() => notes.failure).toBe(refused.code);
    await expect(sdk.getCountFromServer(collection(db, 'note'))).rejects.toMatchObject(refused);
    await expect(sdk.getDoc(doc(db, 'note/a'))).rejects.toMatchObject(refused);
    // A dish added afterwards still arrives, which proves that the other live query was not ended
    // too.
    documents.set('dish/toast', { shown: true });
    await expect.poll(() => menu.ids).toEqual(['tea', 'toast']);
  });

  it('hold one read back while others pass, and let it be given up', async () => {
    const { db, project } = guestOfShop();
    // Ten minutes is far longer than a test may take, so the test passes only if stopping the
    // query gives up the wait. The one time is spent on `slow`, and the last read of the same
    // collection goes straight through.
    cloud.switches.add({ project, activity: 'read', target: 'note', delayMs: 600_000, times: 1 });
    const slow = follow(collection(db, 'note'));
    await sdk.getDoc(doc(db, 'dish/tea'));
    expect(slow.ids).toBeUndefined();
    slow.stop();
    expect((await sdk.getDocsFromServer(collection(db, 'note'))).empty).toBe(true);
  });

  it('delay and refuse writes in their order, and the journal tells of each', async () => {
    const { db, project, documents } = guestOfShop();
    cloud.switches.add({ project, activity: 'write', target: 'note/*', delayMs: 50, times: 1 });
    cloud.switches.add({ project, activity: 'write', target: 'note/b', outcome: 'refuse' });
    const note = doc(db, 'note/a');
    // The second write rejects, so `Promise.all` would stop waiting before the third is done.
    await Promise.allSettled([
      sdk.setDoc(note, { n: 1 }),
      sdk.setDoc(doc(db, 'note/b'), {}),
      sdk.updateDoc(note, { n: sdk.increment(1), 'by.name': 'Mia' }),
    ]);
    // The increment has to come after the delayed first write: 1 + 1 = 2. Had it overtaken that
    // write, the update would have found no document.
    expect(documents.get('note/a')).toEqual({ n: 2, by: { name: 'Mia' } });
    expect(cloud.firestore.journal.writes(project)).toMatchObject([
      { paths: ['note/a'], fields: ['n'], refused: false, client: expect.stringContaining('till') },
      { paths: ['note/b'], refused: true },
      { paths: ['note/a'], fields: ['by.name', 'n'], refused: false },
    ]);
  });
});

it('the journal lists a live query for as long as it runs', async () => {
  const { db, project } = guestOfShop();
  const running = () => cloud.firestore.journal.liveQueries(project).map(({ description }) => description);
  const notes = follow(query(collection(db, 'note'), where('table', '==', 7), where('done', '==', null), sdk.limit(5)));
  follow(query(collection(db, 'note'), sdk.orderBy('date', 'desc')));
  await expect.poll(running).toEqual(['note where table == 7 and done == null limit 5', 'note order by date desc']);
  notes.stop();
  await expect.poll(running).toEqual(['note order by date desc']);
});
