/*
 * Asks what was put into the cash drawer or taken out of it, and what for, in a form that starts
 * with the values of the given entry.
 */
import { type CashInOut, typedAmount } from '#records';
import type { FormField, Messages } from '#ui';

const AMOUNT: FormField = { type: 'number', min: 0, attributes: { inputmode: 'decimal', step: 0.01 } };

/** It stays open while a purpose has no amount. With nothing typed it answers three empty texts. */
export const askForCashEntry = (messages: Messages, { cashin, cashout, reason }: Pick<CashInOut, 'cashin' | 'cashout' | 'reason'>) =>
  messages.form({
    header: 'Cash Drawer Opened',
    subHeader: 'Cash In / Out',
    fields: {
      cashin: { ...AMOUNT, label: 'Cash In', placeholder: 'Amount of Putting cash in', value: cashin },
      cashout: { ...AMOUNT, label: 'Cash Out', placeholder: 'Amount of Taking cash out', value: cashout },
      reason: { label: 'purpose', placeholder: 'Purpose (optional)', value: reason },
    },
    buttons: ['Cancel', 'Done'],
    check: typed => {
      const amounts = [typed.cashin, typed.cashout].filter(Boolean);
      // With 20 in one field and nothing in the other, the 20 alone is checked. Without an amount
      // the form passes if the purpose is empty too.
      const isUsable = amounts.length ? amounts.every(amount => typedAmount(amount) !== undefined) : !typed.reason;
      return isUsable || 'Please enter amount of cash that put in or take out';
    },
  });
