import { invalid } from '../errors';
import { isObject } from '../input';
import { parseFieldPath } from './field-path';
import { parseCollectionId, parseDocumentName } from './names';
import { conditionsOf, fieldOperators, isInequality, nameField, Query, unaryOperators } from './query';
import { asList, asObject, asOneOf, parseValue } from './value-parser';
import { elementsOf } from './values';
import type { Cursor, FieldOperator, Filter, Value } from './wire';

const maxConditions = 100;
const maxAlternatives = 30;
const listLimits: Partial<Record<FieldOperator, number>> = { IN: 30, ARRAY_CONTAINS_ANY: 30, NOT_IN: 10 };

export const parseFieldReference = (input: unknown) => ({ fieldPath: parseFieldPath(asObject(input, 'A field')['fieldPath']).text });

function parseOperand(operator: FieldOperator, input: unknown): Value {
  const limit = listLimits[operator];
  if (!limit) return parseValue(input);
  const list = asObject(asObject(input, 'A value')['arrayValue'], `The array of ${operator}`);
  const values = asList(list['values'], `The values of ${operator}`, limit).map(value => parseValue(value));
  if (!values.length) throw invalid(`${operator} needs at least one value.`);
  return { arrayValue: { values } };
}

function parseFilter(input: unknown, depth = 1): Filter {
  if (depth > 20) throw invalid('The filters are nested too deep.');
  const { fieldFilter, unaryFilter, compositeFilter } = asObject(input, 'A filter');
  const { field, op, value, filters } = asObject(fieldFilter ?? unaryFilter ?? compositeFilter, 'A filter');
  if (fieldFilter) {
    const operator = asOneOf(op, fieldOperators, 'An operator');
    return { fieldFilter: { field: parseFieldReference(field), op: operator, value: parseOperand(operator, value) } };
  }
  if (unaryFilter) return { unaryFilter: { field: parseFieldReference(field), op: asOneOf(op, unaryOperators, 'An operator') } };
  const parts = asList(filters, 'The filters of a query', maxConditions).map(part => parseFilter(part, depth + 1));
  if (!parts.length) throw invalid('A composite filter needs at least one filter.');
  return { compositeFilter: { op: asOneOf(op, ['AND', 'OR'], 'An operator'), filters: parts } };
}

function parseOrder(input: unknown) {
  const { field, direction = 'ASCENDING' } = asObject(input, 'An order');
  return { field: parseFieldReference(field), direction: asOneOf(direction, ['ASCENDING', 'DESCENDING'], 'A direction') };
}

function parseCursor(input: unknown): Cursor | undefined {
  if (input === undefined) return undefined;
  const { values, before } = asObject(input, 'A cursor');
  return { values: asList(values, 'The values of a cursor').map(value => parseValue(value)), before: before === true };
}

function parseLimit(input: unknown): number | undefined {
  const limit = isObject(input) ? input['value'] : input;
  if (limit === undefined) return undefined;
  if (typeof limit !== 'number' || !Number.isInteger(limit) || limit < 0) throw invalid('A limit must be a whole number from 0 up.');
  return limit;
}

/** What the hosted service refuses to ask about a document's id. */
function checkUseOfName({ structured: { where }, order }: Query) {
  const conditions = conditionsOf(where);
  const onName = conditions.filter(({ field }) => field.fieldPath === nameField);
  for (const condition of onName) {
    if (!('value' in condition) || condition.op.startsWith('ARRAY'))
      throw invalid(`A document's name cannot be tested with ${condition.op}.`);
    const operands = condition.op in listLimits ? elementsOf(condition.value) : [condition.value];
    if (!operands.every(value => 'referenceValue' in value)) throw invalid("A document's name can be compared only with another.");
  }
  if (onName.length && !onName.some(isInequality) && conditions.some(isInequality)) {
    throw invalid("A query that fixes the document's name cannot have an inequality on another field.");
  }
  if (order.at(-1)!.field.text !== nameField) throw invalid("No order and no inequality can follow the order by the document's name.");
  if (onName.length === conditions.length && order.length === 1 && order[0].descending)
    throw invalid('A collection cannot be read by falling names.');
}

function countAlternatives(filter: Filter): number {
  if ('unaryFilter' in filter) return 1;
  if ('fieldFilter' in filter)
    return ['IN', 'ARRAY_CONTAINS_ANY'].includes(filter.fieldFilter.op) ? elementsOf(filter.fieldFilter.value).length : 1;
  const { op, filters } = filter.compositeFilter;
  return filters.map(countAlternatives).reduce((all, count) => (op === 'OR' ? all + count : all * count));
}

/** Bounds the comparisons with one document. The hosted service takes no more either. */
function checkEffort(filter: Filter) {
  if (countAlternatives(filter) > maxAlternatives) throw invalid(`A query may have ${maxAlternatives} alternatives at most.`);
  const sought = conditionsOf(filter).flatMap(condition =>
    condition.op === 'ARRAY_CONTAINS_ANY' ? elementsOf(condition.value) : condition.op === 'ARRAY_CONTAINS' ? [condition.value] : [],
  );
  if (sought.length > maxAlternatives) throw invalid(`A query may look for ${maxAlternatives} elements of arrays at most.`);
}

export function parseQuery(root: string, parentName: unknown, input: unknown): Query {
  const { from, where, orderBy, startAt, endAt, limit, ...others } = asObject(input, 'A query');
  if (Object.keys(others).length) throw invalid('A query may have from, where, orderBy, startAt, endAt and limit only.');
  const { collectionId, allDescendants } = asObject(asList(from, 'The collections of a query', 1)[0], 'The collection of a query');
  const filter = where === undefined ? undefined : parseFilter(where);
  if (conditionsOf(filter).length > maxConditions) throw invalid(`The filters of a query may be at most ${maxConditions}.`);
  if (filter) checkEffort(filter);
  const cursors = { startAt: parseCursor(startAt), endAt: parseCursor(endAt) };
  const query = new Query(root, parentName === root ? '' : parseDocumentName(root, parentName), {
    from: [{ collectionId: parseCollectionId(collectionId), allDescendants: allDescendants === true }],
    where: filter,
    orderBy: asList(orderBy, 'The orders of a query', maxConditions).map(parseOrder),
    limit: parseLimit(limit),
    ...cursors,
  });
  if (Object.values(cursors).some(cursor => cursor && cursor.values.length > query.order.length)) {
    throw invalid('A cursor has more values than the query has orders.');
  }
  checkUseOfName(query);
  return query;
}
