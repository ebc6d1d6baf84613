import type { Caller } from '../caller';
import type { Documents } from '../firestore/documents';
import type { Input } from '../input';
import type { Allowance } from '../limits';
import type { Outbox } from '../outbox';
import type { Push } from '../push/push';

/** What all code that runs in the cloud works with. Its documents are not subject to the access rules. */
export interface Resources {
  project: string;
  documents: Documents;
  outbox: Outbox;
  push: Push;
  now: Date;
}

export interface Context extends Resources {
  caller: Caller;
  /** Tells callers apart where they are counted: the uid, or a guest's network address. */
  sender: string;
  /** The address under which the caller reached the functions. */
  functionsBase: string;
  /** Counts one use of `what` in this project, and refuses the request when there were too many. */
  limit: (what: string, allowance: Allowance) => void;
  resetLimit: (what: string) => void;
}

/** Gives back what is sent as JSON, or a `Page`. A `CloudError` is told to the caller. */
export type Handler = (input: Input, context: Context) => unknown;

export interface CloudFunction {
  /** As a callable of the SDK. */
  call?: Handler;
  /** Its input is the query. */
  get?: Handler;
  /** Its input is the JSON body. A function is either this or a callable. */
  post?: Handler;
}

/** Runs after a document was created in a top-level collection. */
export interface Trigger {
  collection: string;
  created(id: string, resources: Resources): void;
}

/** What one subsystem has running in the cloud. */
export interface Backend {
  functions: Record<string, CloudFunction>;
  triggers?: Trigger[];
}

/** An answer for a person's browser. */
export class Page {
  constructor(readonly html: string) {}
}

/** In place of an answer: the work is done, and the line drops before the caller hears of it. */
export const LOST_ANSWER = Symbol('lost answer');
