// Code in this folder runs in the local cloud and in a hosted project alike. So it knows only what it is handed,
// keeps nothing in the process between calls and sets no timer: what must happen later is a trigger or a job.
import type { CollectionPath } from '#records';
import { rich, type Wording } from '#records/markup';
import type { Caller } from '../caller';
import type { Input } from '../input';
import type { Limits } from './allowances';
import type { Documents } from './documents';
import type { Outside } from './outside';

/** Counts one use if there is room for it, and tells whether there was. */
export const trySpend = async (limits: Limits, ...use: Parameters<Limits['spend']>): Promise<boolean> => {
  try {
    await limits.spend(...use);
    return true;
  } catch {
    return false;
  }
};

/** What functions, triggers and jobs work with. */
export interface Resources extends Outside {
  documents: Documents;
  /** Those of the support project. */
  supportDocuments(): Documents;
  limits: Limits;
  /** Whether strangers may still have orders stored: what is left of a disk is for tills. */
  hasRoom(): boolean;
  /** When the run began. */
  now: Date;
}

export interface Context extends Resources {
  caller: Caller;
  /** The network address also of who is signed in: accounts are free, so it counts what needs none. */
  address: string;
  /** The address under which the caller reached the functions: always one of the cloud's own. */
  functionsBase: string;
  /** What follows the function's name in the address: "/a/b". */
  path?: string;
}

/** Gives back what is sent as JSON, or a `Page`. A `CloudError` is told to the caller. */
export type Handler = (input: Input, context: Context) => unknown;

export interface CloudFunction {
  /** As a callable of the SDK. */
  call?: Handler;
  /** Its input is the query. */
  get?: Handler;
  /** Its answer is a `Page`, which people open in their browser. */
  isPage?: true;
  /** Its input is the JSON body. A function is either this or a callable. */
  post?: Handler;
}

interface Place {
  path: string;
  id: string;
  /** What stood in the braces of the trigger's `collection`. */
  params: Record<string, string>;
  /** When it was stored. In a hosted project, the run begins up to seconds later. */
  at: Date;
}

/** Runs after a commit, perhaps twice and out of order: what it writes on must be read again, in a transaction. */
export interface Trigger<T> {
  /** `ordersPath`, or below any shop `menuPath('{shopkey}')`. */
  collection: CollectionPath<T>;
  /**
   * For a trigger that may go through hundreds of large documents: the local cloud does a shop's runs one after the other, so none may wait
   * for anybody outside. Names the field with the shop's key, which only counts if the path has none.
   */
  inTurn?: 'shopkey' | 'detail.shopkey';
  created?(event: Place & { after: T }, resources: Resources): Promise<unknown>;
  changed?(event: Place & { before: T; after: T }, resources: Resources): Promise<unknown>;
  deleted?(event: Place & { before: T }, resources: Resources): Promise<unknown>;
}

/** In a hosted project the minutes are those of an hour's clock, so they divide it. */
export type Schedule = { everyMinutes: number } | { dailyAt: `${number}:${number}`; timeZone: string };

/** A run may be missed or come twice, so each does all that is due by `now`. */
export interface Job {
  schedule: Schedule;
  run(resources: Resources): Promise<unknown>;
}

/** What one subsystem has running in the cloud. No two names are the same, also across the three kinds. */
export interface Backend {
  functions: Record<string, CloudFunction>;
  triggers?: Record<string, Trigger<object>>;
  jobs?: Record<string, Job>;
}

/** An answer for a person's browser. */
export class Page {
  constructor(readonly html: string) {}
}

/** For what stands in for an outside service's own page. */
export const plainPage = (title: string, text: Wording) =>
  new Page(
    rich`<!doctype html>
<html lang="en">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>${title}</title>
<body style="font: 1.1rem/1.5 system-ui; max-width: 28rem; margin: 20vh auto; padding: 0 1.5rem">
<h1>${title}</h1>
<p>${text}</p>`.html,
  );

/** In place of an answer: the work is done, and the line drops before the caller hears of it. */
export const LOST_ANSWER = Symbol('lost answer');
