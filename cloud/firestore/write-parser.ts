/*
 * Turns the untyped body of a commit into typed writes. `parseWrites` sends each entry through
 * `parseWrite`, which finds the kind, reads the precondition and, for an update, passes its
 * transforms on to `parseTransform`. No document is read or changed here: an error thrown for one
 * entry ends the parsing of the whole list.
 */
import { invalid } from '../errors';
import { parseFieldPath, type FieldPath } from './field-path';
import { parseDocumentName } from './names';
import { parseTimestamp } from './time';
import { asList, asObject, asOneOf, parseElements, parseFields, parseValue } from './value-parser';
import { numberOf } from './values';
import type { Fields, Value } from './wire';

export type Transform = { field: FieldPath } & (
  | { kind: 'setToServerValue' }
  | { kind: 'increment' | 'minimum' | 'maximum'; operand: Value }
  | { kind: 'appendMissingElements' | 'removeAllFromArray'; elements: Value[] }
);

export interface Update {
  kind: 'update';
  fields: Fields;
  /** The fields to set or, where `fields` lacks them, to remove. Without a mask the document is replaced. */
  mask?: FieldPath[];
  transforms: Transform[];
}

export type Write = { path: string; exists?: boolean; updateTime?: string } & (Update | { kind: 'delete' | 'verify' });

const transformKinds = ['setToServerValue', 'increment', 'minimum', 'maximum', 'appendMissingElements', 'removeAllFromArray'] as const;

function parseTransform(input: unknown): Transform {
  const { fieldPath, ...operation } = asObject(input, 'A transform');
  const field = parseFieldPath(fieldPath);
  // The keys beside `fieldPath` are joined by commas, so two operations give "increment,maximum",
  // which matches no kind. Exactly one must be there.
  const kind = asOneOf(Object.keys(operation).join(), transformKinds, 'A transform');
  if (kind === 'setToServerValue') {
    asOneOf(operation[kind], ['REQUEST_TIME'], 'A server value');
    return { field, kind };
  }
  if (kind === 'appendMissingElements' || kind === 'removeAllFromArray') {
    // Elements lie one level below their field: for `detail.tags`, with two segments, 3 is passed
    // on.
    return { field, kind, elements: parseElements(operation[kind], field.segments.length + 1) };
  }
  const operand = parseValue(operation[kind]);
  // Compared with undefined, so that an operand of 0 passes.
  if (numberOf(operand) === undefined) throw invalid(`"${kind}" needs a number.`);
  return { field, kind, operand };
}

function parsePrecondition(input: unknown) {
  const { exists, updateTime } = asObject(input ?? {}, 'A precondition');
  if (exists !== undefined && typeof exists !== 'boolean') throw invalid('"exists" must be true or false.');
  return { exists, updateTime: updateTime === undefined ? undefined : parseTimestamp(updateTime) };
}

function parseWrite(root: string, input: unknown): Write {
  const write = asObject(input, 'A write');
  const kinds = ['update', 'delete', 'verify'] as const;
  // Only known kinds are looked for, so `currentDocument` does not disturb, while `update` beside
  // `delete` gives "update,delete" and matches none.
  const kind = asOneOf(kinds.filter(name => name in write).join(), kinds, 'A write');
  const precondition = parsePrecondition(write['currentDocument']);
  if (kind !== 'update') return { kind, path: parseDocumentName(root, write[kind]), ...precondition };
  const { name, fields } = asObject(write[kind], 'A document');
  const { updateMask, updateTransforms } = write;
  // A missing mask has to stay undefined. An empty list would mean that no field changes, not that
  // the document is replaced.
  return {
    kind,
    path: parseDocumentName(root, name),
    fields: parseFields(fields),
    mask: updateMask ? asList(asObject(updateMask, 'A mask')['fieldPaths'], 'The paths of a mask', 20_000).map(parseFieldPath) : undefined,
    transforms: asList(updateTransforms, 'The transforms of a write', 500).map(parseTransform),
    ...precondition,
  };
}

export const parseWrites = (root: string, input: unknown): Write[] =>
  asList(input, 'The writes of a commit', 10_000).map(write => parseWrite(root, write));
