import type { Database, Doc, DocWatcher, QueryWatcher, Release, UntypedQuery, WriteOutcome } from '#platform';

interface UntypedWrites<Done> {
  set(path: string, data: object): Done;
  merge(path: string, data: object): Done;
  update(path: string, changes: object): Done;
  delete(path: string): Done;
}

interface Untyped extends UntypedWrites<Promise<WriteOutcome>> {
  get<T>(path: string, options?: { serverOnly?: boolean }): Promise<T | undefined>;
  cached<T>(path: string): Promise<T | undefined>;
  list<T>(query: UntypedQuery, options?: { serverOnly?: boolean }): Promise<Doc<T>[]>;
  watch<T>(query: UntypedQuery, watcher: QueryWatcher<T>): Release;
  watchDoc<T>(path: string, watcher: DocWatcher<T>): Release;
  batch(fill: (writes: UntypedWrites<void>) => void): Promise<WriteOutcome>;
}

/** Also takes any text as a path and any data: tests plant half and odd documents on purpose. */
export type TestDatabase = Untyped & Database;
