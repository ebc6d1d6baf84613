// What one write makes of a document's fields.
import { Draft, valueAt } from './field-path';
import { toTimestamp, type Micros } from './time';
import { compareValues, doubleValue, elementsOf, fitsInteger, identityOf, isNotANumber, numberOf } from './values';
import type { Fields, Value } from './wire';
import type { Transform, Update } from './write-parser';

function add(a: Value, b: Value): Value {
  if (!('integerValue' in a && 'integerValue' in b)) return doubleValue(numberOf(a)! + numberOf(b)!);
  const sum = BigInt(a.integerValue) + BigInt(b.integerValue);
  return { integerValue: String(fitsInteger(sum) ? sum : sum > 0n ? 2n ** 63n - 1n : -(2n ** 63n)) };
}

function transformed(old: Value | undefined, transform: Transform, time: Micros): Value {
  if (transform.kind === 'setToServerValue') return { timestampValue: toTimestamp(time) };
  if ('operand' in transform) {
    const { kind, operand } = transform;
    if (!old || numberOf(old) === undefined || isNotANumber(operand)) return operand;
    if (kind === 'increment') return add(old, operand);
    return !isNotANumber(old) && compareValues(operand, old) * (kind === 'maximum' ? 1 : -1) > 0 ? operand : old;
  }
  if (transform.kind === 'removeAllFromArray') {
    const unwanted = new Set(transform.elements.map(identityOf));
    return { arrayValue: { values: elementsOf(old).filter(element => !unwanted.has(identityOf(element))) } };
  }
  const present = new Set(elementsOf(old).map(identityOf));
  const missing = transform.elements.filter(element => !present.has(identityOf(element)) && present.add(identityOf(element)));
  return { arrayValue: { values: [...elementsOf(old), ...missing] } };
}

/** Of documents that are longer, all is stored anew by a small change too, which takes long. */
const SMALL = 2 ** 15;

/** About how many characters of JSON an update has to go through, given those of the old document. */
export const effortOf = (old: number, update: Update) =>
  (old + Math.max(old - SMALL, JSON.stringify(update).length)) *
  (1 + update.transforms.filter(transform => 'elements' in transform).length);

/** Leaves its arguments as they are. */
export function applyUpdate(old: Fields | undefined, { fields: given, mask, transforms }: Update, time: Micros) {
  const draft = new Draft(mask ? old : given);
  for (const field of mask ?? []) draft.put(field, valueAt(given, field));
  const transformResults = transforms.map((transform): Value => {
    const value = transformed(valueAt(draft.fields, transform.field), transform, time);
    draft.put(transform.field, value);
    return 'arrayValue' in value ? { nullValue: 'NULL_VALUE' } : value;
  });
  return { fields: draft.fields, transformResults };
}
