import type { DocPath } from '#records';
import { CloudError } from '../errors';
import type { Documents as Engine, ListQuery, Writer as Batch } from '../firestore/documents';
import { type Documents, isRightInShop, type Search, type Transaction, type Writer } from '../functions/documents';
import { Lines } from '../lines';
import { nextTurn } from '../turns';

const MOST_ATTEMPTS = 10;

/** How a run of a transaction goes beside others. */
interface Manner {
  /** It first waits where others stand in line. Whoever stands in a line itself does not, or two could wait for each other. */
  waitsAt?: Lines;
  /** It lets nobody in between its steps. */
  isAlone?: boolean;
}

/** One run of a transaction's work: what it has seen, and what it wants written. */
class Attempt implements Transaction {
  /** Each with the path of what was read, a document or a collection. */
  private readonly seen: { place: string; path: string; read: () => unknown; text: string | undefined }[] = [];
  private readonly writes: ((batch: Batch) => void)[] = [];
  private readonly writtenByOthers: ReturnType<Engine['followWrites']>;

  constructor(
    private readonly engine: Engine,
    private readonly manner: Manner,
  ) {
    this.writtenByOthers = engine.followWrites();
  }

  get = <T>(path: DocPath<T>) => this.read(path, path, () => this.engine.get<T>(path));
  // A query's first condition names the shop.
  list = <T>(query: Search<T>) =>
    this.read(
      `${query.collection} ${JSON.stringify(query.where?.[0])}`,
      query.collection,
      () => this.engine.list<T>(query as ListQuery),
      () => this.engine.listInTurns<T>(query as ListQuery),
    );
  set = (path: string, data: unknown) => void this.writes.push(batch => batch.set(path, data as object));
  create = (path: string, data: unknown) => void this.writes.push(batch => batch.create(path, data as object));
  merge = (path: string, data: unknown) => void this.writes.push(batch => batch.merge(path, data as object));
  update = (path: string, data: unknown) => void this.writes.push(batch => batch.update(path, data as object));
  delete = (path: string) => void this.writes.push(batch => batch.delete(path));

  /**
   * The document or query that others have changed, if any. Queries are run again too, so a document that has newly come to match one
   * is noticed. But only what was written to: all is read in one go, and hundreds of large documents would keep everybody else waiting.
   */
  metAt() {
    const { paths, end } = this.writtenByOthers;
    end();
    return this.seen.find(({ path, read, text }) => paths.has(path) && JSON.stringify(read()) !== text)?.place;
  }

  commit() {
    if (this.writes.length) this.engine.batch(batch => this.writes.forEach(write => write(batch)));
  }

  private async read<T>(place: string, path: string, read: () => T, readInTurns?: () => Promise<T>): Promise<T> {
    if (this.writes.length) throw new Error('A transaction must do all its reads before its first write.');
    const { waitsAt, isAlone } = this.manner;
    await waitsAt?.end(place);
    if (!isAlone) await nextTurn();
    const found = !isAlone && readInTurns ? await readInTurns() : read();
    this.seen.push({ place, path, read, text: JSON.stringify(found) });
    return found;
  }
}

/**
 * The local database for functions. Each step lets other requests go first, as a network would:
 * a function that reads and then writes without a transaction goes wrong here, and not first in production.
 */
export class LocalDocuments implements Documents {
  /**
   * Transactions that have met others go again one by one, so that any number of them gets through. There is a line for each document
   * and query at which they have met: a stranger's can take half a minute, and must not keep the other shops' waiting.
   */
  private readonly lines = new Lines();

  constructor(private readonly engine: Engine) {}

  get = <T>(path: DocPath<T>) => nextTurn().then(() => this.engine.get<T>(path));
  list = <T>(query: Search<T>) => nextTurn().then(() => this.engine.listInTurns<T>(query as ListQuery));
  ids = <T>(query: Search<T>) => nextTurn().then(() => this.engine.idsInTurns(query as ListQuery));
  listGroup = <T>(query: Search<T>) =>
    nextTurn().then(() => this.engine.listGroup<T>(query as ListQuery).filter(isRightInShop) as { path: DocPath<T>; data: T }[]);
  set = (path: string, data: unknown) => this.commit(batch => batch.set(path, data as object));
  create = (path: string, data: unknown) => this.commit(batch => batch.create(path, data as object));
  merge = (path: string, data: unknown) => this.commit(batch => batch.merge(path, data as object));
  update = (path: string, data: unknown) => this.commit(batch => batch.update(path, data as object));
  delete = (path: string) => this.commit(batch => batch.delete(path));
  batch = (fill: (batch: Writer) => void) => this.commit(batch => fill(batch as Writer));
  newId = () => this.engine.newId();

  async transaction<Result>(work: (transaction: Transaction) => Promise<Result>): Promise<Result> {
    const first = await this.attempt(work, { waitsAt: this.lines });
    if ('result' in first) return first.result;
    return this.lines.join(first.metAt, async () => {
      for (let left = MOST_ATTEMPTS - 1; left; left--) {
        // Alone at last, or a customer who goes on changing an order could keep its refund out of the books.
        const done = await this.attempt(work, { isAlone: left === 1 });
        if ('result' in done) return done.result;
      }
      throw new CloudError('ABORTED', 'Too many are changing this at once. Please try again.');
    });
  }

  private async commit(fill: (batch: Batch) => void) {
    await nextTurn();
    this.engine.batch(fill);
  }

  /** `metAt` tells where others got in between. Then a failure does not count either: it may rest on what no longer stands. */
  private async attempt<Result>(
    work: (transaction: Transaction) => Promise<Result>,
    manner: Manner,
  ): Promise<{ result: Result } | { metAt: string }> {
    const attempt = new Attempt(this.engine, manner);
    const [outcome] = await Promise.allSettled([work(attempt)]);
    if (!manner.isAlone) await nextTurn();
    const metAt = attempt.metAt();
    if (metAt) return { metAt };
    if (outcome.status === 'rejected') throw outcome.reason;
    attempt.commit();
    return { result: outcome.value };
  }
}
