// The values that rules compute with. A whole number is a bigint and a float a number, since `is int` tells them apart.

import type { Fields, Value } from '../firestore/wire';

export type RuleValue =
  null | boolean | bigint | number | string | RuleValue[] | RuleMap | RuleSet | MapDiff | Path | Time | Opaque | Unknown;

/**
 * Thrown by an expression that has no value: a missing field, a wrong type, something a query leaves open.
 * That is everyday flow in rules, so this is no `Error`, whose stack trace would cost more than the whole check.
 */
export const noValue = Symbol('The expression has no value.');

export function fail(): never {
  throw noValue;
}

export class RuleMap {
  constructor(
    readonly keys: () => string[],
    readonly get: (key: string) => RuleValue | undefined,
    /** What the entries were made from, if that tells whether they are the same. */
    readonly source: Fields = {},
  ) {}

  static of(entries: Record<string, RuleValue>) {
    return RuleMap.lazy(entries, value => value);
  }

  /** Converts only the entries that a rule asks for: most of a large document is never looked at. */
  static lazy<T>(entries: Record<string, T>, convert: (entry: T) => RuleValue, source?: Fields) {
    return new RuleMap(
      () => Object.keys(entries),
      key => (Object.hasOwn(entries, key) ? convert(entries[key]) : undefined),
      source,
    );
  }
}

export class RuleSet {
  constructor(readonly items: RuleValue[]) {}
}

export class MapDiff {
  constructor(
    readonly after: RuleMap,
    readonly before: RuleMap,
  ) {}
}

export class Path {
  constructor(readonly segments: string[]) {}
}

export class Time {
  constructor(
    readonly type: 'timestamp' | 'duration',
    readonly milliseconds: number,
  ) {}
}

/** A value that can only be tested for equality. */
export class Opaque {
  constructor(
    readonly type: 'bytes' | 'latlng',
    readonly text: string,
  ) {}
}

export interface Fact {
  relation: '==' | '!=' | '<' | '<=' | '>' | '>=' | 'contains';
  value: RuleValue;
}

/** A part of the documents that a query may return. Nothing is known of it but what the query's filters promise. */
export class Unknown {
  readonly facts: Fact[] = [];
  readonly fields = new Map<string, Unknown>();

  field(name: string): RuleValue {
    const field = this.fields.get(name) ?? new Unknown();
    const fixed = field.facts.find(fact => fact.relation === '==');
    return fixed ? fixed.value : field;
  }
}

export const typeNames = [
  'bool',
  'int',
  'float',
  'number',
  'string',
  'list',
  'map',
  'set',
  'path',
  'timestamp',
  'duration',
  'bytes',
  'latlng',
];

/** Only `==` proves the type of a queried field, a range does not: `is` is how a rule demands that a query names one value. */
export const hasType = (value: RuleValue, type: string) => (type === 'number' ? ['int', 'float'] : [type]).includes(typeOf(value));

function typeOf(value: RuleValue) {
  if (value === null) return 'null';
  if (typeof value === 'boolean') return 'bool';
  if (typeof value === 'bigint') return 'int';
  if (typeof value === 'number') return 'float';
  if (typeof value === 'string') return 'string';
  if (Array.isArray(value)) return 'list';
  if (value instanceof RuleMap) return 'map';
  if (value instanceof RuleSet) return 'set';
  if (value instanceof MapDiff) return 'diff';
  if (value instanceof Path) return 'path';
  return value instanceof Unknown ? fail() : value.type;
}

export const isNumber = (value: RuleValue) => typeof value === 'bigint' || typeof value === 'number';

export const asBoolean = (value: RuleValue) => (typeof value === 'boolean' ? value : fail());
export const asString = (value: RuleValue) => (typeof value === 'string' ? value : fail());
export const asInteger = (value: RuleValue) => (typeof value === 'bigint' ? value : fail());
export const asList = (value: RuleValue) => (Array.isArray(value) ? value : fail());
export const asMap = (value: RuleValue) => (value instanceof RuleMap ? value : fail());
export const asSet = (value: RuleValue) => (value instanceof RuleSet ? value : fail());
/** The items of a list or a set. */
export const itemsOf = (value: RuleValue) => (value instanceof RuleSet ? value.items : asList(value));

export const fromFields = (fields: Fields) => RuleMap.lazy(fields, fromWire, fields);

export function fromWire(value: Value): RuleValue {
  if ('stringValue' in value) return value.stringValue;
  if ('booleanValue' in value) return value.booleanValue;
  if ('integerValue' in value) return BigInt(value.integerValue);
  if ('doubleValue' in value) return Number(value.doubleValue);
  if ('mapValue' in value) return fromFields(value.mapValue.fields ?? {});
  if ('arrayValue' in value) return (value.arrayValue.values ?? []).map(fromWire);
  if ('timestampValue' in value) return new Time('timestamp', Date.parse(value.timestampValue));
  if ('referenceValue' in value) return new Path(value.referenceValue.split('/').slice(2));
  if ('bytesValue' in value) return new Opaque('bytes', value.bytesValue);
  if ('geoPointValue' in value) return new Opaque('latlng', `${value.geoPointValue.latitude ?? 0},${value.geoPointValue.longitude ?? 0}`);
  return null;
}

export function fromJson(value: unknown): RuleValue {
  if (typeof value === 'string' || typeof value === 'boolean') return value;
  if (typeof value === 'number') return Number.isInteger(value) ? BigInt(value) : value;
  if (Array.isArray(value)) return value.map(fromJson);
  if (value instanceof Date) return new Time('timestamp', value.getTime());
  return value ? RuleMap.lazy(value as Record<string, unknown>, fromJson) : null;
}
