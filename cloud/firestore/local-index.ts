// The indexes that the local cloud keeps, and the entries that a document has in them.
import { hash } from 'node:crypto';
import { parseFieldPath, valueAt, type FieldPath } from './field-path';
import { extendKey, idPart, MISSING, PART_END, partOf } from './index-key';
import { declaredIndexes, type IndexFile } from './indexes';
import { collectionOf, lastSegment } from './names';
import { elementsOf } from './values';
import type { Fields } from './wire';

export interface IndexedField extends FieldPath {
  /** The document has an entry for each element of this array. */
  byElement: boolean;
}

/** Sorted by its fields and then by the documents' ids, always upwards: it is read in both directions. */
export interface LocalIndex {
  /** Tells it from the others on disk. */
  number: number;
  /** Undefined for the index that every collection has. */
  collectionId?: string;
  fields: IndexedField[];
}

export const idIndex: LocalIndex = { number: 0, fields: [] };

export function localIndexes(file: IndexFile): LocalIndex[] {
  const indexes = declaredIndexes(file).map(({ collectionGroup: collectionId, fields: declared }) => {
    const fields = declared.map(({ fieldPath, arrayConfig }) => ({ ...parseFieldPath(fieldPath), byElement: !!arrayConfig }));
    const number = hash('sha1', JSON.stringify([collectionId, fields]), 'buffer').readUInt32BE() + 1;
    return [number, { number, collectionId, fields }] as const;
  });
  return [idIndex, ...new Map(indexes).values()];
}

export const serves = ({ collectionId }: LocalIndex, collection: string) => !collectionId || collectionId === lastSegment(collection);

/** Those in which the document has entries. */
export function indexesOf(indexes: LocalIndex[], path: string): LocalIndex[] {
  const own = lastSegment(collectionOf(path));
  return indexes.filter(({ collectionId }) => !collectionId || collectionId === own);
}

/** What the keys of one collection begin with. */
export const keyStart = (root: string, collection: string) => hash('sha1', `${root}/${collection}`, 'base64').slice(0, 10) + PART_END;

function partsOf(fields: Fields, field: IndexedField): string[] {
  const value = valueAt(fields, field);
  const values = field.byElement ? elementsOf(value) : value ? [value] : [];
  return values.length ? values.map(partOf) : [MISSING];
}

/** How many entries the elements of its arrays give a document. */
export function elementEntries(indexes: LocalIndex[], path: string, fields: Fields = {}): number {
  const arrays = indexesOf(indexes, path).flatMap(index => index.fields.filter(field => field.byElement));
  return arrays.reduce((sum, field) => sum + elementsOf(valueAt(fields, field)).length, 0);
}

/** A document that lacks a field has an entry too, so an index also serves a query that names only its first fields. */
export function keysOf(index: LocalIndex, root: string, path: string, fields: Fields): Set<string> {
  const parts = [...index.fields.map(field => partsOf(fields, field)), [idPart(lastSegment(path))]];
  const start = [keyStart(root, collectionOf(path))];
  return new Set(parts.reduce((keys, choices) => keys.flatMap(key => choices.map(part => extendKey(key, part))), start));
}
