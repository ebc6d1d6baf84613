import type { Order } from '#records';
import { isMarketplaceOrder } from '#records/confirm';
import type { Messages } from '#ui';

/** A push reaches only who has signed in. Others would come for a meal that is not there. */
export function askToCall(messages: Messages, order: Order) {
  const { uid, contact, customerorder, pickup, name } = order.orderinfo;
  if (uid || !contact || customerorder === false || pickup === 'dinein' || isMarketplaceOrder(order)) return;
  const message = `${name || 'The customer'} has no account and gets no message. Please call ${contact}.`;
  void messages.alert({ header: 'Customer not told', message });
}
