import { isDeepStrictEqual } from 'node:util';
import { CloudError, invalid } from '../errors';
import { applyUpdate, effortOf } from './apply';
import { StoredDocument, type Archive, type Change } from './archive';
import type { Lookup } from './guard';
import { elementEntries } from './local-index';
import type { Query } from './query';
import { functionsBounds, Search } from './search';
import { dateAt, toTimestamp, type Micros } from './time';
import { nextTurn } from '../turns';
import { checkNames, sizeOf } from './value-parser';
import type { Fields, Value } from './wire';
import type { Write } from './write-parser';

export type { Change, StoredDocument };

const maxDocumentBytes = 2 ** 20;
/** Else many small writes to one large document could keep the process busy for minutes. */
const maxEffort = 2 ** 25;
/** To look a document up takes as long as this many characters. */
const effortOfLookup = 2 ** 12;
/** An entry of an index takes as long as this many characters. */
const effortOfEntry = 2 ** 11;

export interface CommitResult {
  commitTime: string;
  writeResults: { updateTime?: string; transformResults?: Value[] }[];
}

/** Sees a commit before it is stored, and may throw to refuse it. */
export type CommitReview = (after: Lookup, date: Micros) => void;

function unmetPrecondition({ path, exists, updateTime }: Write, document?: StoredDocument): CloudError | undefined {
  if (exists === true && !document) return new CloudError('NOT_FOUND', `No document to update: ${path}`);
  if (exists === false && document) return new CloudError('ALREADY_EXISTS', `Document already exists: ${path}`);
  if (updateTime && updateTime !== (document && toTimestamp(document.updated))) {
    return new CloudError('FAILED_PRECONDITION', `The document has changed since it was read: ${path}`);
  }
  return undefined;
}

/** One database. A commit and all that is told of it happen in one turn of the event loop, so nothing needs a lock. */
export class Store {
  private readonly listeners = new Set<(changes: Change[], time: Micros) => void>();
  /** Looked up in this turn of the event loop: rules ask for the same documents again for each write and each live query. */
  private readonly lookedUp = new Map<string, StoredDocument | undefined>();

  constructor(
    readonly root: string,
    readonly archive: Archive,
    private readonly onQuery: (query: Query, isBlind: boolean) => void,
  ) {}

  get(path: string): StoredDocument | undefined {
    const { lookedUp } = this;
    if (!lookedUp.size) setImmediate(() => lookedUp.clear());
    if (!lookedUp.has(path)) lookedUp.set(path, this.archive.get(this.root, path));
    return lookedUp.get(path);
  }

  search(query: Query, bounds = functionsBounds): Search {
    const search = new Search(this.archive, query, bounds);
    this.onQuery(query, bounds !== functionsBounds && search.isBlind);
    return search;
  }

  run(query: Query): StoredDocument[] {
    return this.search(query).all();
  }

  /** The same for whoever can wait: others go first after each page. The result is as the documents are at the end. */
  async runInTurns(query: Query, bounds = functionsBounds): Promise<StoredDocument[]> {
    const written = new Map<string, StoredDocument | undefined>();
    const end = this.onCommit(changes => changes.forEach(({ path, after }) => written.set(path, after)));
    try {
      const search = this.search(query, bounds);
      this.onQuery(query, search.isBlind);
      const reading = search.reading();
      let step = reading.next();
      for (; !step.done; step = reading.next()) await nextTurn();
      const found = new Map(step.value.map(document => [document.path, document]));
      const isNews = (path: string, document?: StoredDocument) =>
        found.has(path) || (!!document && query.covers(path) && query.matches(document));
      const news = [...written].filter(([path, document]) => isNews(path, document));
      if (!news.length) return step.value;
      // What has moved up into its place is not known.
      if (query.limit !== undefined) return this.search(query, bounds).all();
      for (const [path, document] of news) {
        if (document && query.matches(document)) found.set(path, document);
        else found.delete(path);
      }
      return query.window([...found.values()]);
    } finally {
      end();
    }
  }

  /** A listener must not commit before it returns. */
  onCommit(listener: (changes: Change[], time: Micros) => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  commit(writes: Write[], review?: CommitReview, mostEffort = maxEffort): CommitResult {
    const time = this.archive.clock.next();
    const date = dateAt(time);
    const draft = new Map<string, Change>();
    let effort = 0;
    const spend = (characters: number, path: string, fields?: Fields) => {
      effort += characters + effortOfEntry * elementEntries(this.archive.indexes, path, fields);
      if (effort > mostEffort) throw invalid('The commit is too large.');
    };
    let failure: CloudError | undefined;
    const writeResults = writes.map(write => {
      const change = draft.get(write.path) ?? this.unchanged(write.path);
      draft.set(write.path, change);
      failure ??= unmetPrecondition(write, change.after);
      if (write.kind === 'delete') change.after = undefined;
      const effortOfWrite = write.kind === 'update' ? effortOf(change.after?.size ?? 0, write) : (change.before?.size ?? 0);
      spend(effortOfLookup + effortOfWrite, write.path, change.before?.fields);
      if (write.kind !== 'update') return {};
      const { fields, transformResults } = applyUpdate(change.after?.fields, write, date);
      spend(0, write.path, fields);
      const size = sizeOf(fields);
      if (size > maxDocumentBytes) throw invalid(`The document would be larger than ${maxDocumentBytes} bytes: ${write.path}`);
      checkNames(fields);
      // A write that changes nothing keeps the old time, or transactions beside it would fail for no reason.
      if (!change.after || !isDeepStrictEqual(fields, change.after.fields)) {
        change.after = new StoredDocument(write.path, fields, change.after?.created ?? time, time, Math.max(size, change.after?.size ?? 0));
      }
      return { updateTime: toTimestamp(change.after.updated), transformResults };
    });
    // A refusal comes first: who may not write a document does not learn whether it exists.
    review?.(path => (draft.get(path) ?? this.unchanged(path)).after?.fields, date);
    if (failure) throw failure;
    const changes = [...draft.values()].filter(({ before, after }) => before !== after);
    if (changes.length) this.publish(changes, time);
    return { commitTime: toTimestamp(time), writeResults };
  }

  private unchanged(path: string): Change {
    const document = this.get(path);
    return { path, before: document, after: document };
  }

  private publish(changes: Change[], time: Micros) {
    try {
      this.archive.save(this.root, changes, time);
    } catch (error) {
      console.error('The database could not write to its disk.', error);
      // With this status a device keeps its write and sends it again.
      throw new CloudError('UNAVAILABLE', 'The database cannot store anything at the moment.');
    }
    this.lookedUp.clear();
    for (const listener of this.listeners) listener(changes, time);
  }
}
