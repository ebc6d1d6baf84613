import type { OrderRequest } from '#records/sale';

/** A press of the pay button, from before its request leaves the device until the customer knows what became of it. */
export interface OpenPayment {
  attempt: string;
  /** The function that it was sent to. */
  path: string;
  request: OrderRequest;
  total: number;
  email?: string;
  /** When its latest request left, in milliseconds of the device's clock. */
  startedAt: number;
  /** What the customer has heard so far, and need not hear again. */
  told?: 'pending' | 'not charged';
  /** Another order had to wait for it: the customer was promised to be told its end, whatever they have heard before. */
  promised?: boolean;
  /** It has the id of a try at the counter that may still arrive, and may hold other lines. */
  replacesEarlierTry?: boolean;
}
