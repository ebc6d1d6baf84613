import { createHash } from 'node:crypto';
import { docPath } from '#records';
import type { Documents } from '../functions/documents';
import type { Limits } from '../functions/function';
import { withMore } from '../limits';
import { Lines } from '../lines';

interface Uses {
  /** The moments at which they stop counting. */
  ends: number[];
  /** The database removes the document some time after this: see `ttl` in the index file. */
  expires: Date;
}

/** What is counted may hold a phone number or a slash. */
const usesPath = (what: string) => docPath<Uses>(`server/limits/uses/${createHash('sha256').update(what).digest('hex')}`);

/** Limits kept in documents, so that they hold across all instances of all functions. */
export class StoredLimits implements Limits {
  private readonly changes = new Lines();

  constructor(
    private readonly documents: Documents,
    private readonly clock = Date.now,
  ) {}

  spend: Limits['spend'] = (what, allowance, uses) => this.change(what, ends => withMore(ends, allowance, this.clock(), uses));
  giveBack: Limits['giveBack'] = what => this.change(what, ends => ends.slice(0, -1));

  /** One instance's changes of a count go one by one: at once, their transactions would wait for each other's locks. */
  private change(what: string, change: (ends: number[]) => number[]) {
    const path = usesPath(what);
    return this.changes.join(what, () =>
      this.documents.transaction(async transaction => {
        const ends = change((await transaction.get(path))?.ends ?? []);
        if (ends.length) transaction.set(path, { ends, expires: new Date(Math.max(...ends)) });
        else transaction.delete(path);
      }),
    );
  }
}
