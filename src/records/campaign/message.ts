import { amountText } from '../money';

/** Characters are counted as 16-bit units, whatever their alphabet. */
export const ONE_CREDIT_LENGTH = 160;
export const LONGEST_MESSAGE = 320;
/** Dollars. */
const CREDIT_PRICE = 0.18;

/** Where each recipient's copy has their `sbid`. */
export const SBID_PLACEHOLDER = '0000';

/** Ends every campaign. */
export const optOutLine = (webOrigin: string) => `\nOptout:${webOrigin}/o/${SBID_PLACEHOLDER}`;

/** What was typed of a stored message, under whichever address the app was reached then. */
export const mainTextOf = (message = '') => message.replace(/\n?Optout:\S*\/o\/\d+$/, '');

export const messageFor = (message: string, sbid: string) => message.replace(/\/o\/\d+$/, `/o/${sbid}`);

export const creditsFor = (message: string) => (message.length > ONE_CREDIT_LENGTH ? 2 : 1);

/** "3.60"; 0 for a message that is too long to be sent. */
export const estimatedExpense = (message: string, recipients: number) =>
  message.length > LONGEST_MESSAGE ? 0 : amountText(creditsFor(message) * CREDIT_PRICE * recipients);

export const OPT_OUT_REASONS = [
  'I am not interested in your offers',
  'I got too many messages from your shop',
  'I got many messages from other shops',
  'I moved, your shop is too far to reach',
] as const;

/** All that an opt-out link tells. */
export interface OptOutShop {
  name: string;
  picture?: string;
}
