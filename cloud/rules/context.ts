// What the database's rules and the file storage's are told alike: who asks, when, and the documents they look up.

import type { Attempt, Lookup } from '../firestore/guard';
import type { Fields } from '../firestore/wire';
import type { Callable, Context } from './scope';
import type { Method } from './syntax';
import { fail, fromFields, fromJson, Path, RuleMap, type RuleValue, Time } from './values';

export const documentsRoot = ['databases', '(default)', 'documents'];

/** Refuses the whole request, whatever other rules might say. */
export class TooManyLookups extends Error {}

/** Counts the different documents that rules look up, against a limit of the hosted service. */
export class Allowance {
  /**
   * Holds keys such as 'stored list/cafe', so looking the same document up again costs nothing.
   */
  private readonly used = new Set<string>();

  constructor(private readonly limit: number) {}

  spend(lookup: string) {
    // The size is taken after adding: with a limit of 10, the tenth different lookup passes and
    // the eleventh throws.
    if (this.used.add(lookup).size > this.limit) throw new TooManyLookups();
  }
}

export function requestOf({ caller, now }: Attempt, method: Method, more: Record<string, RuleValue>) {
  // A caller who is not a user gets a null `auth`, which rules can test for.
  const auth = caller.kind === 'user' ? fromJson({ uid: caller.uid, token: caller.claims }) : null;
  return RuleMap.of({ auth, method, time: new Time('timestamp', now.getTime()), ...more });
}

export function resourceOf(path: string, fields: Fields | undefined) {
  // Null stands for a document that does not exist; `existing` relies on it.
  if (!fields) return null;
  const segments = path.split('/');
  return RuleMap.of({ data: fromFields(fields), id: segments[segments.length - 1], __name__: new Path([...documentsRoot, ...segments]) });
}

export function documentReader(documents: { stored: Lookup; after?: Lookup }, allowances: Allowance[]): Context['document'] {
  return (location, when) => {
    const path = documentPath(location);
    // Without an `after` state, as when reading, the lookup has no value, and it fails here before
    // any allowance is spent.
    const lookup = documents[when] ?? fail();
    // The key includes `when`, so one document looked up both before and after the write counts
    // twice.
    for (const allowance of allowances) allowance.spend(`${when} ${path}`);
    return resourceOf(path, lookup(path));
  };
}

function documentPath(location: RuleValue) {
  // The path must spell out the root, including '(default)' as the database.
  if (!(location instanceof Path) || documentsRoot.some((segment, at) => location.segments[at] !== segment)) fail();
  const segments = location.segments.slice(documentsRoot.length);
  // Documents have an even number of segments: 'list/cafe' is one, 'list' or 'list/cafe/line' is a
  // collection and has no value here.
  return segments.length && segments.length % 2 === 0 ? segments.join('/') : fail();
}

export const getting = (when: 'stored' | 'after'): Callable => ({
  arity: 1,
  call: ({ context }, [path]) => context.document(path, when),
});

export const existing = (when: 'stored' | 'after'): Callable => ({
  arity: 1,
  call: ({ context }, [path]) => context.document(path, when) !== null,
});
