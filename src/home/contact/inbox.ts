import type { Database, Doc, Held } from '#platform';
import { type CollectionPath, DOCUMENT_ID, type Ordering } from '#records';

const FIRST = 10;
const STEP = 5;

/** An administrator's list of what visitors have sent: the newest ten at first, and five more at each fetch. */
export class Inbox<Sent extends { createdDate: unknown }> {
  docs: Doc<Sent>[] = [];
  loading = false;
  failed = false;
  /** The last fetch came back full, so there may be older ones. */
  mayHaveMore = true;

  constructor(
    private readonly db: Database,
    private readonly held: Held,
    private readonly collection: CollectionPath<Sent>,
  ) {}

  /** Reads on from the last one, since all at once could be too much to be read. */
  async fetch() {
    const { collection, docs } = this;
    const last = docs.at(-1);
    const orderBy = ['createdDate', DOCUMENT_ID].map(field => [field, 'desc'] as unknown as Ordering<Sent>);
    const startAfter = last && [last.data.createdDate, last.id];
    [this.loading, this.failed] = [true, false];
    try {
      const page = this.db.page({ collection, orderBy, startAfter, limit: last ? STEP : FIRST });
      const older = await this.held.latest(collection, page);
      this.docs = [...docs, ...older.docs];
      this.mayHaveMore = older.mayHaveMore;
    } catch (error) {
      console.warn(`"${collection}" was not read.`, error);
      this.failed = true;
    }
    this.loading = false;
  }
}
