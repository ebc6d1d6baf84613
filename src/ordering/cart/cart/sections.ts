// Which parts of the cart show, and in which words.
import { moneyText, serviceTypeOf } from '#records';
import { DELIVERY_MINIMUM, isBelowMinimum, TablePayMode, takesOrderType } from '#records/sale';
import type { CartForm } from './cart-form';

const CUSTOMER_TABLET = '/orderrecords/clienttablet';

export function titleOf({ gv, market, pickup }: CartForm): string {
  if (gv.directorderTableName) return String(gv.directorderTableName);
  if (pickup === 'delivery') return 'Delivery';
  if (pickup === 'pickup') return market ? 'Click & Collect' : 'Takeaway';
  return gv.directorderTableType === 'takeaway' ? 'Takeaway' : 'Dine in';
}

/** For guests whom staff have moved: their code, printed or typed, is still that of the old table. */
export const movedText = ({ gv }: CartForm) =>
  gv.directorderMoved
    ? `You have moved to ${gv.directorderTableName || `Table. ${gv.directorderTable}`}. Your order goes there.`
    : undefined;

/** Minutes, when the shop tells them for this order. */
export function preparingTimeOf({ scannedQR, shopdata, pickup }: CartForm): number | undefined {
  return (!scannedQR && shopdata.preparingTimeDisplay?.[serviceTypeOf(pickup)] && Number(shopdata.preparingTime)) || undefined;
}

/** The shop's own people keep the note when it is switched off for customers. */
export const takesNote = (cart: CartForm) =>
  !cart.cart_option.disableOrdernote || (cart.isStaff && cart.gv.currentScreenUrl !== CUSTOMER_TABLET);

export function notePlaceholder({ isOnline, pickup }: CartForm): string {
  if (!isOnline) return 'Optional';
  return pickup === 'pickup' ? 'e.g. pickup time or etc' : 'Note to the restaurant';
}

export const asksGuestCount = (cart: CartForm) =>
  cart.useCustomerNo && cart.pickup === 'dinein' && (cart.tableType ?? 'dinein') === 'dinein';

/** Guests who pay after their meal see no total. */
export const showsTotal = (cart: CartForm) => !cart.fromTable || !!cart.tableOrderPayMode;

export const asksPayment = (cart: CartForm) => cart.isOnline || !!cart.tableOrderPayMode;

/** The words on the choice to pay at the counter; undefined when there is none. */
export function counterOption(cart: CartForm): string | undefined {
  if (cart.fromTable)
    return cart.tableOrderPayMode === TablePayMode.cardOrCounter
      ? cart.cart_option.tablePaySkipButton || 'Pay Cash at the Counter'
      : undefined;
  return cart.gv.user?.admin || (cart.pickup !== 'delivery' && cart.shopPayable) ? 'Pay at the Restaurant' : undefined;
}

/** The card where one is asked for, unless the customer has chosen the counter and still may. */
export function offeredPayment(cart: CartForm): CartForm['payment'] {
  const asksCard = cart.isOnline ? cart.pickup === 'delivery' || cart.appPayable : cart.tableOrderPayMode;
  if (!asksCard) return 'later';
  return counterOption(cart) ? cart.payment : 'newcard';
}

/** Why nothing on the form can place the order, where that is not plain to see. */
export function deadEnd(cart: CartForm): string | undefined {
  if (cart.payment === 'newcard') return cart.appPayable || counterOption(cart) ? undefined : NO_CARDS;
  return cart.isOnline && !cart.searchaddress ? 'Please set your address in the location settings first.' : undefined;
}

const NO_CARDS = 'This order must be paid by card, and the shop cannot take cards in the app. Please ask the staff.';

/** Why a payment stopped at the e-mail field. */
export function emailWarning({ email, emailError }: CartForm): string {
  if (!email?.trim() || !emailError) return 'Please enter your email address.';
  return emailError === true ? 'Please check your email address.' : 'Please confirm your email address, then pay again.';
}

/** What keeps the order from being placed, however it is paid. */
export function obstacle(cart: CartForm): string | undefined {
  const totals = cart.caltotal();
  if (cart.fromTable && cart.tableno === null && !cart.gv.directorder) return 'This table is not known. Please scan its code again.';
  if (cart.isOnline ? !cart.selectedOrderType : cart.pickup === 'dinein' && !takesOrderType(cart.entry, 'dinein')) return NO_SUCH_ORDERS;
  if (isBelowMinimum(totals, cart.pickup)) return BELOW_MINIMUM;
  return cart.isOnline && totals.items < 0 ? 'The total cannot be below zero.' : undefined;
}

export const BELOW_MINIMUM = `Delivery starts from ${moneyText(DELIVERY_MINIMUM)}.`;
export const NO_SUCH_ORDERS = 'The shop does not take this type of order.';

/** A card is paid by the card area's own button, and a missing code is typed further down. */
export const keepsButtonInView = (cart: CartForm) => cart.payment === 'later' && !lacksCode(cart);

const lacksCode = (cart: CartForm) => cart.setTableorderPassword && !cart.tblpwd;

const holdsBack = (cart: CartForm) => cart.onCheckout || cart.payment !== 'later' || !!cart.emailError || !!obstacle(cart);

export const disablePlaceOrder = (cart: CartForm) => holdsBack(cart) || lacksCode(cart);

export const disableCheckout = (cart: CartForm) => holdsBack(cart) || !cart.searchaddress;
