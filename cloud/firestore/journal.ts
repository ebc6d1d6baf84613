import { fromValue } from './plain';
import { nameField, type Query } from './query';
import type { Filter } from './wire';

export interface Origin {
  project: string;
  /** The app's id, the kind of device and its address. */
  client: string;
  uid?: string;
}

interface JournalWrite extends Origin {
  time: Date;
  paths: string[];
  /** The field paths that the commit names, over all its documents. */
  fields: string[];
  refused: boolean;
}

interface LiveQuery extends Origin {
  /** A document's path, or a text such as `order where shopkey == "cafe1" order by date desc limit 5`. */
  description: string;
}

const keptWrites = 2000;
const keptNames = 200;
/** Longer ones are none of the app's, and thousands of them would fill the memory. */
const longestName = 150;
const kept = (names: string[]) => names.filter(({ length }) => length <= longestName).slice(0, keptNames);

/** What clients did lately and what they follow now, for the control page and for tests. */
export class Journal {
  private readonly written: JournalWrite[] = [];
  private readonly open = new Set<LiveQuery>();

  /** Oldest first. */
  writes(project: string): JournalWrite[] {
    return this.written.filter(entry => entry.project === project);
  }

  liveQueries(project: string): LiveQuery[] {
    return [...this.open].filter(entry => entry.project === project);
  }

  noteWrite(entry: JournalWrite) {
    this.written.push({ ...entry, paths: kept(entry.paths), fields: kept(entry.fields) });
    if (this.written.length > keptWrites) this.written.shift();
  }

  /** Returns what strikes it out again. */
  noteLiveQuery(entry: LiveQuery): () => void {
    this.open.add(entry);
    return () => this.open.delete(entry);
  }
}

const signs: Record<string, string> = {
  EQUAL: '==',
  NOT_EQUAL: '!=',
  LESS_THAN: '<',
  LESS_THAN_OR_EQUAL: '<=',
  GREATER_THAN: '>',
  GREATER_THAN_OR_EQUAL: '>=',
  IS_NULL: '== null',
  IS_NOT_NULL: '!= null',
};
const signOf = (operator: string) => signs[operator] ?? operator.toLowerCase().replaceAll('_', '-');

function describeFilter(filter: Filter): string {
  if ('unaryFilter' in filter) return `${filter.unaryFilter.field.fieldPath} ${signOf(filter.unaryFilter.op)}`;
  if ('fieldFilter' in filter) {
    const { field, op, value } = filter.fieldFilter;
    return `${field.fieldPath} ${signOf(op)} ${JSON.stringify(fromValue(value))}`;
  }
  const { op, filters } = filter.compositeFilter;
  return filters.map(part => ('compositeFilter' in part ? `(${describeFilter(part)})` : describeFilter(part))).join(` ${signOf(op)} `);
}

export function describeQuery({ collection, isGroup, order, limit, structured: { where } }: Query): string {
  const orders = order
    .filter(({ field }) => field.text !== nameField)
    .map(({ field, descending }) => field.text + (descending ? ' desc' : ''));
  return [
    isGroup ? `every ${collection}` : collection,
    where && `where ${describeFilter(where)}`,
    orders.length && `order by ${orders.join(', ')}`,
    limit && `limit ${limit}`,
  ]
    .filter(Boolean)
    .join(' ');
}
