import { moneyText, NO_ORDERS_AT_TABLE } from '#records';
import { DELIVERY_MINIMUM } from '#records/sale';
import { TOO_MANY_TRIES } from '#ui';

export const NO_ADDRESS = 'Please set your delivery address in the location settings first.';
export const BELOW_MINIMUM = `Delivery starts from ${moneyText(DELIVERY_MINIMUM)}.`;
export const NO_SUCH_ORDERS = 'The shop does not take this type of order.';
export const NO_CARDS = 'This order must be paid by card, and the shop cannot take cards in the app. Please ask the staff.';

/** By the function's reason, but for those that depend on the cart. */
export const REASONS = {
  closed: 'Order is unavailable now.',
  pickupTime: 'The restaurant is closed at that time. Please choose another.',
  timePassed: 'This time has passed. Please choose another.',
  table: NO_ORDERS_AT_TABLE,
  tooManyTries: TOO_MANY_TRIES,
  orderType: NO_SUCH_ORDERS,
  address: NO_ADDRESS,
  distance: 'This address is too far from the restaurant for a delivery.',
  driver: 'All drivers are busy, or there are none near your location. Nothing has been ordered yet.',
  minimum: BELOW_MINIMUM,
  cardOnly: 'This order can only be paid by card. Nothing has been ordered yet.',
};
