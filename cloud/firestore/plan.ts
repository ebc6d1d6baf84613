// Which entries of an index a query has to look at. A plan may take in too much, never too little: the query itself decides.
import { BEYOND, idPart, isExact, partOf, PRESENT, typeMark } from './index-key';
import { keyStart, type IndexedField, type LocalIndex } from './local-index';
import { collectionOf, lastSegment } from './names';
import { nameField, type Condition, type SortOrder, type Query } from './query';
import { elementsOf } from './values';
import type { Cursor, Filter, Value } from './wire';

/** The keys from `from` up to, but without, `to`. */
export interface KeyRange {
  from: string;
  to: string;
}

export interface Plan {
  index: LocalIndex;
  collection: string;
  ranges: KeyRange[];
  backwards: boolean;
  /** Within a range, entries come in the query's order as far as they differ in this many leading parts of their keys. */
  orderedParts: number;
  /** How many of the query's conditions narrow it. */
  conditionsUsed: number;
  /** It yields the documents in exactly the query's order. */
  isOrdered: boolean;
}

const maxRanges = 900;
const idField: IndexedField = { text: nameField, segments: [], byElement: false };

/** The conditions that every result meets; alternatives narrow nothing. */
function requiredBy(filter: Filter | undefined): Condition[] {
  if (!filter) return [];
  if (!('compositeFilter' in filter)) return ['fieldFilter' in filter ? filter.fieldFilter : filter.unaryFilter];
  return filter.compositeFilter.op === 'AND' ? filter.compositeFilter.filters.flatMap(requiredBy) : [];
}

/** The values of which the field must have, or hold, one. */
function choicesOf(condition: Condition, { byElement }: IndexedField): Value[] | undefined {
  if ('value' in condition) {
    if (condition.op === (byElement ? 'ARRAY_CONTAINS' : 'EQUAL')) return [condition.value];
    return condition.op === (byElement ? 'ARRAY_CONTAINS_ANY' : 'IN') ? elementsOf(condition.value) : undefined;
  }
  if (byElement) return undefined;
  return condition.op === 'IS_NULL' ? [{ nullValue: null }] : condition.op === 'IS_NAN' ? [{ doubleValue: 'NaN' }] : undefined;
}

const before = (key: string, itself: boolean) => (itself || !isExact(key) ? key : key + BEYOND);
const behind = (key: string, itself: boolean) => (itself || !isExact(key) ? key + BEYOND : key);

const overlap = (ranges: Partial<KeyRange>[]): KeyRange => ({
  from: ranges.reduce((latest, { from = '' }) => (from > latest ? from : latest), ''),
  to: ranges.reduce((earliest, { to = BEYOND }) => (to < earliest ? to : earliest), BEYOND),
});

class Planner {
  private readonly conditions: Condition[];
  /** The index's fields that are not fixed by an equality. */
  private readonly open: IndexedField[];
  private readonly fixed: IndexedField[] = [];
  private prefixes: string[];

  constructor(
    private readonly query: Query,
    private readonly collection: string,
    private readonly index: LocalIndex,
  ) {
    this.conditions = requiredBy(query.structured.where);
    this.open = [...index.fields, idField];
    this.prefixes = [keyStart(query.root, collection)];
  }

  plan(): Plan {
    while (this.open.length && this.fix(this.open[0])) this.fixed.push(this.open.shift()!);
    const order = this.query.order.filter(({ field }) => !this.fixed.some(({ text, byElement }) => text === field.text && !byElement));
    const followed = this.followedOf(order);
    const backwards = followed[0]?.descending ?? false;
    const comparisons = this.comparisons();
    const { startAt, endAt } = this.query.structured;
    // A cursor's values are those of the query's first orders.
    const bounded = followed.filter((one, at) => one === this.query.order[at]);
    const { from, to } = overlap([
      ...comparisons,
      { from: followed.length ? PRESENT : '' },
      this.cursorBound(startAt, bounded, backwards ? 'to' : 'from', !!startAt?.before),
      this.cursorBound(endAt, bounded, backwards ? 'from' : 'to', !endAt?.before),
    ]);
    return {
      index: this.index,
      collection: this.collection,
      ranges: this.prefixes.map(prefix => ({ from: prefix + from, to: prefix + to })),
      backwards,
      orderedParts: 1 + this.fixed.length + followed.length,
      conditionsUsed: this.fixed.length + comparisons.length,
      isOrdered: followed.length === order.length,
    };
  }

  private fix(field: IndexedField): boolean {
    const parts = this.conditionsOn(field)
      .map(condition => choicesOf(condition, field)?.map(value => this.partFor(field.text, value)))
      .find(choices => choices?.every(part => part !== undefined));
    if (!parts || parts.length * this.prefixes.length > maxRanges) return false;
    this.prefixes = [...new Set(this.prefixes.flatMap(prefix => parts.map(part => prefix + part)))];
    // A key ends with its first part that is not exact.
    if (!this.prefixes.every(isExact)) this.open.length = 1;
    return true;
  }

  /** As much of the order as the open fields follow, in one direction. */
  private followedOf(order: SortOrder[]): SortOrder[] {
    const end = order.findIndex(
      ({ field, descending }, at) => field.text !== this.open[at]?.text || this.open[at].byElement || descending !== order[0].descending,
    );
    return end < 0 ? order : order.slice(0, end);
  }

  /** What "less than" and "greater than" leave of the first open field. They find values of their own type only. */
  private comparisons(): KeyRange[] {
    const [field] = this.open;
    if (!field || field.byElement) return [];
    return this.conditionsOn(field).flatMap(condition => {
      if (!('value' in condition) || !/^(LESS|GREATER)/.test(condition.op)) return [];
      const part = this.partFor(field.text, condition.value);
      if (part === undefined) return [];
      const type = field === idField ? part[0] : typeMark(condition.value);
      const orEqual = condition.op.endsWith('EQUAL');
      return condition.op.startsWith('LESS')
        ? { from: type, to: behind(part, orEqual) }
        : { from: before(part, orEqual), to: type + BEYOND };
    });
  }

  private cursorBound(cursor: Cursor | undefined, orders: SortOrder[], side: keyof KeyRange, takesEquals: boolean): Partial<KeyRange> {
    let key = '';
    let used = 0;
    for (const value of cursor?.values.slice(0, orders.length) ?? []) {
      const part = this.partFor(orders[used].field.text, value);
      if (part === undefined || (key && !isExact(key))) break;
      key += part;
      used++;
    }
    if (!key) return {};
    return { [side]: (side === 'from' ? before : behind)(key, takesEquals || used < cursor!.values.length) };
  }

  private conditionsOn({ text }: IndexedField) {
    return this.conditions.filter(({ field }) => field.fieldPath === text);
  }

  /** Undefined for a name that is not of this collection. */
  private partFor(field: string, value: Value): string | undefined {
    if (field !== nameField) return partOf(value);
    const isOwn = 'referenceValue' in value && collectionOf(value.referenceValue) === `${this.query.root}/${this.collection}`;
    return isOwn ? idPart(lastSegment(value.referenceValue)) : undefined;
  }
}

/** The ways through these indexes, the most promising first. */
export function plansFor(query: Query, collection: string, indexes: LocalIndex[]): Plan[] {
  return indexes
    .map(index => new Planner(query, collection, index).plan())
    .filter(({ index, conditionsUsed, orderedParts }) => !index.fields.length || conditionsUsed > 0 || orderedParts > 1)
    .sort((a, b) => b.conditionsUsed - a.conditionsUsed || Number(b.isOrdered) - Number(a.isOrdered) || b.orderedParts - a.orderedParts);
}

/** The plan reads its whole collection to find a few documents, or to sort it. */
export function isBlind({ conditionsUsed, orderedParts }: Plan, { structured, limit }: Query): boolean {
  return conditionsUsed === 0 && (!!structured.where || (limit !== undefined && orderedParts === 1));
}
