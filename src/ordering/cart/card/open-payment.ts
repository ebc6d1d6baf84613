import { isPending } from '#records/payment';
import type { OrderRequest } from '#records/sale';
import type { PaymentOutcome } from './card-function-client';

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

/**
 * Where a payment stands:
 * - `unknown`: nothing can be learnt. Money may have moved.
 * - `pending`: the bank has yet to decide.
 * - `not seen`: there is no order, but the request may still arrive.
 * - `failed`: it was not charged, and never will be.
 * - `placed`: the shop has the order.
 *
 * The last two end it. Until then it is asked after again, and may go from any state to any other.
 */
export type Standing = 'unknown' | 'pending' | 'not seen' | 'failed' | 'placed';

export function standingOf({ reply, refusal, provisional }: PaymentOutcome): Standing {
  if (refusal) return 'failed';
  if (!reply) return 'unknown';
  if (isPending(reply.resPayment)) return 'pending';
  if (provisional) return 'not seen';
  return reply.id ? 'placed' : 'failed';
}

/** The customer's word for it: whether a request may still arrive is nothing to them. */
export const toldOf = (standing: Standing) => (standing === 'pending' ? 'pending' : 'not charged');

/** Whether the customer still has to hear of it. An order that is placed is shown, which tells them. */
export function isNews({ told, promised }: OpenPayment, standing: Standing) {
  if (standing === 'unknown' || standing === 'placed') return false;
  return promised ? standing !== 'not seen' : told !== toldOf(standing);
}
