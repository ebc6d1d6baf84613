import { hadTooManyTries } from '#ui';

export const LOCKED_OUT = { header: 'Barcode Check Error', message: 'The number of times that can be checked has been exceeded.' };
export const INVALID = {
  header: 'Barcode Check Fail',
  message: 'The barcode information is incorrect.\nPlease check the barcode number or CVV again.',
};
export const NOT_ACTIVATED = { header: 'Barcode check fail', message: 'It is not an activated gift card.\nPlease contact the store' };
export const WRONG_CODE = {
  header: 'Validation Fail',
  message: 'The verification code registered to your gift card does not match.\nPlease check again.',
};
export const NOT_SENT = { header: 'Send Fail', message: 'Giftcard resending failed.\nPlease check Email Address once again.' };

const NO_ANSWER = { header: 'No answer', message: 'The gift card could not be checked.\nCheck the connection and try again.' };

/** Wrong codes count for the card too, so another network may not help. Tills count apart. */
const TOO_MANY_CODES = { ...LOCKED_OUT, message: 'There were too many wrong codes today.\nPlease ask the shop, or try again tomorrow.' };

/** For a check that the cloud did not judge. */
export const alertOf = (error: unknown) => (hadTooManyTries(error) ? TOO_MANY_CODES : NO_ANSWER);
