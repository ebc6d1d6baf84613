import type { GiftCard } from '#records';
import type { AlertOptions } from '#ui';

const NOT_FOUND = 'That gift card does not exist.\nPlease check the barcode number or cvv once again.';

const reasons: Record<string, string | undefined> = {
  BARCODE_FORMAT_ERROR: 'The barcode is formatted incorrectly.\nPlease check the barcode again!',
  BARCODE_TYPE_ERROR: 'The barcode type does not match the gift card format.\nPlease check the barcode number once again',
  SHOPKEY_ERROR: 'This gift card was not issued by this restaurant, \nor the barcode number or CVV does not match. \nPlease check again',
  EXPIRED: 'This gift card has expired.\nPlease check the barcode number or cvv once again.',
};

export const scanFailed = (error?: string): AlertOptions => ({ header: 'BARCODE SCAN FAIL', message: reasons[error ?? ''] ?? NOT_FOUND });

export const NO_AMOUNT: AlertOptions = {
  header: 'NO AMOUNT',
  message: 'There is no balance. \nIf you would like to recharge, please contact the store.',
};

export function notActive({ activatedAt, deactivatedDetail }: GiftCard): AlertOptions {
  if (!activatedAt)
    return {
      header: 'GIFT CARD ALERT',
      message: 'This gift card has not been activated. \nPlease activate at the address written on the back of the gift card.',
    };
  return {
    header: 'Deactivated Gift Card',
    message: deactivatedDetail
      ? `This gift card has been deactivated.\nPlease check again\n\nDeactivated reason: ${deactivatedDetail}`
      : 'This gift card has been deactivated. Please check again',
  };
}
