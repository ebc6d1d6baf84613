import type { Database, Doc } from '#platform';
import { DOCUMENT_ID, type Ordering, type Query } from '#records';

/** What a list shows. Its `limit` is the size of a page. */
export interface Listing<T> extends Pick<Query<T>, 'collection' | 'where' | 'limit'> {
  /** By id unless told. `of` reads the same field from a document. */
  sorted?: { by: Extract<Ordering<T>, string>; direction: 'asc' | 'desc'; of: (data: T) => unknown };
  /** For what the database cannot ask, such as a missing field. */
  keeps?: (data: T) => boolean;
}

const PAGE_SIZE = 30;
/** How many documents one step looks through for those that a listing keeps. */
const SIFTED = 200;

/** A list that is read from the server one page after the other. An answer to an earlier listing is dropped. */
export class PagedList<T> {
  rows: Doc<T>[] = [];
  loading = false;
  failed = false;
  hasMore = false;
  private listing?: Listing<T>;
  /** The last document read, as it was then. */
  private cursor?: Doc<T>;
  /** The read whose answer is wanted. */
  private reading?: Promise<unknown>;

  constructor(private readonly db: Database) {}

  /** Begins anew; without a listing, the list stays empty. */
  async show(listing?: Listing<T>) {
    this.release();
    Object.assign(this, { listing, rows: [], cursor: undefined, loading: false, failed: false, hasMore: false });
    await this.more();
  }

  async more() {
    if (!this.listing || this.loading) return;
    const { limit = PAGE_SIZE, keeps } = this.listing;
    const size = keeps ? SIFTED : limit;
    const reading = this.db.page(pageOf(this.listing, size, this.cursor), { serverOnly: true }).catch((error: unknown) => {
      console.warn('A list did not load.', error);
    });
    Object.assign(this, { reading, loading: true, failed: false });
    const page = await reading;
    if (this.reading !== reading) return;
    Object.assign(this, { loading: false, failed: !page });
    if (!page) return;

    const { docs: read, mayHaveMore } = page;
    const kept = read.filter(({ data }) => keeps?.(data) ?? true);
    // A document whose sorted field has changed since the page before may come again.
    const known = new Set(this.rows.map(row => row.id));
    this.rows = [...this.rows, ...kept.slice(0, limit).filter(row => !known.has(row.id))];
    this.cursor = kept.length > limit ? kept[limit - 1] : (read.at(-1) ?? this.cursor);
    this.hasMore = kept.length > limit || mayHaveMore;
    if (this.hasMore && !kept.length) await this.more();
  }

  /** Shows what has been written to one document. */
  change(id: string, fields: Partial<T>) {
    this.rows = this.rows.map(row => (row.id === id ? { id, data: { ...row.data, ...fields } } : row));
  }

  release() {
    this.reading = undefined;
  }
}

function pageOf<T>({ collection, where, sorted }: Listing<T>, limit: number, after?: Doc<T>) {
  const fields = sorted ? [sorted.by, DOCUMENT_ID] : [DOCUMENT_ID];
  const orderBy = fields.map(field => [field, sorted?.direction ?? 'asc'] as unknown as Ordering<T>);
  return { collection, where, limit, orderBy, startAfter: after && (sorted ? [sorted.of(after.data), after.id] : [after.id]) };
}
