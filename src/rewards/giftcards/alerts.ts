/*
 * Holds alert options for gift cards.
 */
import type { AlertOptions } from '#ui';

/**
 * With backdropDismiss off, a tap beside the alert does not close it.
 */
export const AMOUNT_ERROR: AlertOptions = {
  header: 'Amount Error',
  message: 'The input value for amount is incorrect. \nPlease check the amount again.',
  backdropDismiss: false,
};

export const EXPIRED: AlertOptions = { header: 'Expired Gift Card', message: 'This gift card has expired.' };
