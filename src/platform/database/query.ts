import * as sdk from 'firebase/firestore';
import type { Query } from '#records';

/** A `Query` whose fields and values nobody has checked, or has to any more. */
export interface UntypedQuery {
  collection: string;
  group?: boolean;
  where?: readonly (readonly [field: string, operator: sdk.WhereFilterOp, value: unknown])[];
  orderBy?: readonly (string | readonly [field: string, direction: 'asc' | 'desc'])[];
  startAfter?: readonly unknown[];
  limit?: number;
}

const lacksValue = (value: unknown): boolean => value === undefined || (Array.isArray(value) && value.some(lacksValue));

export function toSdkQuery<T>(client: sdk.Firestore, typed: Query<T>): sdk.Query {
  const query = typed as unknown as UntypedQuery;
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
