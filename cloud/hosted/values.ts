// The functions' plain values to those of the Admin SDK, and back.
import { DocumentReference, FieldValue, GeoPoint as StoredPoint, Timestamp } from 'firebase-admin/firestore';
import { GeoPoint, Mark } from '../functions/documents';
import { isObject } from '../input';

function fieldValueOf({ effect }: Mark): FieldValue {
  switch (effect.kind) {
    case 'serverTime':
      return FieldValue.serverTimestamp();
    case 'delete':
      return FieldValue.delete();
    case 'increment':
      return FieldValue.increment(effect.by);
    case 'arrayUnion':
    case 'arrayRemove':
      // Both kinds are named like the static methods of `FieldValue`, so the kind itself picks the
      // method. The elements are converted like any other value, with null for undefined.
      return FieldValue[effect.kind](...effect.elements.map(element => toStored(element ?? null)));
  }
}

/** Anybody can send half of a surrogate pair. The database answers that as if it were away, so it would be tried again and again. */
const wellFormed = (text: string) => text.replace(/\p{Surrogate}/gu, '\ufffd');

/**
 * Fields that are undefined are dropped, so `{ a: 1, b: undefined }` keeps just `a`. Names change
 * only where `rename` is given, as `toStored` does: a name can hold half a surrogate pair as well
 * as a text can.
 */
const mapValues = (data: object, change: (value: unknown) => unknown, rename = (name: string) => name) =>
  Object.fromEntries(Object.entries(data).flatMap(([name, value]) => (value === undefined ? [] : [[rename(name), change(value)]])));

export function toStored(value: unknown): unknown {
  if (typeof value === 'string') return wellFormed(value);
  // Instances of classes have to be recognised before `isObject`, which is true of them too: a
  // mark or a date that got that far would be stored as a map of its fields.
  if (value instanceof Mark) return fieldValueOf(value);
  if (value instanceof GeoPoint) return new StoredPoint(value.latitude, value.longitude);
  if (value instanceof Date || value instanceof Uint8Array) return value;
  // `Array.from` also visits holes, which `map` would skip, so `[1, , 2]` becomes `[1, null, 2]`.
  if (Array.isArray(value)) return Array.from(value, element => toStored(element ?? null));
  return isObject(value) ? mapValues(value, toStored, wellFormed) : value;
}

export function fromStored(value: unknown): unknown {
  // A `Date` counts whole milliseconds, so anything finer in the stored time is lost.
  if (value instanceof Timestamp) return new Date(value.toMillis());
  if (value instanceof StoredPoint) return new GeoPoint(value.latitude, value.longitude);
  // Functions get a reference as its path, a plain text. Given back to `toStored`, it is stored as
  // text and no longer as a reference.
  if (value instanceof DocumentReference) return value.path;
  if (value instanceof Uint8Array) return value;
  if (Array.isArray(value)) return value.map(fromStored);
  return isObject(value) ? mapValues(value, fromStored) : value;
}
