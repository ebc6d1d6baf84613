import { moneyText, refundCheckPath, roundToCent } from '#records';
import type { Transaction } from '../documents';
import type { Charge, Purchase } from '../ordering/cards/ledger';
import { askForRefund } from '../tell-staff';

/**
 * Counts what the bank has sent back of an order's refunds, and with a minus what has been refunded since. The boards ask for the rest, until
 * none is left. Reads now, and gives the step that writes.
 */
export async function countSentBack(transaction: Transaction, { reference, purchase }: Charge & { purchase: Purchase }, dollars: number) {
  const { shopkey, orderno } = purchase;
  const path = refundCheckPath(shopkey, reference);
  const { sentBack = 0 } = (await transaction.get(path)) ?? {};
  const left = roundToCent(sentBack + dollars);
  return () => {
    const message = `The bank has sent back the refund of ${moneyText(left)} for #${orderno}: the customer has not got it. Please refund it again.`;
    if (left > 0) askForRefund(transaction, shopkey, reference, message, left);
    else if (sentBack) transaction.delete(path);
  };
}
