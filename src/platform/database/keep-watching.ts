import type { DocPath, Query } from '#records';
import { Held, type Release } from '../held';
import type { Database } from './database';
import type { Doc, Freshness, QueryResult } from './live';

const FIRST_PAUSE_MS = 1000;
const LONGEST_PAUSE_MS = 60_000;

export interface Follower<Args extends unknown[]> {
  next(...args: Args): void;
  /** Whether the server vouches for what was told last: false without a connection and after a failure. Told when it changes. */
  live?(isLive: boolean): void;
  /** The server has ended the watch; it will be opened again. */
  failed?(error: Error): void;
}

/**
 * Follows a query for good: a watch that the server ends is opened again, after a longer pause each time.
 * Its first result then has every document as "added" again, and none as "removed": go by `docs`.
 */
export function keepWatching<T>(db: Database, query: Query<T>, follower: Follower<[result: QueryResult<T>]>): Release {
  return reopening(query.collection, follower, ({ heard, error }) =>
    db.watch(query, {
      next: result => heard(result, result.changes.length > 0) && follower.next(result),
      error,
      metadata: true,
    }),
  );
}

/** The same for several queries: tells the documents of all, once each has answered. */
export function keepWatchingAll<T>(
  db: Database,
  queries: readonly Query<T>[],
  { next, live, failed }: Follower<[docs: Doc<T>[]]>,
): Release {
  const answers = new Map<Query<T>, Doc<T>[]>();
  const silent = new Set(queries);
  const releases = queries.map(query =>
    keepWatching(db, query, {
      next: ({ docs }) => {
        answers.set(query, docs);
        if (answers.size === queries.length) next([...answers.values()].flat());
      },
      live: isLive => {
        if (isLive) silent.delete(query);
        else silent.add(query);
        live?.(!silent.size);
      },
      failed,
    }),
  );
  return () => releases.forEach(release => release());
}

/** The same for a document. Tells every change; and one that came from the cache once more when the server has confirmed it. */
export function keepWatchingDoc<T>(
  db: Database,
  path: DocPath<T>,
  follower: Follower<[data: T | undefined, freshness: Freshness]>,
): Release {
  let last: string | undefined;
  return reopening(path, follower, ({ heard, error }) =>
    db.watchDoc(path, {
      next: (data, freshness) => {
        const before = last;
        last = JSON.stringify(data);
        if (heard(freshness, last !== before)) follower.next(data, freshness);
      },
      unreachable: () => heard({ fromCache: true }, false),
      error,
      metadata: true,
    }),
  );
}

interface Attempt {
  /** Notes a result, and answers whether it is news to the follower. */
  heard: (freshness: Pick<Freshness, 'fromCache'>, changed: boolean) => boolean;
  error: (error: Error) => void;
}

function reopening(name: string, follower: Omit<Follower<[]>, 'next'>, start: (attempt: Attempt) => Release): Release {
  const held = new Held();
  let pause = FIRST_PAUSE_MS;
  let live: boolean | undefined;
  let told: 'cache' | 'server' | undefined;
  const setLive = (now: boolean) => {
    if (live === now) return;
    live = now;
    follower.live?.(now);
  };
  const attempt: Attempt = {
    heard: ({ fromCache }, changed) => {
      if (!fromCache) pause = FIRST_PAUSE_MS;
      setLive(!fromCache);
      const isNews = changed || !told || (told === 'cache' && !fromCache);
      if (isNews) told = fromCache ? 'cache' : 'server';
      return isNews;
    },
    error: error => {
      console.warn(`"${name}" cannot be followed for now.`, error);
      told = undefined;
      held.after('retry', pause, watch);
      pause = Math.min(pause * 2, LONGEST_PAUSE_MS);
      setLive(false);
      follower.failed?.(error);
    },
  };
  const watch = () => held.open('watch', () => start(attempt));
  watch();
  return () => held.releaseAll();
}
