import { invalid } from '../errors';
import { turnOf } from '../turns';
import type { Client } from './client';
import { parseFieldPath, type FieldPath } from './field-path';
import type { Query } from './query';
import { parseFieldReference } from './query-parser';
import { asList, asObject, asOneOf } from './value-parser';
import { doubleValue, fitsInteger, numberOf } from './values';
import type { Fields, Value } from './wire';

type Aggregation = { alias: string; kind: 'count' | 'sum' | 'avg'; field?: FieldPath };

export function parseAggregations(input: unknown): Aggregation[] {
  return asList(input, 'The aggregations of a query', 5).map(entry => {
    const { alias, ...operation } = asObject(entry, 'An aggregation');
    if (typeof alias !== 'string') throw invalid('An aggregation needs an alias.');
    const kind = asOneOf(Object.keys(operation).join(), ['count', 'sum', 'avg'], 'An aggregation');
    if (kind === 'count') return { alias, kind };
    return { alias, kind, field: parseFieldPath(parseFieldReference(asObject(operation[kind], 'An aggregation')['field']).fieldPath) };
  });
}

const total = (numbers: Value[]) => numbers.reduce((sum, value) => sum + numberOf(value)!, 0);
const average = (numbers: Value[]): Value => (numbers.length ? doubleValue(total(numbers) / numbers.length) : { nullValue: 'NULL_VALUE' });

function sum(numbers: Value[]): Value {
  const whole = numbers.every(value => 'integerValue' in value)
    ? numbers.reduce((all, value) => all + BigInt(value.integerValue), 0n)
    : undefined;
  return whole !== undefined && fitsInteger(whole) ? { integerValue: String(whole) } : doubleValue(total(numbers));
}

/** Of what is no number, it only matters that it is there: thousands of long texts would fill the memory. */
const countable = (value?: Value): Value | undefined => (value && numberOf(value) === undefined ? { nullValue: 'NULL_VALUE' } : value);

/** A document that lacks one of the fields counts for none of the aggregations; values that are no numbers are left out. */
export async function aggregate(client: Client, query: Query, aggregations: Aggregation[]): Promise<Fields> {
  const found = new Map<string, (Value | undefined)[]>();
  const search = client.search(query);
  for (const { documents } of query.limit === undefined ? search.slices() : [{ documents: search.all() }]) {
    for (const document of documents)
      found.set(
        document.path,
        aggregations.map(({ field }) => field && countable(document.valueAt(field))),
      );
    await turnOf(client.sender.countedAs);
  }
  const rows = [...found.values()].filter(values => aggregations.every(({ field }, at) => !field || values[at]));
  const results = aggregations.map(({ alias, kind }, at): [string, Value] => {
    if (kind === 'count') return [alias, { integerValue: String(rows.length) }];
    const numbers = rows.flatMap(values => (numberOf(values[at]) === undefined ? [] : values[at]!));
    return [alias, kind === 'sum' ? sum(numbers) : average(numbers)];
  });
  return Object.fromEntries(results);
}
