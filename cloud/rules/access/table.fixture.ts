// The words of the access tables, which say who may do what under the project's own firestore.rules: a file for each section of it.

import {
  addDoc,
  collection,
  deleteDoc,
  doc,
  type Firestore,
  type FirestoreError,
  getDocFromServer,
  getDocsFromServer,
  query,
  type QueryConstraint,
  setDoc,
  updateDoc,
  writeBatch,
} from 'firebase/firestore';
import { describe, expect, it } from 'vitest';
import { type Documents, everybody, type Person, triedByEverybody } from './town.fixture';

export type Action = (db: Firestore, me: Person) => Promise<unknown>;
/**
 * A function is called at the moment of trying, for data that depends on who tries.
 */
type Data = object | ((me: Person) => object);

const dataFor = (data: Data, me: Person): object => (typeof data === 'function' ? data(me) : data);
/**
 * Tried by the staff member, 'list/cafe/wannaOrderHere/ME' ends in 'staff'. `get`, `set` and
 * `update` pass their paths through here; the other actions use theirs as written.
 */
const pathFor = (path: string, me: Person) => path.replace('ME', me);

export const get =
  (path: string): Action =>
  (db, me) =>
    getDocFromServer(doc(db, pathFor(path, me)));
export const list =
  (path: string, ...constraints: QueryConstraint[]): Action =>
  db =>
    getDocsFromServer(query(collection(db, path), ...constraints));
export const add =
  (path: string, data: Data): Action =>
  (db, me) =>
    addDoc(collection(db, path), dataFor(data, me));
export const set =
  (path: string, data: Data): Action =>
  (db, me) =>
    setDoc(doc(db, pathFor(path, me)), dataFor(data, me));
/**
 * Unlike `set`, which replaces the whole document, this changes only the named fields and needs a
 * document that exists.
 */
export const update =
  (path: string, data: Data): Action =>
  (db, me) =>
    updateDoc(doc(db, pathFor(path, me)), dataFor(data, me));
export const remove =
  (path: string): Action =>
  db =>
    deleteDoc(doc(db, path));
/**
 * batch.set returns the batch, so reduce hands the same one on until commit, which stores all
 * documents or none.
 */
export const mergeTogether =
  (documents: Data): Action =>
  (db, me) =>
    Object.entries(dataFor(documents, me))
      .reduce((batch, [path, data]) => batch.set(doc(db, path), data, { merge: true }), writeBatch(db))
      .commit();

export const signedIn = everybody.filter(person => person !== 'guest');
export const platform: Person[] = ['developer', 'admin'];
/**
 * Each group holds the one before it: platform has two people, leaders four and team five.
 */
export const leaders: Person[] = ['manager', 'owner', ...platform];
export const team: Person[] = ['staff', ...leaders];

/**
 * The result is wrapped because a write that succeeds resolves to undefined, which would look like
 * a refusal.
 */
const unlessRefused = (action: Action) => async (db: Firestore, me: Person) => {
  try {
    return { result: await action(db, me) };
  } catch (error) {
    if ((error as FirestoreError).code === 'permission-denied') return undefined;
    // Any other failure breaks the test, so a mistake in a row cannot pass for a refusal.
    throw error;
  }
};

export type Case = [what: string, action: Action, allowed: readonly Person[]];

/** Each row is tried by everybody, each time in a fresh town that also holds `documents`. In a path, `ME` is whoever tries. */
export function whoMay(subject: string, documents: Documents, cases: Case[]) {
  describe(`${subject}: who may`, () =>
    it.each(cases)('%s', async (_what, action, allowed) => {
      const outcomes = await triedByEverybody(unlessRefused(action), documents);
      // Outcomes stand in the order of `everybody`, so the index finds the person. Comparing sets
      // ignores order but catches anyone missing or extra.
      expect(new Set(everybody.filter((_, at) => outcomes[at]))).toEqual(new Set(allowed));
    }));
}
