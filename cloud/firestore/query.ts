import { parseFieldPath, type FieldPath } from './field-path';
import { collectionOf, lastSegment } from './names';
import { comparePaths, compareValues, elementsOf, equalValues, isNotANumber, isNull, rankOf } from './values';
import type { Cursor, FieldOperator, Filter, StructuredQuery, Value } from './wire';

/** As much of a document as a query needs. */
export interface Row {
  readonly path: string;
  valueAt(field: FieldPath): Value | undefined;
}

export interface SortOrder {
  field: FieldPath;
  descending: boolean;
}

/** A filter on one field. */
export type Condition = Extract<Filter, { fieldFilter: unknown }>['fieldFilter'] | Extract<Filter, { unaryFilter: unknown }>['unaryFilter'];

/** The field that stands for a document's own name. */
export const nameField = '__name__';

export function conditionsOf(filter: Filter | undefined): Condition[] {
  if (!filter) return [];
  if ('compositeFilter' in filter) return filter.compositeFilter.filters.flatMap(conditionsOf);
  return ['fieldFilter' in filter ? filter.fieldFilter : filter.unaryFilter];
}

export const isInequality = ({ op }: Condition) => /LESS|GREATER|NOT/.test(op);

const ranged = (accepts: (order: number) => boolean) => (value: Value, operand: Value) =>
  rankOf(value) === rankOf(operand) && !isNotANumber(value) && !isNotANumber(operand) && accepts(compareValues(value, operand));
const isAmong = (value: Value, list: Value) =>
  !isNull(value) && !isNotANumber(value) && elementsOf(list).some(element => equalValues(element, value));

const fieldTests: Record<FieldOperator, (value: Value, operand: Value) => boolean> = {
  EQUAL: equalValues,
  NOT_EQUAL: (value, operand) => !isNull(value) && !equalValues(value, operand),
  LESS_THAN: ranged(order => order < 0),
  LESS_THAN_OR_EQUAL: ranged(order => order <= 0),
  GREATER_THAN: ranged(order => order > 0),
  GREATER_THAN_OR_EQUAL: ranged(order => order >= 0),
  IN: isAmong,
  NOT_IN: (value, list) => !isNull(value) && !elementsOf(list).some(element => isNull(element) || equalValues(element, value)),
  ARRAY_CONTAINS: (value, operand) => isAmong(operand, value),
  ARRAY_CONTAINS_ANY: (value, list) => elementsOf(value).some(element => isAmong(element, list)),
};

const unaryTests = {
  IS_NULL: isNull,
  IS_NAN: isNotANumber,
  IS_NOT_NULL: (value: Value) => !isNull(value),
  IS_NOT_NAN: (value: Value) => !isNull(value) && !isNotANumber(value),
};

export const fieldOperators = Object.keys(fieldTests) as FieldOperator[];
export const unaryOperators = Object.keys(unaryTests) as (keyof typeof unaryTests)[];

/** The orders asked for, then the fields with inequalities, then the name; the added ones follow the last direction asked for. */
function fullOrder({ where, orderBy = [] }: StructuredQuery): SortOrder[] {
  const asked = orderBy.map(({ field, direction }) => ({ field: parseFieldPath(field.fieldPath), descending: direction === 'DESCENDING' }));
  const unequal = conditionsOf(where)
    .filter(isInequality)
    .map(({ field }) => field.fieldPath)
    .filter(text => text !== nameField);
  const added = [...new Set([...unequal.sort(), nameField])].filter(text => !asked.some(({ field }) => field.text === text));
  return [...asked, ...added.map(text => ({ field: parseFieldPath(text), descending: asked.at(-1)?.descending ?? false }))];
}

export class Query {
  readonly collectionId: string;
  /** Over all collections of that name below the parent. */
  readonly isGroup: boolean;
  /** The collection's path; for a group, that of the collection directly below the parent. */
  readonly collection: string;
  readonly limit?: number;
  readonly order: SortOrder[];
  private readonly passes: (row: Row) => boolean;

  constructor(
    readonly root: string,
    /** The path of the document above the collection, or empty. */
    readonly parent: string,
    readonly structured: StructuredQuery,
  ) {
    const { from, where, limit } = structured;
    this.collectionId = from[0].collectionId;
    this.isGroup = from[0].allDescendants ?? false;
    this.collection = parent ? `${parent}/${this.collectionId}` : this.collectionId;
    this.limit = limit;
    this.order = fullOrder(structured);
    this.passes = where ? this.compile(where) : () => true;
  }

  searches(collection: string): boolean {
    if (!this.isGroup) return collection === this.collection;
    return lastSegment(collection) === this.collectionId && (!this.parent || collection.startsWith(`${this.parent}/`));
  }

  covers(path: string): boolean {
    return this.searches(collectionOf(path));
  }

  /** For a row that it covers; the limit is not looked at. */
  matches(row: Row): boolean {
    const { startAt, endAt } = this.structured;
    return (
      this.passes(row) &&
      this.order.every(({ field }) => this.read(row, field)) &&
      (!startAt || this.isPast(row, startAt)) &&
      (!endAt || !this.isPast(row, endAt))
    );
  }

  compare(a: Row, b: Row): number {
    for (const { field, descending } of this.order) {
      const order = field.text === nameField ? comparePaths(a.path, b.path) : compareValues(a.valueAt(field)!, b.valueAt(field)!);
      if (order) return descending ? -order : order;
    }
    return 0;
  }

  /** Puts matching rows in order and cuts them at the limit. */
  window<T extends Row>(rows: T[]): T[] {
    return rows.sort((a, b) => this.compare(a, b)).slice(0, this.limit);
  }

  /** A cursor lies just before the rows that equal it, or just after them. */
  private isPast(row: Row, { values, before = false }: Cursor): boolean {
    for (const [at, value] of values.entries()) {
      const { field, descending } = this.order[at];
      const order = compareValues(this.read(row, field)!, value);
      if (order) return order > 0 !== descending;
    }
    return before;
  }

  private read(row: Row, field: FieldPath): Value | undefined {
    return field.text === nameField ? { referenceValue: `${this.root}/${row.path}` } : row.valueAt(field);
  }

  private compile(filter: Filter): (row: Row) => boolean {
    if ('compositeFilter' in filter) {
      // The shortest first: a live query meets every change of its collection, and a comparison with long lists takes a while.
      const parts = filter.compositeFilter.filters
        .map(part => ({ passes: this.compile(part), length: JSON.stringify(part).length }))
        .sort((a, b) => a.length - b.length)
        .map(({ passes }) => passes);
      return filter.compositeFilter.op === 'AND' ? row => parts.every(part => part(row)) : row => parts.some(part => part(row));
    }
    const [condition] = conditionsOf(filter);
    const field = parseFieldPath(condition.field.fieldPath);
    const test = 'value' in condition ? (value: Value) => fieldTests[condition.op](value, condition.value) : unaryTests[condition.op];
    return row => {
      const value = this.read(row, field);
      return value !== undefined && test(value);
    };
  }
}
