// Plain JavaScript values to the wire form and back.
import { invalid } from '../errors';
import { GeoPoint, Mark } from '../functions/documents';
import { joinFieldPath } from './field-path';
import { numberOf, numberValue } from './values';
import type { Fields, Value } from './wire';

/** What the database is to work out for a field. A removal is none of that: it is a field of the mask without a value. */
function transformOf(value: unknown): object | undefined {
  // A mark of any other kind gives undefined, so `toWrite` keeps its field in the mask.
  const effect = value instanceof Mark ? (value as Mark).effect : undefined;
  switch (effect?.kind) {
    case 'serverTime':
      return { setToServerValue: 'REQUEST_TIME' };
    case 'increment':
      return { increment: numberValue(effect.by) };
    case 'arrayUnion':
      return { appendMissingElements: { values: effect.elements.map(element => toValue(element, true)) } };
    case 'arrayRemove':
      return { removeAllFromArray: { values: effect.elements.map(element => toValue(element, true)) } };
    default:
      return undefined;
  }
}

/**
 * These have a wire form of their own or, like marks, none. Taken for maps, they would be split
 * into their properties by `leavesOf`.
 */
const notMaps = [Array, Date, GeoPoint, Mark, Uint8Array];
const isMap = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !notMaps.some(type => value instanceof type);

const definedEntries = (data: object): [string, unknown][] => Object.entries(data).filter(([, value]) => value !== undefined);

export function toValue(value: unknown, inArray = false): Value {
  if (value === null) return { nullValue: 'NULL_VALUE' };
  if (typeof value === 'boolean') return { booleanValue: value };
  if (typeof value === 'number') return numberValue(value);
  if (typeof value === 'string') return { stringValue: value };
  // An invalid date passes this line and, not being a map either, ends at the error below.
  if (value instanceof Date && !Number.isNaN(value.getTime())) return { timestampValue: value.toISOString() };
  if (value instanceof GeoPoint) return { geoPointValue: { latitude: value.latitude, longitude: value.longitude } };
  if (value instanceof Uint8Array) return { bytesValue: Buffer.from(value).toString('base64') };
  // An undefined element becomes null, so that those after it keep their positions; in a map, an
  // undefined field is left out instead.
  if (Array.isArray(value)) return { arrayValue: { values: value.map(element => toValue(element ?? null, true)) } };
  if (isMap(value)) return { mapValue: { fields: toFields(value, inArray) } };
  throw invalid(value instanceof Mark ? 'A mark cannot stand inside an array.' : `This ${typeof value} is no value of the database.`);
}

function toFields(data: object, inArray = false): Fields {
  // Outside arrays a mark is dropped here, as `toWrite` expresses it by the mask or a transform.
  // Inside an array neither can point at it, so it stays and makes `toValue` throw.
  const entries = definedEntries(data).filter(([, value]) => inArray || !(value instanceof Mark));
  return Object.fromEntries(entries.map(([name, value]) => [name, toValue(value, inArray)]));
}

/**
 * Not every value survives the way there and back: a reference becomes a plain string, and a Date
 * drops what is finer than a millisecond.
 */
export function fromValue(value: Value): unknown {
  if ('stringValue' in value) return value.stringValue;
  if ('booleanValue' in value) return value.booleanValue;
  if ('mapValue' in value) return fromFields(value.mapValue.fields ?? {});
  if ('arrayValue' in value) return (value.arrayValue.values ?? []).map(fromValue);
  if ('timestampValue' in value) return new Date(value.timestampValue);
  if ('geoPointValue' in value) return new GeoPoint(value.geoPointValue.latitude ?? 0, value.geoPointValue.longitude ?? 0);
  if ('bytesValue' in value) return Buffer.from(value.bytesValue, 'base64');
  if ('referenceValue' in value) return value.referenceValue;
  return numberOf(value) ?? null;
}

export const fromFields = (fields: Fields): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, fromValue(value)]));

/**
 * A path stays in segments until `joinFieldPath`, so a name that itself contains a dot is not
 * mistaken for two.
 */
type Leaf = [segments: string[], value: unknown];

/** All that is not a map with something in it. */
const leavesOf = ([segments, value]: Leaf): Leaf[] =>
  isMap(value) && Object.keys(value).length
    ? definedEntries(value).flatMap(([name, inner]) => leavesOf([[...segments, name], inner]))
    : [[segments, value]];

/**
 * Arrays are not searched, since a mark in one is refused by `toValue` anyway.
 */
const holdsMark = (value: unknown): boolean => value instanceof Mark || (isMap(value) && Object.values(value).some(holdsMark));

/**
 * Puts leaves back into maps: `a`, `b` with 1 and `a`, `c` with 2 give `{ a: { b: 1, c: 2 } }`.
 * Without a prototype, names such as `constructor` or `__proto__` are fields like any other.
 */
function nest(entries: Leaf[]): object {
  const top: Record<string, unknown> = Object.create(null);
  for (const [segments, value] of entries) {
    let map = top;
    for (const name of segments.slice(0, -1)) {
      const inner = map[name];
      // The inner map is copied because it may be the caller's own object, which must not change.
      map = map[name] = Object.assign(Object.create(null), isMap(inner) ? inner : {});
    }
    map[segments.at(-1)!] = value;
  }
  return top;
}

export type WriteKind = 'set' | 'create' | 'merge' | 'update' | 'delete';

/** The write that the SDK would send for this call. */
export function toWrite(kind: WriteKind, name: string, data: object): object {
  if (kind === 'delete') return { delete: name };
  // Dots separate segments in the keys of an update only; the other kinds take `by.name` as one
  // name.
  const entries = definedEntries(data).map(([key, value]): Leaf => [kind === 'update' ? key.split('.') : [key], value]);
  const leaves = kind === 'merge' || holdsMark(data) ? entries.flatMap(leavesOf) : [];
  // An update masks each given field whole, so `{ a: { b: 1 } }` replaces all of `a`, while a
  // merge masks `a.b` and leaves the rest of `a` alone. A removal stays in the mask, but
  // `toFields` drops its value, and that deletes the field.
  const masked = (kind === 'update' ? entries : leaves).filter(([, value]) => !transformOf(value));
  const partial = kind === 'update' || kind === 'merge';
  // An update of `n` by an increment and of `by.name` to "Mia" sends `{ by: { name } }` with the
  // mask `by.name`, and `n` as a transform. Without a mask, as for set and create, the fields are
  // the whole document. An update requires that the document exists, a create that it does not.
  return {
    update: { name, fields: toFields(nest(partial ? masked : entries)) },
    updateMask: partial ? { fieldPaths: masked.map(([segments]) => joinFieldPath(segments)) } : undefined,
    updateTransforms: leaves
      .filter(([, value]) => transformOf(value))
      .map(([segments, value]) => ({ fieldPath: joinFieldPath(segments), ...transformOf(value) })),
    currentDocument: kind === 'update' || kind === 'create' ? { exists: kind === 'update' } : undefined,
  };
}
