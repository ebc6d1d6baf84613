import type * as sdk from 'firebase/firestore';
import { withoutGaps } from '#records';

/** A stored document beside its id, so that the id never ends up among its fields. */
export interface Doc<T> {
  id: string;
  data: T;
}

export interface Freshness {
  /** The server has not confirmed this state: it is what the device knew last. */
  fromCache: boolean;
  /** It holds writes of this device that the server has not yet taken. */
  pending: boolean;
}

export interface Change<T> extends Doc<T> {
  type: 'added' | 'modified' | 'removed';
  pending: boolean;
}

export interface QueryResult<T> extends Freshness {
  /** A document that did not change is the same object as in the result before. */
  docs: Doc<T>[];
  changes: Change<T>[];
}

interface Watcher<Args extends unknown[]> {
  next(...args: Args): void;
  /** Rights refused, an index missing, a query that is none. The watch has ended. A lost connection is no error. */
  error(error: Error): void;
  /** Also tell when nothing but `fromCache` or `pending` changed. The server's first word is always told. */
  metadata?: boolean;
}

export type QueryWatcher<T> = Watcher<[result: QueryResult<T>]>;

/** `data` is undefined only when the server says that the document does not exist. */
export interface DocWatcher<T> extends Watcher<[data: T | undefined, freshness: Freshness]> {
  /** The server cannot be reached and the device does not know the document. The watch goes on. */
  unreachable?(): void;
}

export const dataOf = <T>(snapshot: sdk.DocumentSnapshot) => withoutGaps(snapshot.data({ serverTimestamps: 'estimate' }) as T);

const freshnessOf = ({ metadata }: sdk.DocumentSnapshot | sdk.QuerySnapshot): Freshness => ({
  fromCache: metadata.fromCache,
  pending: metadata.hasPendingWrites,
});

/** Lets through what a watcher wants to hear: its first result, the server's first, and every change. */
function newsFilter(watcher: { metadata?: boolean }) {
  let heard: 'nothing' | 'cache' | 'server' = 'nothing';
  return (changed: boolean, { fromCache }: Freshness) => {
    const before = heard;
    if (heard !== 'server') heard = fromCache ? 'cache' : 'server';
    return changed || heard !== before || !!watcher.metadata;
  };
}

export function queryListener<T>(watcher: QueryWatcher<T>) {
  const known = new Map<string, Doc<T>>();
  const isNews = newsFilter(watcher);
  return (snapshot: sdk.QuerySnapshot) => {
    const changes = snapshot.docChanges({ includeMetadataChanges: watcher.metadata }).map(({ type, doc }): Change<T> => {
      const entry = { id: doc.id, data: dataOf<T>(doc) };
      if (type === 'removed') known.delete(doc.ref.path);
      else known.set(doc.ref.path, entry);
      return { ...entry, type, pending: doc.metadata.hasPendingWrites };
    });
    const freshness = freshnessOf(snapshot);
    if (isNews(changes.length > 0, freshness))
      watcher.next({ ...freshness, changes, docs: snapshot.docs.map(doc => known.get(doc.ref.path)!) });
  };
}

export function docListener<T>(watcher: DocWatcher<T>) {
  let last: string | undefined;
  const isNews = newsFilter(watcher);
  return (snapshot: sdk.DocumentSnapshot) => {
    const freshness = freshnessOf(snapshot);
    if (!snapshot.exists() && freshness.fromCache) return watcher.unreachable?.();
    const data = dataOf<T | undefined>(snapshot);
    const text = JSON.stringify(data);
    const changed = text !== last;
    last = text;
    if (isNews(changed, freshness)) watcher.next(data, freshness);
  };
}
