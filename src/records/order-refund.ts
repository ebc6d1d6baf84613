import type { Order } from './order';
import { collectionPath, docIn } from './paths';
import type { Stamp } from './stamp';

/**
 * `orderRefund/{id}`, written by functions and never changed: money that the platform has taken for an order and given back.
 * Payouts deduct it in the period of its own date.
 */
export interface OrderRefund {
  createdDate: Stamp;
  orderkey: string;
  /** What payouts went by until then. The shop may change or remove the order itself. */
  order: Omit<Order, 'detail'> & { detail: Omit<Order['detail'], 'item'> };
  amount: number;
  /** The order was cancelled: this is all that was left of its payment. */
  isRest: boolean;
}

export const orderRefundsPath = collectionPath<OrderRefund>('orderRefund');
export const orderRefundPath = (id: string) => docIn(orderRefundsPath, id);
