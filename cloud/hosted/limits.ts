import { createHash } from 'node:crypto';
import { docPath } from '#records';
import type { Documents } from '../functions/documents';
import { Limits } from '../limits';
import { Lines } from '../lines';

interface Uses {
  /** The moments at which they stop counting. */
  ends: number[];
  /** The database removes the document some time after this: see `ttl` in the index file. */
  expires: Date;
}

/** What is counted may hold a phone number or a slash. */
const usesPath = (key: string) => docPath<Uses>(`server/limits/uses/${createHash('sha256').update(key).digest('hex')}`);

/** Limits kept in documents, so that they hold across all instances of all functions. */
export function storedLimits(documents: Documents, clock?: () => number) {
  const changes = new Lines();
  return new Limits<Promise<void>>(
    // One instance's changes of a count go one by one: at once, their transactions would wait for each other's locks.
    (key, change) =>
      changes.join(key, () =>
        documents.transaction(async transaction => {
          const path = usesPath(key);
          const ends = change((await transaction.get(path))?.ends ?? []);
          if (ends.length) transaction.set(path, { ends, expires: new Date(Math.max(...ends)) });
        }),
      ),
    clock,
  );
}
