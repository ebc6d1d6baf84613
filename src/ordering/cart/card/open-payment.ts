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
  /** The order that had to wait for word of it: the customer was promised to be told, whatever they have heard before. */
  heldUp?: { id?: string };
  /** It has the id of a try at the counter that may still arrive, and may hold other lines. */
  replacesEarlierTry?: boolean;
}
