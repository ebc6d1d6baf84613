import { setTimeout as pause } from 'node:timers/promises';
import type {
  DocumentData,
  DocumentReference,
  DocumentSnapshot,
  Firestore,
  Query,
  QuerySnapshot,
  SetOptions,
} from 'firebase-admin/firestore';
import type { DocPath } from '#records';
import { CloudError } from '../errors';
import type { ListQuery } from '../firestore/documents';
import { type Documents, isRightInShop, type Reader, type Search, type Transaction, type Writer } from '../functions/documents';
import { fromStored, toStored } from './values';

const MOST_ATTEMPTS = 10;
/** Grows with each attempt, and differs by chance, so that two instances do not meet again. */
const PAUSE_MS = 500;

/** By their gRPC codes, the failures that functions and their callers act on. The service's own words name the project. */
const FAILURES: Record<number, ConstructorParameters<typeof CloudError> | undefined> = {
  5: ['NOT_FOUND', 'The document to change is not there.'],
  6: ['ALREADY_EXISTS', 'The document is there already.'],
  10: ['ABORTED', 'Too many are changing this at once. Please try again.'],
};

function rethrow(error: unknown): never {
  const known = FAILURES[(error as { code: number })?.code];
  throw known ? new CloudError(...known) : error;
}

/** The gRPC codes of a fight for a document, and of a service that is briefly away. */
const PASSING = [1, 2, 4, 8, 10, 13, 14, 16];

/** A transaction that has lost its locks is told so as an invalid argument. */
function mayPass(error: unknown) {
  const { code = 0, message = '' } = (error ?? {}) as { code?: number; message?: string };
  return PASSING.includes(code) || (code === 3 && /transaction (has expired|is invalid or closed)/i.test(message));
}

function narrowed(all: Query, search: Search<unknown>): Query {
  const { where = [], orderBy = [], startAfter, limit } = search as ListQuery;
  let query = all;
  for (const [field, operator, value] of where) query = query.where(field, operator, toStored(value));
  for (const order of orderBy) query = typeof order === 'string' ? query.orderBy(order) : query.orderBy(...order);
  if (startAfter) query = query.startAfter(...startAfter.map(toStored));
  return limit === undefined ? query : query.limit(limit);
}

export const dataOf = <T>(snapshot: DocumentSnapshot) => fromStored(snapshot.data()) as T;

/** The database itself, or a transaction. */
interface Source {
  document(reference: DocumentReference): Promise<DocumentSnapshot>;
  search(query: Query): Promise<QuerySnapshot>;
}

const readerOf = (db: Firestore, source: Source): Reader => ({
  get: async <T>(path: DocPath<T>) => dataOf<T | undefined>(await source.document(db.doc(path))),
  async list<T>(search: Search<T>) {
    const { docs } = await source.search(narrowed(db.collection(search.collection), search as Search<unknown>));
    return docs.map(found => ({ id: found.id, data: dataOf<T>(found) }));
  },
});

/** A batch, or a transaction. */
interface Pending {
  set(reference: DocumentReference, data: DocumentData, options: SetOptions): unknown;
  create(reference: DocumentReference, data: DocumentData): unknown;
  update(reference: DocumentReference, data: DocumentData): unknown;
  delete(reference: DocumentReference): unknown;
}

function writerOf(db: Firestore, pending: Pending): Writer {
  const fields = (data: unknown) => toStored(data) as DocumentData;
  return {
    set: (path, data) => void pending.set(db.doc(path), fields(data), {}),
    create: (path, data) => void pending.create(db.doc(path), fields(data)),
    merge: (path, data) => void pending.set(db.doc(path), fields(data), { merge: true }),
    update(path, changes) {
      // The SDK throws at an update of nothing.
      const changed = fields(changes);
      if (Object.keys(changed).length) pending.update(db.doc(path), changed);
    },
    delete: path => void pending.delete(db.doc(path)),
  };
}

/** A hosted project's database for functions. */
export function hostedDocuments(db: Firestore): Documents {
  async function batch(fill: (batch: Writer) => void) {
    const pending = db.batch();
    fill(writerOf(db, pending));
    await pending.commit().catch(rethrow);
  }

  const attempt = <Result>(work: (transaction: Transaction) => Promise<Result>) =>
    db.runTransaction(
      held =>
        work({
          ...readerOf(db, { document: reference => held.get(reference), search: query => held.get(query) }),
          ...writerOf(db, held),
        }),
      { maxAttempts: 1 },
    );

  async function persist<Result>(work: (transaction: Transaction) => Promise<Result>) {
    for (let failed = 1; ; failed++) {
      try {
        return await attempt(work);
      } catch (error) {
        if (failed === MOST_ATTEMPTS || !mayPass(error)) throw error;
        await pause(failed * PAUSE_MS * (0.5 + Math.random()));
      }
    }
  }

  /** Transactions that have met others go again one by one: a rush of orders would else use up its attempts on the shop's counter. */
  let queue: Promise<unknown> = Promise.resolve();

  return {
    ...readerOf(db, { document: reference => reference.get(), search: query => query.get() }),
    async ids<T>(search: Search<T>) {
      const { docs } = await narrowed(db.collection(search.collection), search as Search<unknown>)
        .select()
        .get();
      return docs.map(({ id }) => ({ id }));
    },
    async listGroup<T>(search: Search<T>) {
      const { docs } = await narrowed(db.collectionGroup(search.collection.split('/').at(-1)!), search as Search<unknown>).get();
      return docs.map(found => ({ path: found.ref.path as DocPath<T>, data: dataOf<T>(found) })).filter(isRightInShop);
    },
    set: (path, data) => batch(writes => writes.set(path, data)),
    create: (path, data) => batch(writes => writes.create(path, data)),
    merge: (path, data) => batch(writes => writes.merge(path, data)),
    update: (path, changes) => batch(writes => writes.update(path, changes)),
    delete: path => batch(writes => writes.delete(path)),
    batch,
    transaction: <Result>(work: (transaction: Transaction) => Promise<Result>) =>
      attempt(work).catch((error: unknown) => {
        if (!mayPass(error)) rethrow(error);
        const inTurn = queue.then(() => persist(work));
        queue = inTurn.catch(() => undefined);
        return inTurn.catch(rethrow);
      }),
    newId: () => db.collection('any').doc().id,
  };
}
