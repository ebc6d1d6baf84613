import * as sdk from 'firebase/firestore';

/** Stands for a document's id where a query names a field. */
export const DOCUMENT_ID = '__name__';

export type Condition = readonly [field: string, operator: sdk.WhereFilterOp, value: unknown];
export type Ordering = string | readonly [field: string, direction: 'asc' | 'desc'];

/** A search in one collection whose documents are of type `T`. */
export interface Query<T = unknown> {
  /** The collection's path; with `group`, a name that stands for every collection so called. */
  collection: string;
  group?: boolean;
  where?: readonly Condition[];
  orderBy?: readonly Ordering[];
  /** One value for each entry of `orderBy`. */
  startAfter?: readonly unknown[];
  limit?: number;
  /** Never set: it only carries the documents' type from where a query is written to where it is run. */
  readonly yields?: T;
}

const lacksValue = (value: unknown): boolean => value === undefined || (Array.isArray(value) && value.some(lacksValue));

export function toSdkQuery(client: sdk.Firestore, query: Query): sdk.Query {
  // Inside the SDK such a query would break every later read until the page is loaded again.
  const open = query.where?.find(([, , value]) => lacksValue(value))?.[0] ?? (query.startAfter?.some(lacksValue) && 'startAfter');
  if (open) throw new Error(`The query of "${query.collection}" has no value for "${open}".`);

  return sdk.query(
    query.group ? sdk.collectionGroup(client, query.collection) : sdk.collection(client, query.collection),
    ...(query.where ?? []).map(([field, operator, value]) => sdk.where(field, operator, value)),
    ...(query.orderBy ?? []).map(order => (typeof order === 'string' ? sdk.orderBy(order) : sdk.orderBy(...order))),
    ...(query.startAfter ? [sdk.startAfter(...query.startAfter)] : []),
    ...(query.limit === undefined ? [] : [sdk.limit(query.limit)]),
  );
}
