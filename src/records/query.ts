import type { Field, Plain } from './changes';
import type { CollectionPath } from './paths';

/** Stands for a document's id where a query names a field. */
export const DOCUMENT_ID = '__name__';

type Searchable<T> = Field<T> | [typeof DOCUMENT_ID, string];
type Given<V> = Plain<Exclude<V, undefined>>;

type ConditionOn<F> = F extends [infer Path, infer V]
  ? | readonly [field: Path, operator: '==' | '!=' | '<' | '<=' | '>' | '>=', value: Given<V>]
    | readonly [field: Path, operator: 'in' | 'not-in', values: readonly Given<V>[]]
    | ListCondition<Path, V>
  : never;

type ListCondition<Path, V> = V extends readonly (infer Element)[]
  ? | readonly [field: Path, operator: 'array-contains', value: Given<Element>]
    | readonly [field: Path, operator: 'array-contains-any', values: readonly Given<Element>[]]
  : never;

export type Condition<T> = ConditionOn<Searchable<T>>;
export type Ordering<T> = Searchable<T>[0] | readonly [field: Searchable<T>[0], direction: 'asc' | 'desc'];

/** A search in one collection whose documents are of type `T`. */
export interface Query<T> {
  /** With `group`, a name that stands for every collection so called. */
  collection: CollectionPath<T>;
  group?: boolean;
  where?: NoInfer<readonly Condition<T>[]>;
  orderBy?: NoInfer<readonly Ordering<T>[]>;
  /** One value for each entry of `orderBy`. */
  startAfter?: readonly unknown[];
  limit?: number;
}
