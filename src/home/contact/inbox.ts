import type { Database, Doc, Held } from '#platform';
import type { Query } from '#records';

const STEP = 5;

/** An administrator's list of what visitors have sent: the newest ten at first, and five more at each fetch. */
export class Inbox<Sent> {
  docs: Doc<Sent>[] = [];
  loading = false;
  failed = false;
  /** The last fetch came back full, so there may be older ones. */
  mayHaveMore = true;
  private limit = STEP;

  constructor(
    private readonly db: Database,
    private readonly held: Held,
    private readonly newestFirst: Query<Sent>,
  ) {}

  async fetch() {
    const limit = this.limit + STEP;
    [this.loading, this.failed] = [true, false];
    try {
      this.docs = await this.held.latest(this.newestFirst.collection, this.db.list({ ...this.newestFirst, limit }));
      this.limit = limit;
      this.mayHaveMore = this.docs.length === limit;
    } catch (error) {
      console.warn(`"${this.newestFirst.collection}" was not read.`, error);
      this.failed = true;
    }
    this.loading = false;
  }
}
