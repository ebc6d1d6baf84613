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
  waitingList?: WaitlistVisits;
}

/** A guest's registrations at the queue kiosk. The counts of people are means. */
export interface WaitlistVisits {
  adults: number;
  childs: number;
  infants: number;
  /** After one visit whether a chair was asked for; then the share of visits with one. */
  infantchair: boolean | number;
  waitinglistCount: number;
  waitinglistCreatedDate?: Stamp;
  waitinglistLastVisitDate: Stamp;
}

export const subscribersPath = (shopkey: string) => collectionPath<Subscriber>('list', shopkey, 'subscriber');
