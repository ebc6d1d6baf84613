// The hosted service refuses a query for which no index is declared; the local cloud does so only once the collection is large.
// This names such queries while the data are still few.
import { readFileSync } from 'node:fs';
import { describeQuery } from './journal';
import { conditionsOf, isInequality, nameField, type Condition, type Query } from './query';
import type { Filter } from './wire';

type Scope = 'COLLECTION' | 'COLLECTION_GROUP';
type Mode = { order?: 'ASCENDING' | 'DESCENDING'; arrayConfig?: 'CONTAINS' };
type IndexField = { fieldPath: string } & Mode;

interface Index {
  collectionGroup: string;
  queryScope: Scope;
  fields: IndexField[];
}

interface FieldOverride {
  collectionGroup: string;
  fieldPath: string;
  indexes: ({ queryScope: Scope } & Mode)[];
}

export interface IndexFile {
  indexes?: Index[];
  fieldOverrides?: FieldOverride[];
}

const maxAlternatives = 30;
const maxRemembered = 1000;
/** They do not grow with trade, so they may be searched without an index. */
const smallCollections = ['menu', 'item', 'news', 'qna', 'tableTimer', 'tablecall', 'flexgroupcat', 'tempbill', 'kitchenHistory'];

/** A filter as alternatives, each of conditions that all must hold. Each alternative is a search of its own. */
function alternativesOf(filter: Filter | undefined): Condition[][] {
  if (!filter || !('compositeFilter' in filter)) return [conditionsOf(filter)];
  const parts = filter.compositeFilter.filters.map(alternativesOf);
  if (filter.compositeFilter.op === 'OR') return parts.flat().slice(0, maxAlternatives);
  return parts.reduce((all, part) => all.flatMap(left => part.map(right => [...left, ...right])).slice(0, maxAlternatives));
}

/** An index serves a search when it begins with fields that the search fixes, and ends with those it is sorted by. */
function shapeOf(query: Query, conditions: Condition[]) {
  const equalities = conditions.filter(condition => !isInequality(condition) && condition.field.fieldPath !== nameField);
  const hasOneValue = (text: string) => equalities.some(({ field, op }) => field.fieldPath === text && op !== 'IN');
  const sorted = query.order
    .filter(({ field }) => field.text !== nameField && !hasOneValue(field.text))
    .map(({ field, descending }): IndexField => ({ fieldPath: field.text, order: descending ? 'DESCENDING' : 'ASCENDING' }));
  const fixed = [...new Map(equalities.map(({ field, op }) => [field.fieldPath, op]))]
    .filter(([text]) => !sorted.some(({ fieldPath }) => fieldPath === text))
    .map(([fieldPath, op]): IndexField =>
      op.startsWith('ARRAY') ? { fieldPath, arrayConfig: 'CONTAINS' } : { fieldPath, order: 'ASCENDING' },
    );
  return { fixed, sorted };
}

const fixesAlike = (a: IndexField, b: IndexField) => a.fieldPath === b.fieldPath && a.arrayConfig === b.arrayConfig;
const sortsAlike = (a: IndexField, b: IndexField | undefined) => a.fieldPath === b?.fieldPath && a.order === b.order;

/** Several indexes with the same ending can share the fixed fields between them. */
function isServed(fixed: IndexField[], sorted: IndexField[], indexes: IndexField[][]): boolean {
  const beginnings = indexes
    .filter(fields => sorted.every((field, at) => sortsAlike(field, fields[fields.length - sorted.length + at])))
    .map(fields => fields.slice(0, fields.length - sorted.length))
    .filter(fields => fields.every(field => fixed.some(wanted => fixesAlike(wanted, field))));
  return beginnings.length > 0 && fixed.every(wanted => beginnings.flat().some(field => fixesAlike(wanted, field)));
}

/** The file's indexes, those of single fields among them. The documents' names, with which every index ends, are left out. */
export const declaredIndexes = ({ indexes = [], fieldOverrides = [] }: IndexFile): Index[] =>
  [
    ...indexes,
    ...fieldOverrides.flatMap(({ collectionGroup, fieldPath, indexes: modes }) =>
      modes.map(({ queryScope, ...mode }) => ({ collectionGroup, queryScope, fields: [{ fieldPath, ...mode }] })),
    ),
  ].map(index => ({ ...index, fields: index.fields.filter(({ fieldPath }) => fieldPath !== nameField) }));

type Lacking = [list: keyof IndexFile, entry: Index | FieldOverride];

/** An override takes the automatic indexes away unless it names them again. */
function overrideFor(collectionGroup: string, queryScope: Scope, { fieldPath, ...mode }: IndexField): Lacking {
  const kept = (['ASCENDING', 'DESCENDING'] as const).map(order => ({ order, queryScope: 'COLLECTION' as const }));
  const isKept = queryScope === 'COLLECTION' && mode.order;
  return ['fieldOverrides', { collectionGroup, fieldPath, indexes: isKept ? kept : [...kept, { ...mode, queryScope }] }];
}

/** The hosted service has an index on every single field by itself; the local cloud keeps only those that the file names. */
function narrowingEntry(query: Query): Lacking | undefined {
  const { fixed, sorted } = shapeOf(query, conditionsOf(query.structured.where));
  const [field] = [...fixed, ...sorted];
  return field && !smallCollections.includes(query.collectionId) ? overrideFor(query.collectionId, 'COLLECTION', field) : undefined;
}

/** The entry without which the hosted service refuses this query, and the list it belongs in. */
export function lackingEntry(query: Query, file: IndexFile): Lacking | undefined {
  const collectionGroup = query.collectionId;
  const queryScope = query.isGroup ? 'COLLECTION_GROUP' : 'COLLECTION';
  // This runs for every query, so the other collections' entries are left out first.
  const isOwn = (entry: Index | FieldOverride) => entry.collectionGroup === collectionGroup;
  const fieldOverrides = file.fieldOverrides?.filter(isOwn);
  const declared = declaredIndexes({ indexes: file.indexes?.filter(isOwn), fieldOverrides })
    .filter(index => index.queryScope === queryScope)
    .map(({ fields }) => fields);
  const isOverridden = ({ fieldPath }: IndexField) => fieldOverrides?.some(override => override.fieldPath === fieldPath);

  for (const conditions of alternativesOf(query.structured.where)) {
    const { fixed, sorted } = shapeOf(query, conditions);
    const fields = [...fixed, ...sorted];
    // Within one collection every single field has its indexes by itself, unless an override names others.
    const automatic = query.isGroup ? [] : fields.filter(field => !isOverridden(field)).map(field => [field]);
    if (!fields.length || isServed(fixed, sorted, [...declared, ...automatic])) continue;
    if (fields.length > 1) return ['indexes', { collectionGroup, queryScope, fields }];
    return overrideFor(collectionGroup, queryScope, fields[0]);
  }
  return undefined;
}

/** Prints, once each, the entries that the index file lacks for the queries that are run. Without a file nothing is checked. */
export class MissingIndexes {
  readonly declared?: IndexFile;
  /** The words about each missing entry. */
  private readonly messages = new Map<string, string>();

  constructor(path: string | false) {
    if (path) this.declared = JSON.parse(readFileSync(path, 'utf8')) as IndexFile;
  }

  /** `isBlind`: a device or a function asks, and no index of the local cloud narrows the search. */
  check(query: Query, isBlind: boolean) {
    if (!this.declared) return;
    const hostedLacks = lackingEntry(query, this.declared);
    const lacking = hostedLacks ?? (isBlind ? narrowingEntry(query) : undefined);
    if (!lacking || this.messages.size >= maxRemembered) return;
    const entry = JSON.stringify(lacking[1]);
    if (this.messages.has(entry)) return;
    const asked = describeQuery(query).slice(0, 300);
    const who = hostedLacks ? 'The hosted database' : 'Once the collection is large, the local cloud';
    const message = `${who} would refuse: ${asked}\nAdd to "${lacking[0]}" in firestore.indexes.json:\n${entry}`;
    this.messages.set(entry, message);
    console.warn(message);
  }

  /** Gives what was collected, and forgets it. */
  take(): string[] {
    const messages = [...this.messages.values()];
    this.messages.clear();
    return messages;
  }
}
