// What a client follows on a Listen stream, and how a commit changes it.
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

  follow(changes: Change[]): Difference {
    const own = changes.filter(({ path }) => path === this.path);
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

  follow(changes: Change[]): Difference {
    const matches = (document?: StoredDocument) => !!document && this.query.matches(document);
    const covered = changes.filter(({ path }) => this.query.covers(path));
    return {
      present: covered.flatMap(({ after }) => (after && matches(after) ? after : [])),
      gone: covered.filter(({ before, after }) => matches(before) && !matches(after)),
    };
  }
}

/** Keeps its result. */
class LimitedTarget extends QueryTarget {
  isShort = false;
  private rows: Row[] = [];

  override *start(): Generator<Slice> {
    const { store } = this.client;
    const found = this.client.search(this.query).all();
    this.rows = found;
    this.isShort = false;
    let slice: StoredDocument[] = [];
    let size = 0;
    // Known once a slice is out: commits may have come since.
    let present: Set<string> | undefined;
    for (const document of found) {
      if (size >= pageCharacters) {
        yield { documents: slice, isLast: false };
        [slice, size, present] = [[], 0, new Set(this.rows.map(({ path }) => path))];
      }
      if (present && !present.has(document.path)) continue;
      slice.push(present ? store.get(document.path)! : document);
      size += document.size;
    }
    yield { documents: slice, isLast: true };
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
      ...matching.filter(row => !edge || query.compare(row, edge) <= 0),
    ];
    this.isShort ||= !!edge && known.length < this.rows.length;
    return this.become(query.window(known), changed);
  }

  refill(): Difference {
    this.isShort = false;
    return this.become(this.client.search(this.query).all());
  }

  private become(rows: Row[], changed = new Map<string, StoredDocument | undefined>()): Difference {
    const current = (path: string) => (changed.has(path) ? changed.get(path) : this.client.store.get(path));
    const [previous, paths] = [this.rows, rows].map(list => new Set(list.map(({ path }) => path)));
    this.rows = rows;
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
