/*
 * Holds the alerts of the check dialog: codes that cannot be read, a card that changed meanwhile,
 * and the two kinds of success.
 */
import { type AlertOptions, rich } from '#ui';

const CHECK_AGAIN = 'Please check the barcode number or cvv once again.';

export const UNREADABLE = {
  BARCODE_FORMAT_ERROR: `The barcode is formatted incorrectly.\n${CHECK_AGAIN}!`,
  BARCODE_TYPE_ERROR: `The barcode type does not match the gift card format.\n${CHECK_AGAIN}`,
};

export const CHANGED: AlertOptions = {
  header: 'Gift Card Changed',
  message: 'This gift card was changed on another device, so nothing was added.\nPlease check it again.',
};

/**
 * A tap on the backdrop does not close a success message, so the date to be written on the card is
 * not lost by a stray tap.
 */
const done = (message: AlertOptions['message']): AlertOptions => ({ header: 'Gift Card Activate', message, backdropDismiss: false });

export const toppedUp = (amount: string) => done(rich`The amount of this gift card topped up by <b>$ ${amount}.</b>`);

export function activated(at: Date) {
  // getMonth counts from 0, hence the + 1: 5 March 2024 gives 5/3/2024, in the device's own time
  // zone.
  const day = [at.getDate(), at.getMonth() + 1, at.getFullYear()].join('/');
  return done(rich`This gift card is activated.<br>Please be sure to write the <b>Issued(purchase) Date</b><br><b>${day}</b>`);
}
