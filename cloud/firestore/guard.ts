import type { Caller } from '../caller';
import type { Fields, StructuredQuery } from './wire';

/** Looks a document up by its path below `documents`, such as `list/cafe1`. */
export type Lookup = (path: string) => Fields | undefined;

export interface Attempt {
  caller: Caller;
  now: Date;
  /** The project's documents as they are. */
  stored: Lookup;
}

/** Says who may do what with a project's documents. The owner is never asked about. */
export interface Guard {
  mayGet(attempt: Attempt, path: string): boolean;
  /** `parent` is the path of the document above the collection, or empty. Decided from the query alone, never from its results. */
  mayList(attempt: Attempt, parent: string, query: StructuredQuery): boolean;
  /** `after` shows the documents as they will be once the whole commit is applied; create, update and delete follow from both. */
  mayWrite(attempt: Attempt, path: string, after: Lookup): boolean;
}
