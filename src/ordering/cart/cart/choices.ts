import type { FormField } from '#ui';
import { localDate, shopClock } from '#records';
import { consentModal, paxPopover } from '../dialogs';
import { lineNotices } from '../checkout/ordering-rules';
import { getdatepickarray, pickupTimeOf } from '../checkout/pickup-time';
import type { CartScreen } from './cart-screen';

const MOST_GUESTS = 100;

/** Asks until it is answered, or the cart has gone. */
export async function showCustomAlert(cart: CartScreen) {
  const { label, inputholder, inputmode } = cart.gv.cartcustom ?? {};
  while (!cart.customMemo) {
    const question = cart.messages.form({
      header: 'Required Info',
      message: label,
      fields: { ip: { placeholder: inputholder ?? '', type: (inputmode || 'text') as FormField['type'] } },
      buttons: ['Done'],
      backdropDismiss: false,
    });
    cart.held.open('question', () => question.dismiss);
    cart.customMemo = (await cart.held.latest('answer', question))?.values.ip.trim() ?? '';
    if (!cart.customMemo) cart.presentToast('Please fill in the field.');
  }
}

export function haveNoticeRequiredItems({ entry, messages }: CartScreen) {
  const message = lineNotices(entry.item);
  if (message) void messages.alert({ header: 'Notice', message, buttons: [] });
}

export function notifyPreparingTime({ messages }: CartScreen) {
  void messages.alert({
    header: 'Preparing Time',
    message:
      'The estimated time is the preparation time\nper customer expected by the store.\n\nDepending on your order, the time may take less or more.',
    buttons: ['Okay'],
  });
}

export function adjustNumberPeople(cart: CartScreen, up: boolean) {
  if (cart.hasPaxVariableMenu.length) return cart.unableChangePeopleAlert();
  if (!up) cart.pax = Math.max(cart.pax - 1, 1);
  else if (cart.pax < MOST_GUESTS) cart.pax++;
}

export async function askGuestCount(cart: CartScreen, event: Event) {
  if (cart.hasPaxVariableMenu.length) return cart.unableChangePeopleAlert();
  const { data } = await cart.dialogs.open(cart.held, paxPopover, {}, { event });
  if (data) cart.pax = Number(data.pax);
}

export function unableChangePeopleAlert({ messages }: CartScreen) {
  void messages.alert({
    header: 'Disable to change number of customers',
    message: 'Please ask to adjust the number of customers at the counter if necessary.',
  });
}

export async function choosePickupTime(cart: CartScreen, choice: CartScreen['scheduleOrderType']) {
  cart.scheduleOrderType = choice;
  if (choice === 'asap') cart.scheduleOrderTime = undefined;
  if (choice === 'asap' || !cart.shopdata.openhours) return;

  const today = localDate(shopClock(cart.shopdata, new Date()));
  const picked = await cart.messages.pick({ columns: getdatepickarray(today, cart.scheduleOrderTime) });
  cart.scheduleOrderTime = picked && pickupTimeOf(picked[0], picked[1]);
  cart.scheduleOrderType = picked ? 'schedule' : 'asap';
}

export function skipPaymentAlert({ cart_option, held, dialogs }: CartScreen) {
  const { tablePaySkipAlertToggle, tablePaySkipAlert: alert } = cart_option;
  if (!tablePaySkipAlertToggle || !alert?.title || !alert.message) return;
  void dialogs.open(held, consentModal, { alert });
}
