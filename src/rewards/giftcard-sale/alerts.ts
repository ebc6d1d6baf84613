/*
 * Holds the texts of the alerts around a gift card sale, as options ready to be passed on. All are
 * constants except the one that depends on the shop's minimum.
 */
import type { AlertOptions } from '#ui';

export const CODE_NOT_SENT: AlertOptions = { header: 'Send Fail..', message: 'Verification code send fail..' };
export const WRONG_CODE: AlertOptions = { header: 'Verification Fail', message: 'Email verification failed.' };

/**
 * A minimum of 20 is named in the text as $20. With 0 there is no limit to name, so the general
 * text is used.
 */
export const incorrectAmount = (minimum: number): AlertOptions => ({
  header: 'Incorrect Amount',
  message: minimum
    ? `The minimum purchase amount is $${minimum}.\nPlease enter an amount greater than the minimum purchase amount.`
    : 'You entered an incorrect amount.\nPlease check the amount.',
});

export const CARD_NOT_SENT: AlertOptions = {
  header: 'Send E-Giftcard failed',
  message: "Failed to send e-giftcard. Please check the recipient's email address again.",
};

export const PURCHASED: AlertOptions = {
  header: 'Purchase successful',
  message: 'Your gift card purchase was successful.\nThank you for using SERVORA.',
};
