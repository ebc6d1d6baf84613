import type { GiftCard } from '#records';
import type { AlertOptions } from '#ui';

export const UNREADABLE = {
  BARCODE_FORMAT_ERROR: 'The barcode is formatted incorrectly.\nPlease check the barcode again!',
  BARCODE_TYPE_ERROR: 'The barcode type does not match the gift card format.\nPlease check the barcode number once again',
};

export const NO_AMOUNT: AlertOptions = {
  header: 'NO AMOUNT',
  message: 'There is no balance. \nIf you would like to recharge, please contact the store.',
};

export const UNREAD: AlertOptions = {
  header: 'Gift Card Removed',
  message: 'This gift card was read too long ago. \nTo pay with it, please scan or enter it again.',
};

/** Of a card's balance, or of a voucher. */
export const ON_UNFINISHED_BILL = 'It is on a bill that is not completed yet.\nTo use it here, take it off there first.';

export const deactivated = (reason?: string | null): AlertOptions => ({
  header: 'Deactivated Gift Card',
  message: reason
    ? `This gift card has been deactivated.\nPlease check again\n\nDeactivated reason: ${reason}`
    : 'This gift card has been deactivated. Please check again',
});

export function notActive({ activatedAt, deactivatedDetail }: GiftCard): AlertOptions {
  if (activatedAt) return deactivated(deactivatedDetail);
  return {
    header: 'GIFT CARD ALERT',
    message: 'This gift card has not been activated. \nPlease activate at the address written on the back of the gift card.',
  };
}
