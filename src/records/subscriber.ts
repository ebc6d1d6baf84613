import { collectionPath } from './paths';
import type { Stamp } from './stamp';

/** `list/{shopkey}/subscriber/{id}`: a guest who has left a number for the shop's offers. */
export interface Subscriber {
  shopkey: string;
  contact: string;
  /** Names the subscriber in the opt-out link; unique across all shops. */
  sbid: string;
  subscribeStatus: boolean;
  createdDate: Stamp;
  lastVisitDate?: Stamp;
}

export const subscribersPath = (shopkey: string) => collectionPath<Subscriber>('list', shopkey, 'subscriber');
