/*
 * Turns the reason an order was refused into an error that carries both a readable message and the
 * refusal itself, which also goes into its JSON form.
 */
import type { OrderRefusal } from '#records/sale';
import { CloudError } from '../../../errors';

/**
 * Keyed by the reason type, so a reason added there does not compile until it has a message here.
 */
const MESSAGES: Record<OrderRefusal['reason'], string> = {
  closed: 'The shop takes no orders now.',
  pickupTime: 'The shop is closed at the chosen time.',
  timePassed: 'The chosen time has passed.',
  cardOnly: 'This order must be paid by card.',
  table: 'The shop has no such table.',
  tooManyTries: 'Too many wrong codes were tried.',
  orderCode: 'The order code is not that of the table.',
  orderType: 'The shop does not take this type of order.',
  address: 'A delivery needs an address with its position.',
  distance: 'The address is too far from the shop for a delivery.',
  driver: 'No driver is on duty near the address.',
  minimum: 'The order is too small for a delivery.',
  changed: 'The menu or the fees have changed.',
};

/** Tells the cart what to put right. Unlike after any other failure, the cart does not write such an order itself. */
export class OrderRefused extends CloudError {
  constructor(readonly refusal: OrderRefusal) {
    // The code is the same for each reason; 'table' and 'minimum' differ only in message and
    // refusal.
    super('FAILED_PRECONDITION', MESSAGES[refusal.reason]);
  }

  override toJSON() {
    // Spread first, so this refusal wins over a base field of the same name.
    return { ...super.toJSON(), refusal: this.refusal };
  }
}
