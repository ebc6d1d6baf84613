import { CloudError } from '../errors';
import { type Archive, pageCharacters, type StoredDocument } from './archive';
import { PART_END } from './index-key';
import { serves } from './local-index';
import { isBlind, plansFor, type KeyRange, type Plan } from './plan';
import { conditionsOf, type Query } from './query';

/** What is read in one go: a few milliseconds. */
const pageSize = 200;
/** Beyond this many entries, counting does not tell which of two indexes is the better. */
const maxCounted = 2000;

/** How far a search may go. A device's search must not hold up the others, nor fill the memory. */
export interface Bounds {
  /** Documents read within one turn of the event loop; also the size of a collection that may be searched without an index. */
  atOnce: number;
  /** Characters of those documents. */
  sizeAtOnce: number;
  /** Documents read slice by slice. */
  inAll: number;
}

export const deviceBounds: Bounds = { atOnce: 3000, sizeAtOnce: 2 ** 23, inAll: 30_000 };
/** Anybody can store large documents in a shop of his own, and have them searched again and again. */
export const strangersBounds: Bounds = { ...deviceBounds, sizeAtOnce: 2 ** 22 };
/** No function needs more at once, and what people have filled a shop with may not fit into the memory. */
export const functionsBounds: Bounds = { atOnce: Infinity, sizeAtOnce: 2 ** 28, inAll: Infinity };

export interface Slice {
  documents: StoredDocument[];
  isLast: boolean;
}

const charactersOf = (documents: StoredDocument[]) => documents.reduce((sum, { size }) => sum + size, 0);

/** One run of a query over the indexes. */
export class Search {
  private readonly plans: Plan[];
  /** So far. */
  private readonly read = { documents: 0, size: 0, sizeBeforePause: 0 };

  constructor(
    private readonly archive: Archive,
    private readonly query: Query,
    private readonly bounds: Bounds,
  ) {
    const collections = query.isGroup ? archive.collections(query.root, query.collectionId, query.parent) : [query.collection];
    this.plans = collections.map(path => this.bestPlan(path));
    if (this.isBlind && this.exceeds(bounds.atOnce)) {
      throw new CloudError('FAILED_PRECONDITION', `"${query.collection}" is too large to be searched without an index for this query.`);
    }
  }

  get isBlind() {
    return this.plans.some(plan => isBlind(plan, this.query));
  }

  /** The whole result, in its order. */
  all(): StoredDocument[] {
    const reading = this.reading();
    let step = reading.next();
    while (!step.done) step = reading.next();
    return step.value;
  }

  /** The same, step by step: a large result takes a second, in which nobody else would be served. */
  *reading(): Generator<void, StoredDocument[]> {
    const found = new Map<string, StoredDocument>();
    for (const plan of this.plans)
      for (const range of plan.ranges) for (const document of yield* this.firstOf(plan, range)) found.set(document.path, document);
    return this.query.window([...found.values()]);
  }

  /**
   * The result of a query without a limit, in no order. Commits may come between two slices: each slice is as the documents are
   * when it is asked for, and a document may come twice.
   */
  *slices(): Generator<Slice> {
    if (this.exceeds(this.bounds.inAll)) throw this.tooLarge(this.bounds.inAll);
    let read: StoredDocument[] = [];
    const slice = (isLast: boolean) => ({ documents: read.filter(one => this.query.matches(one)), isLast });
    for (const plan of this.plans) {
      for (const range of plan.ranges) {
        for (const page of this.archive.pages(this.query.root, plan, range, pageSize)) {
          read.push(...page.map(({ document }) => document));
          if (read.length < pageSize && charactersOf(read) < pageCharacters) continue;
          yield slice(false);
          read = [];
        }
      }
    }
    yield slice(true);
  }

  /** Stops once the limit is reached and no later entry could still come before one that was found. */
  private *firstOf(plan: Plan, range: KeyRange): Generator<void, StoredDocument[]> {
    const { limit = Infinity } = this.query;
    const found = new Map<string, StoredDocument>();
    let lastPlace: string | undefined;
    for (const page of this.archive.pages(this.query.root, plan, range, Math.min(pageSize, limit + 10))) {
      this.read.size += charactersOf(page.map(({ document }) => document));
      for (const { key, document } of page) {
        const place = key.split(PART_END, plan.orderedParts).join(PART_END);
        if (found.size >= limit && place !== lastPlace) return [...found.values()];
        lastPlace = place;
        this.count();
        if (this.query.matches(document)) found.set(document.path, document);
      }
      if (this.read.size - this.read.sizeBeforePause < pageCharacters) continue;
      yield;
      this.read.sizeBeforePause = this.read.size;
    }
    return [...found.values()];
  }

  private count() {
    const { read, bounds } = this;
    if (++read.documents > bounds.atOnce || read.size > bounds.sizeAtOnce) throw this.tooLarge(read.documents - 1);
  }

  private tooLarge(documents: number) {
    const advice = 'Narrow it, read it in pages, or give it an index.';
    return new CloudError(
      'FAILED_PRECONDITION',
      `The query has to read more than ${documents} documents of "${this.query.collection}". ${advice}`,
    );
  }

  private exceeds(most: number) {
    return most < Infinity && this.plans.reduce((sum, plan) => sum + this.archive.count(plan, most + 1), 0) > most;
  }

  /** Where no index takes all conditions, the one with the fewest entries to look at. */
  private bestPlan(collection: string): Plan {
    const indexes = this.archive.indexes.filter(index => serves(index, collection));
    const plans = plansFor(this.query, collection, indexes);
    const narrowing = plans.filter(({ conditionsUsed }) => conditionsUsed > 0);
    if (narrowing.length < 2 || plans[0].conditionsUsed === conditionsOf(this.query.structured.where).length) return plans[0];
    const counts = narrowing.map(plan => this.archive.count(plan, maxCounted));
    return narrowing[counts.indexOf(Math.min(...counts))];
  }
}
