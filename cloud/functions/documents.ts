// The database as functions know it. Times are `Date`s, and fields that are undefined are left out.

export class GeoPoint {
  constructor(
    readonly latitude: number,
    readonly longitude: number,
  ) {}
}

type Effect =
  { kind: 'serverTime' | 'delete' } | { kind: 'increment'; by: number } | { kind: 'arrayUnion' | 'arrayRemove'; elements: unknown[] };

/** Stands in a write for what the database does to a field. */
export class Mark {
  constructor(readonly effect: Effect) {}
}

export const serverTime = () => new Mark({ kind: 'serverTime' });
export const deleteField = () => new Mark({ kind: 'delete' });
export const increment = (by: number) => new Mark({ kind: 'increment', by });
export const arrayUnion = (...elements: unknown[]) => new Mark({ kind: 'arrayUnion', elements });
export const arrayRemove = (...elements: unknown[]) => new Mark({ kind: 'arrayRemove', elements });

export type Data = Record<string, unknown>;
export type Operator = '==' | '!=' | '<' | '<=' | '>' | '>=' | 'in' | 'not-in' | 'array-contains' | 'array-contains-any';
export type Condition = readonly [field: string, operator: Operator, value: unknown];

export interface ListQuery {
  collection: string;
  where?: readonly Condition[];
  orderBy?: readonly (readonly [field: string, direction?: 'asc' | 'desc'])[];
  limit?: number;
}

export interface Reader {
  get<T = Data>(path: string): Promise<T | undefined>;
  list<T = Data>(query: ListQuery): Promise<{ id: string; data: T }[]>;
}

/** In a batch or a transaction a write is only noted; on `Documents` it is done at once, and awaited. */
export interface Writer<Done = void> {
  set(path: string, data: object): Done;
  /** Fails with ALREADY_EXISTS for a document that is there. */
  create(path: string, data: object): Done;
  /** Merges maps into the stored ones, and creates the document if need be. */
  merge(path: string, data: object): Done;
  /** The keys are dotted paths. Fails with NOT_FOUND for a document that is not there. */
  update(path: string, data: object): Done;
  delete(path: string): Done;
}

/** All reads come before the first write. */
export interface Transaction extends Reader, Writer {}

/** Not subject to the access rules. Between any two steps, others may write. */
export interface Documents extends Reader, Writer<Promise<void>> {
  /** Writes that are stored together or not at all. */
  batch(fill: (batch: Writer) => void): Promise<void>;
  /**
   * For every write that depends on a read: the writes are stored only if all that was read still stands, else `work` runs
   * again. So it must do nothing but read and write through the transaction: mails, pushes and limits come before or after.
   */
  transaction<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result>;
  newId(): string;
}
