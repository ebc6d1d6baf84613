import { type Database, type Freshness, Held, type Release } from '#platform';

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 60_000;

export interface Follower<T> {
  /** Every change; and one that came from the cache once more when the server has confirmed it. */
  next(data: T | undefined, freshness: Freshness): void;
  /** The server has ended the watch. */
  failed?(): void;
}

/** Follows a document for good: a watch that the server ends is opened again, after a longer pause each time. */
export function keepWatching<T>(db: Database, path: string, follower: Follower<T>): Release {
  const held = new Held();
  let pause = FIRST_PAUSE_MS;
  let told: { text?: string; fromCache: boolean } | undefined;
  const watch = () =>
    held.open('watch', () =>
      db.watchDoc<T>(path, {
        next: (data, freshness) => {
          if (!freshness.fromCache) pause = FIRST_PAUSE_MS;
          const text = JSON.stringify(data);
          if (told && told.text === text && (freshness.fromCache || !told.fromCache)) return;
          told = { text, fromCache: freshness.fromCache };
          follower.next(data, freshness);
        },
        metadata: true,
        error: error => {
          console.warn(`"${path}" cannot be followed for now.`, error);
          told = undefined;
          held.after('retry', pause, watch);
          pause = Math.min(pause * 2, LONGEST_PAUSE_MS);
          follower.failed?.();
        },
      }),
    );
  watch();
  return () => held.releaseAll();
}
