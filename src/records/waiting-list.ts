import { collectionPath } from './paths';
import type { Stamp } from './stamp';

/** `waitinglist/{id}`: a party in a shop's queue. */
export interface WaitingParty {
  shopkey: string;
  /** "wait" and "call" are still in the queue. */
  status: string;
  createdate: Stamp;
}

export const waitingListPath = collectionPath<WaitingParty>('waitinglist');
