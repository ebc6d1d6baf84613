/*
 * Turns a typed `Query` into one that the Firestore SDK can run. `toSdkQuery` sets the types
 * aside, refuses a query with a missing value, and only then builds the collection and its
 * constraints. It does so through a table of SDK functions, which a caller can replace by its own.
 */
import * as sdk from 'firebase/firestore';
import type { Query } from '#records';

/** A `Query` whose fields and values nobody has checked, or has to any more. */
export interface UntypedQuery {
  collection: string;
  group?: boolean;
  where?: readonly (readonly [field: string, operator: sdk.WhereFilterOp, value: unknown])[];
  orderBy?: readonly (string | readonly [field: string, direction: 'asc' | 'desc'])[];
  /**
   * One value for each `orderBy` field, in the same order.
   */
  startAfter?: readonly unknown[];
  limit?: number;
}

/**
 * Looks into lists as well, so `['in', [1, undefined]]` is caught. Null passes, as it can be
 * searched for.
 */
const lacksValue = (value: unknown): boolean => value === undefined || (Array.isArray(value) && value.some(lacksValue));

const usualWords = {
  collection: sdk.collection,
  collectionGroup: sdk.collectionGroup,
  limit: sdk.limit,
  orderBy: sdk.orderBy,
  query: sdk.query,
  startAfter: sdk.startAfter,
  where: sdk.where,
};
export type QueryWords = typeof usualWords;

export function toSdkQuery<T>(client: sdk.Firestore, typed: Query<T>, words = usualWords): sdk.Query {
  const query = typed as unknown as UntypedQuery;
  // Inside the SDK such a query would break every later read until the page is loaded again.
  const open = query.where?.find(([, , value]) => lacksValue(value))?.[0] ?? (query.startAfter?.some(lacksValue) && 'startAfter');
  // `open` names the first field without a value, or `startAfter` if only the cursor has a gap.
  if (open) throw new Error(`The query of "${query.collection}" has no value for "${open}".`);

  // The limit is compared with undefined, so that a 0 still reaches the SDK and does not silently
  // mean "no limit".
  return words.query(
    query.group ? words.collectionGroup(client, query.collection) : words.collection(client, query.collection),
    ...(query.where ?? []).map(([field, operator, value]) => words.where(field, operator, value)),
    ...(query.orderBy ?? []).map(order => (typeof order === 'string' ? words.orderBy(order) : words.orderBy(...order))),
    ...(query.startAfter ? [words.startAfter(...query.startAfter)] : []),
    ...(query.limit === undefined ? [] : [words.limit(query.limit)]),
  );
}
