/** How far back visits count for choosing recipients. */
export const VISIT_DAYS = 100;

/** The answer of `smsSubscribers`. */
export interface SubscriberList {
  /** The first thousand. */
  contacts: string[];
  /** What the opt-out links will begin with. */
  webOrigin: string;
  /** What the carrier puts before the shop's messages. */
  heading: string;
}

export interface Visitor {
  contact: string;
  /** Milliseconds. */
  lastVisit: number;
}

export interface Spending {
  contact: string;
  /** Milliseconds. */
  orderDate: number;
  amount: number;
}

/** The answer of `smsVisits`: the subscribers who have come lately, the latest first, and what they spent. */
export interface RecentVisits {
  extractOrderSubscriberData: Visitor[];
  extractOrderRecordData: Spending[];
  extractWaitingSubscriberData: Visitor[];
}
