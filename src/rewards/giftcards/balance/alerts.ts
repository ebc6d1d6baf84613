import { hadTooManyTries, TOO_MANY_TRIES } from '#ui';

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

/** For a check that the cloud did not judge. */
export const alertOf = (error: unknown) => (hadTooManyTries(error) ? { ...LOCKED_OUT, message: TOO_MANY_TRIES } : NO_ANSWER);
