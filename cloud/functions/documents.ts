// The database as functions know it. Times are `Date`s, and fields that are undefined are left out.
import type { Changes, DocPath, Merged, Query, Written } from '#records';

export class GeoPoint {
  constructor(
    readonly latitude: number,
    readonly longitude: number,
  ) {}
}

type Effect =
  { kind: 'serverTime' | 'delete' } | { kind: 'increment'; by: number } | { kind: 'arrayUnion' | 'arrayRemove'; elements: unknown[] };

/** Stands in a write for what the database does to a field. */
export class Mark<Does extends Effect = Effect> {
  constructor(readonly effect: Does) {}
}

export const serverTime = () => new Mark({ kind: 'serverTime' });
export const deleteField = () => new Mark({ kind: 'delete' });
export const increment = (by: number) => new Mark({ kind: 'increment', by });
export const arrayUnion = <Element>(...elements: Element[]) => new Mark({ kind: 'arrayUnion', elements });
export const arrayRemove = <Element>(...elements: Element[]) => new Mark({ kind: 'arrayRemove', elements });

export type Search<T> = Omit<Query<T>, 'group'>;

export interface Reader {
  get<T>(path: DocPath<T>): Promise<T | undefined>;
  list<T>(query: Search<T>): Promise<{ id: string; data: T }[]>;
}

/** In a batch or a transaction a write is only noted; on `Documents` it is done at once, and awaited. */
export interface Writer<Done = void> {
  set<T>(path: DocPath<T>, data: NoInfer<Written<T>>): Done;
  /** Fails with ALREADY_EXISTS for a document that is there. */
  create<T>(path: DocPath<T>, data: NoInfer<Written<T>>): Done;
  /** Merges maps into the stored ones, and creates the document if need be. */
  merge<T>(path: DocPath<T>, data: NoInfer<Merged<T>>): Done;
  /** The keys are dotted paths. Fails with NOT_FOUND for a document that is not there. */
  update<T>(path: DocPath<T>, changes: NoInfer<Changes<T>>): Done;
  delete(path: DocPath<unknown>): Done;
}

/** All reads come before the first write. */
export interface Transaction extends Reader, Writer {}

/** Deeper below a shop, its people can make collections of any name, with whatever they like in them. */
export const isRightInShop = ({ path }: { path: string }) => /^list\/[^/]+\/[^/]+\/[^/]+$/.test(path);

/** Not subject to the access rules. Between any two steps, others may write. */
export interface Documents extends Reader, Writer<Promise<void>> {
  /** For a job that goes through all shops: together, these do not fit into the memory. */
  ids<T>(query: Search<T>): Promise<{ id: string }[]>;
  /** Searches the collections that have the name of the query's, of all shops. */
  listGroup<T>(query: Search<T>): Promise<{ path: DocPath<T>; data: T }[]>;
  /** Writes that are stored together or not at all. */
  batch(fill: (batch: Writer) => void): Promise<void>;
  /**
   * For every write that depends on a read: the writes are stored only if all that was read still stands, else `work` runs
   * again. So it must do nothing but read and write through the transaction: mails, pushes and limits come before or after.
   */
  transaction<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result>;
  newId(): string;
}
