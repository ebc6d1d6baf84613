/*
 * Holds the alert texts for turning a gift card off or on, and for a card that is already off.
 */
import type { AlertOptions } from '#ui';

/**
 * An empty, null or left-out reason drops the last paragraph.
 */
export const deactivated = (reason?: string | null): AlertOptions => ({
  header: 'Deactivated Gift Card',
  message: `This gift card has been deactivated. \nIf you want top-up, please activate it first.${reason ? ` \n\n Deactivated reason : ${reason}` : ''}`,
});

/**
 * The page stores the value, not the label: ticking '2. Lost gift card' stores 'lost gift card'.
 */
export const DEACTIVATE = {
  header: 'Deactivate Gift Card',
  message: 'Would you like to deactivate this gift card?',
  options: [
    { label: '1. Incorrect use', value: 'incorrect use' },
    { label: '2. Lost gift card', value: 'lost gift card' },
    { label: '3. Be stolen', value: 'be stolen' },
  ],
  buttons: ['Cancel', 'OK'],
};

export const ACTIVATE: AlertOptions = { header: 'Activate Gift Card', message: 'Would you like to activate this gift card?' };
