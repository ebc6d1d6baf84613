// The order and equality of values. Times are expected as `parseTimestamp` writes them.
import type { Fields, Value } from './wire';

const ranks: Record<string, number> = {
  nullValue: 0,
  booleanValue: 1,
  integerValue: 2,
  doubleValue: 2,
  timestampValue: 3,
  stringValue: 4,
  bytesValue: 5,
  referenceValue: 6,
  geoPointValue: 7,
  arrayValue: 8,
  mapValue: 9,
};

/** Values of different types are ordered by this; whole and other numbers are one type. */
export function rankOf(value: Value): number {
  for (const type in value) return ranks[type];
  return 0;
}

export function numberOf(value: Value | undefined): number | undefined {
  if (value && 'integerValue' in value) return Number(value.integerValue);
  return value && 'doubleValue' in value ? Number(value.doubleValue) : undefined;
}

/** JSON has no NaN, infinity or negative zero; they travel as texts. */
export function doubleValue(number: number): Value {
  if (Object.is(number, -0)) return { doubleValue: '-0' };
  if (Number.isFinite(number)) return { doubleValue: number };
  return { doubleValue: Number.isNaN(number) ? 'NaN' : number > 0 ? 'Infinity' : '-Infinity' };
}

export const numberValue = (number: number): Value =>
  Number.isSafeInteger(number) && !Object.is(number, -0) ? { integerValue: String(number) } : doubleValue(number);

export const fitsInteger = (whole: bigint) => BigInt.asIntN(64, whole) === whole;
export const isNull = (value: Value) => 'nullValue' in value;
export const isNotANumber = (value: Value) => 'doubleValue' in value && value.doubleValue === 'NaN';
export const elementsOf = (value: Value | undefined) => (value && 'arrayValue' in value && value.arrayValue.values) || [];
export const fieldsOf = (value: Value | undefined): Fields => (value && 'mapValue' in value && value.mapValue.fields) || {};

const compare = <T>(a: T, b: T) => (a < b ? -1 : a > b ? 1 : 0);

const BLOCK = 100;

/** By code point: the halves of a surrogate pair come after every other unit. The separator, if any, comes before all. */
function compareTexts(a: string, b: string, separator?: string): number {
  const weigh = (unit: string) => (unit === separator ? -1 : unit.charCodeAt(0) + (unit >= '\ud800' && unit <= '\udfff' ? 0x10000 : 0));
  if (a === b) return 0;
  // Long texts that begin alike are compared by blocks, which takes a fraction of the time.
  let same = 0;
  while (same + BLOCK < b.length && a.startsWith(b.slice(same, same + BLOCK), same)) same += BLOCK;
  for (let at = same; at < a.length && at < b.length; at++) if (a[at] !== b[at]) return weigh(a[at]) - weigh(b[at]);
  return a.length - b.length;
}

export const comparePaths = (a: string, b: string) => compareTexts(a, b, '/');

function compareNumbers(a: Value, b: Value): number {
  const x = numberOf(a)!;
  const y = numberOf(b)!;
  if (Number.isNaN(x) || Number.isNaN(y)) return compare(!Number.isNaN(x), !Number.isNaN(y));
  if (x !== y || Math.abs(x) <= Number.MAX_SAFE_INTEGER) return compare(x, y);
  const exact = (value: Value) => ('integerValue' in value ? BigInt(value.integerValue) : x);
  return compare(exact(a), exact(b));
}

function compareLists<T>(a: T[], b: T[], compareElements: (a: T, b: T) => number): number {
  for (let at = 0; at < a.length && at < b.length; at++) {
    const order = compareElements(a[at], b[at]);
    if (order) return order;
  }
  return a.length - b.length;
}

/** A query compares the same map with every document, and it may be a huge one. */
const sortedMaps = new WeakMap<Value, [string, Value][]>();

function sortedEntries(value: Value) {
  const entries = sortedMaps.get(value) ?? Object.entries(fieldsOf(value)).sort(([a], [b]) => compareTexts(a, b));
  sortedMaps.set(value, entries);
  return entries;
}

export function compareValues(a: Value, b: Value): number {
  const byType = rankOf(a) - rankOf(b);
  if (byType || 'nullValue' in a) return byType;
  if ('stringValue' in a) return compareTexts(a.stringValue, (b as typeof a).stringValue);
  if ('timestampValue' in a) return compare(a.timestampValue, (b as typeof a).timestampValue);
  if ('booleanValue' in a) return compare(a.booleanValue, (b as typeof a).booleanValue);
  if ('referenceValue' in a) return comparePaths(a.referenceValue, (b as typeof a).referenceValue);
  if ('bytesValue' in a) return Buffer.from(a.bytesValue, 'base64').compare(Buffer.from((b as typeof a).bytesValue, 'base64'));
  if ('arrayValue' in a) return compareLists(elementsOf(a), elementsOf(b), compareValues);
  if ('mapValue' in a)
    return compareLists(sortedEntries(a), sortedEntries(b), (x, y) => compareTexts(x[0], y[0]) || compareValues(x[1], y[1]));
  if ('geoPointValue' in a) {
    const [x, y] = [a.geoPointValue, (b as typeof a).geoPointValue];
    return compare(x.latitude ?? 0, y.latitude ?? 0) || compare(x.longitude ?? 0, y.longitude ?? 0);
  }
  return compareNumbers(a, b);
}

export const equalValues = (a: Value, b: Value) => compareValues(a, b) === 0;

/** A text that equal values share, to look many of them up at once. */
export function identityOf(value: Value): string {
  if ('mapValue' in value)
    return `{${sortedEntries(value)
      .map(([name, inner]) => JSON.stringify(name) + identityOf(inner))
      .join()}}`;
  if ('arrayValue' in value) return `[${elementsOf(value).map(identityOf).join()}]`;
  if ('integerValue' in value) return value.integerValue;
  const number = numberOf(value);
  if (number === undefined) return JSON.stringify(value);
  return String(Number.isInteger(number) ? BigInt(number) : number);
}
