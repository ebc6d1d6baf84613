import type { CartEntry } from '#records';
import type { OrderRefusal } from '#records/sale';
import { TOO_MANY_CODES } from '../checkout/order-checks';
import type { CartScreen } from './cart-screen';
import { changeAlert } from './change-alert';
import { BELOW_MINIMUM, NO_SUCH_ORDERS } from './sections';

export const NO_ADDRESS = 'Please set your delivery address in the location settings first.';

const REASONS = {
  closed: 'Order is unavailable now.',
  table: 'This table takes no orders. Please ask our staff.',
  tooManyCodes: TOO_MANY_CODES,
  orderType: NO_SUCH_ORDERS,
  address: NO_ADDRESS,
  distance: 'This address is too far from the restaurant for a delivery.',
  minimum: BELOW_MINIMUM,
  cardOnly: 'This order can only be paid by card. Nothing has been ordered yet.',
};

/** Nobody has given these guests a code yet if the shop has begun to ask for codes since their first item, or staff have moved them. */
export const wrongCodeText = ({ setTableorderPassword, gv }: CartScreen) =>
  setTableorderPassword && !gv.directorderMoved
    ? 'ORDER CODE is incorrect. Please try again.'
    : 'Please enter the ORDER CODE of your table. Our staff can tell you.';

export function tellRefusal(cart: CartScreen, refusal: OrderRefusal) {
  if (refusal.reason === 'changed') tellChange(cart, refusal.entry, refusal.gone);
  else if (refusal.reason === 'orderCode') void cart.messages.alert({ message: wrongCodeText(cart) });
  else void cart.messages.alert({ message: REASONS[refusal.reason] });
}

export function tellChange(cart: CartScreen, entry: CartEntry, gone: string[] = []) {
  void cart.messages.alert(changeAlert(cart.sale(undefined, entry), gone));
}
