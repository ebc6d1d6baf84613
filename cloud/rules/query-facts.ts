import { parseFieldPath } from '../firestore/field-path';
import type { FieldOperator, Filter } from '../firestore/wire';
import { type Fact, fromWire, type RuleValue, Unknown } from './values';

interface FieldFact extends Fact {
  field: string[];
}

/** The hosted service takes no query with more alternatives than this. */
const mostAlternatives = 30;

/** For `in` and its like, the relation holds with the items of the filter's list. */
const relations: Record<FieldOperator, Fact['relation']> = {
  EQUAL: '==',
  NOT_EQUAL: '!=',
  LESS_THAN: '<',
  LESS_THAN_OR_EQUAL: '<=',
  GREATER_THAN: '>',
  GREATER_THAN_OR_EQUAL: '>=',
  ARRAY_CONTAINS: 'contains',
  IN: '==',
  NOT_IN: '!=',
  ARRAY_CONTAINS_ANY: 'contains',
};

const unaryFacts = {
  IS_NULL: { relation: '==', value: null },
  IS_NAN: { relation: '==', value: NaN },
  IS_NOT_NULL: { relation: '!=', value: null },
  IS_NOT_NAN: { relation: '!=', value: NaN },
} satisfies Record<string, Fact>;

/** What a filter promises of a document's fields, once for each way in which a document can pass it. Never empty. */
export function possibleDocuments(filter: Filter | undefined): Unknown[] {
  return (filter ? alternatives(filter) : [[]]).map(facts => {
    const document = new Unknown();
    for (const fact of facts) fact.field.reduce(fieldOf, document).facts.push(fact);
    return document;
  });
}

function fieldOf(map: Unknown, name: string) {
  const field = map.fields.get(name) ?? new Unknown();
  map.fields.set(name, field);
  return field;
}

/** A filter without alternatives, or with too many to go through, is taken to promise nothing. */
function alternatives(filter: Filter): FieldFact[][] {
  return manageable('compositeFilter' in filter ? combined(filter.compositeFilter) : ofOneField(filter));
}

const manageable = (found: FieldFact[][]) => (found.length && found.length <= mostAlternatives ? found : [[]]);

function combined({ op, filters }: { op: 'AND' | 'OR'; filters: Filter[] }) {
  if (op === 'OR') return filters.flatMap(alternatives);
  return filters.map(alternatives).reduce((all, next) => manageable(all.flatMap(facts => next.map(more => [...facts, ...more]))), [[]]);
}

function ofOneField(filter: Exclude<Filter, { compositeFilter: unknown }>): FieldFact[][] {
  if ('unaryFilter' in filter) {
    const { field, op } = filter.unaryFilter;
    return [[{ field: parseFieldPath(field.fieldPath).segments, ...unaryFacts[op] }]];
  }
  const { field, op, value } = filter.fieldFilter;
  const fact = (operand: RuleValue) => ({ field: parseFieldPath(field.fieldPath).segments, relation: relations[op], value: operand });
  const operand = fromWire(value);
  const items = Array.isArray(operand) ? operand : [];
  if (op === 'IN' || op === 'ARRAY_CONTAINS_ANY') return items.map(item => [fact(item)]);
  return [op === 'NOT_IN' ? items.map(fact) : [fact(operand)]];
}
