import type { Stamp } from './stamp';

/** Stands in a write for what the database does to a field. The app and the functions each make their own. */
interface Mark<Effect> {
  readonly effect: Effect;
}
export type ServerTime = Mark<{ kind: 'serverTime' }>;
export type Deletion = Mark<{ kind: 'delete' }>;
export type Increment = Mark<{ kind: 'increment' }>;
export type ArrayChange<Element> = Mark<{ kind: 'arrayUnion' | 'arrayRemove'; elements: Element[] }>;

/** What has no fields that a dotted path could name. */
type Whole = string | number | boolean | null | undefined | Date | Stamp | readonly unknown[];

/** A value without marks, as in a list or a query: a time may be given as a date. */
export type Plain<V> = V extends Stamp | Date
  ? Stamp | Date
  : V extends string | number | boolean
    ? V
    : V extends object
      ? { [K in keyof V]: Plain<V[K]> }
      : V;

type WrittenWhole<V> = V extends Stamp | Date
  ? Stamp | Date | ServerTime
  : V extends readonly (infer Element)[]
    ? readonly Plain<Element>[] | ArrayChange<Plain<Element>>
    : number extends V
      ? V | Increment
      : V;

/** A whole document or value as it is written: marks may stand where they fit. */
export type Written<V> = V extends Whole ? WrittenWhole<V> : V extends object ? { [K in keyof V]: Written<V[K]> } : V;

/** Some fields of a document, and some of each map in it. */
export type Merged<V> = V extends Whole ? WrittenWhole<V> : V extends object ? { [K in keyof V]?: Merged<V[K]> | Deletion } : V;

type TypeOf<F> = F extends [string, infer V] ? V : never;

/** Every field of `T` as `[dotted path, type]`, four levels deep. Below a key that may be any text, only the values are checked. */
export type Field<T, Prefix extends string = '', Depth extends 0[] = []> = Depth['length'] extends 4
  ? never
  : T extends Whole
    ? never
    : string extends keyof T
      ? [`${Prefix}${string}`, T[keyof T] | TypeOf<Field<T[keyof T], '', [...Depth, 0]>>]
      : {
          [K in keyof T & (string | number)]: [`${Prefix}${K}`, T[K]] | Field<T[K], `${Prefix}${K}.`, [...Depth, 0]>;
        }[keyof T & (string | number)];

/** Fields to change, by name or dotted path: `{ 'detail.state': 2 }`. A whole record fits once it is spread: `{ ...shop }`. */
export type Changes<T> = { [F in Field<T> as F[0]]?: Written<F[1]> | Deletion };

type Change<F> = F extends [infer Path, infer V] ? [path: Path, value: Written<V> | Deletion] : never;

/** One change whose path is put together at run time. The compiler does not check a computed key; this it does. */
export const fieldChange = <T>(...change: Change<Field<T>>) => Object.fromEntries([change]) as Changes<T>;
