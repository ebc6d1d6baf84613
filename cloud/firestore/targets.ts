// What a client follows on a Listen stream, and how a commit changes it.
import { invalid } from '../errors';
import { pageCharacters } from './archive';
import type { Client } from './client';
import { describeQuery } from './journal';
import { parseDocumentName } from './names';
import type { Query, Row } from './query';
import { parseQuery } from './query-parser';
import type { Slice } from './search';
import type { Change, StoredDocument } from './store';
import { asList, asObject } from './value-parser';

export interface Difference {
  /** New in the result, or changed. */
  present: StoredDocument[];
  gone: Change[];
}

export interface Target {
  /** The path of the document or collection. */
  readonly path: string;
  readonly description: string;
  /** A client that knew the result earlier is up to date with the documents changed since and their number. */
  readonly isResumable: boolean;
  /** `consulted` gains the paths of the documents on which the answer rests. */
  isAllowed(consulted: Set<string>): boolean;
  /** The documents that it has now. A large result comes in slices, between which commits may come and are followed. */
  start(): Iterable<Slice>;
  /** Whether a change of this document may change the result. */
  covers(path: string): boolean;
  follow(changes: Change[]): Difference;
  /** A row has left a full result, and its place is still empty. */
  readonly isShort?: boolean;
  /** Fills the result up, which takes a search. */
  refill?(): Difference;
}

class DocumentTarget implements Target {
  readonly isResumable = false;

  constructor(
    private readonly client: Client,
    readonly path: string,
    readonly description = path,
  ) {}

  isAllowed(consulted: Set<string>) {
    return this.client.mayGet([this.path], consulted);
  }

  start() {
    const document = this.client.store.get(this.path);
    return [{ documents: document ? [document] : [], isLast: true }];
  }

  covers(path: string) {
    return path === this.path;
  }

  follow(changes: Change[]): Difference {
    const own = changes.filter(({ path }) => this.covers(path));
    return { present: own.flatMap(({ after }) => after ?? []), gone: own.filter(({ after }) => !after) };
  }
}

class QueryTarget implements Target {
  readonly path: string;
  readonly description: string;
  readonly isResumable: boolean;

  constructor(
    protected readonly client: Client,
    protected readonly query: Query,
  ) {
    this.path = query.collection;
    this.description = describeQuery(query);
    this.isResumable = query.limit === undefined;
  }

  isAllowed(consulted: Set<string>) {
    return this.client.mayList(this.query, consulted);
  }

  start(): Iterable<Slice> {
    return this.client.search(this.query).slices();
  }

  covers(path: string) {
    return this.query.covers(path);
  }

  follow(changes: Change[]): Difference {
    const matches = (document?: StoredDocument) => !!document && this.query.matches(document);
    const covered = changes.filter(({ path }) => this.covers(path));
    return {
      present: covered.flatMap(({ after }) => (after && matches(after) ? after : [])),
      gone: covered.filter(({ before, after }) => matches(before) && !matches(after)),
    };
  }
}

/** Characters by which one result is ordered: thousands of dates. Hundreds of queries ordered by long texts would fill the memory. */
const MOST_KEPT = 2 ** 18;

/** A query with a limit. What a commit does to its result depends on the other rows, so it keeps their order. */
class LimitedTarget extends QueryTarget {
  isShort = false;
  private rows: Row[] = [];

  /** While a slow client takes the first page, only the paths of the others are kept, and not their documents. */
  override *start(): Generator<Slice> {
    const { first, rest } = this.firstPage();
    yield { documents: first, isLast: !rest.length };
    while (rest.length) yield { documents: this.nextPage(rest), isLast: !rest.length };
  }

  private firstPage() {
    const found = this.search();
    let size = 0;
    const first = found.filter(document => (size += document.size) - document.size < pageCharacters);
    return { first, rest: found.slice(first.length).map(({ path }) => path) };
  }

  /** Takes its paths off the rest. Commits may have come since, so some may no longer be in the result. */
  private nextPage(rest: string[]): StoredDocument[] {
    const present = new Set(this.rows.map(({ path }) => path));
    const documents: StoredDocument[] = [];
    for (let size = 0; rest.length && size < pageCharacters;) {
      const path = rest.shift()!;
      if (!present.has(path)) continue;
      const document = this.client.store.get(path)!;
      documents.push(document);
      size += document.size;
    }
    return documents;
  }

  override follow(changes: Change[]): Difference {
    const { query } = this;
    const { present: matching, gone: unmatched } = super.follow(changes);
    if (!matching.length && !unmatched.length) return { present: [], gone: [] };

    const changed = new Map(changes.map(({ path, after }) => [path, after]));
    // Beyond the last row of a full result lie documents that are not known here.
    const edge = this.rows.length === query.limit ? this.rows.at(-1) : undefined;
    const known = [
      ...this.rows.filter(({ path }) => !changed.has(path)),
      ...matching.filter(row => !edge || query.compare(row, edge) <= 0).map(row => this.rowOf(row)),
    ];
    this.isShort ||= !!edge && known.length < this.rows.length;
    const before = this.rows;
    this.rows = query.window(known);
    return this.differenceFrom(before, changed);
  }

  refill(): Difference {
    const before = this.rows;
    this.search();
    return this.differenceFrom(before);
  }

  private search(): StoredDocument[] {
    const found = this.client.search(this.query).all();
    this.rows = found.map(document => this.rowOf(document));
    if (JSON.stringify(this.rows.map(row => this.query.order.map(({ field }) => row.valueAt(field)))).length > MOST_KEPT)
      throw invalid('What this query is ordered by is too long to be followed.');
    this.isShort = false;
    return found;
  }

  /** Only what the order needs: results may be large, and they stay in memory. */
  private rowOf(document: Row): Row {
    const values = new Map(this.query.order.map(({ field }) => [field.text, document.valueAt(field)]));
    return { path: document.path, valueAt: ({ text }) => values.get(text) };
  }

  private differenceFrom(before: Row[], changed = new Map<string, StoredDocument | undefined>()): Difference {
    const current = (path: string) => (changed.has(path) ? changed.get(path) : this.client.store.get(path));
    const [previous, paths] = [before, this.rows].map(list => new Set(list.map(({ path }) => path)));
    return {
      present: [...paths].filter(path => changed.has(path) || !previous.has(path)).map(path => current(path)!),
      gone: [...previous].filter(path => !paths.has(path)).map(path => ({ path, after: current(path) })),
    };
  }
}

export function parseTarget(client: Client, { documents, query }: Record<string, unknown>): Target {
  const { root } = client.store;
  if (documents) {
    const [name] = asList(asObject(documents, 'A target')['documents'], 'The documents of a target', 1);
    return new DocumentTarget(client, parseDocumentName(root, name));
  }
  const { parent, structuredQuery } = asObject(query, 'The query of a target');
  const parsed = parseQuery(root, parent, structuredQuery);
  return parsed.limit === undefined ? new QueryTarget(client, parsed) : new LimitedTarget(client, parsed);
}
