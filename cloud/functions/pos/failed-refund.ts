import { orderPath, orderRefundPath, roundToCent } from '#records';
import { deleteField } from '../documents';
import type { Resources } from '../function';
import type { Charge } from '../ordering/cards/ledger';
import type { FailedRefund } from '../outside';
import { beginOfWeek } from './late-refunds';
import { refundsPath } from './refund-in-turn';
import { REST } from './refundpay';
import { countSentBack } from './sent-back';

/**
 * The bank has sent back a refund that it had taken days before: then it no longer counts, and the boards ask for it again. Tells whether
 * that is so. A week that is paid out stays as it was, and the books of a shop's own account follow its bills.
 */
export const takeBackRefund = ({ payment, refund }: FailedRefund, charge: Charge, { documents, now }: Resources) =>
  documents.transaction(async transaction => {
    const { reference, purchase } = charge;
    const [refunds, order] = await Promise.all([transaction.get(refundsPath(payment)), transaction.get(orderPath(reference))]);
    const { list = [], refused = [] } = refunds ?? {};
    // The bank has told so before.
    if (refused.includes(refund)) return true;
    const failed = list.find(one => one.isDone && one.pspReference === refund);
    const { piid, charged, refunded, refundamount = 0 } = order?.orderinfo ?? {};
    if (!failed || !purchase || !charged || piid !== payment || failed.createdDate < beginOfWeek(now)) return false;
    const isRest = failed.name === REST;
    // No further part goes back after the rest.
    if (refunded && !isRest) return false;

    const amount = failed.cents / 100;
    const askAgain = await countSentBack(transaction, { ...charge, purchase }, amount);
    transaction.set(refundsPath(payment), { list: list.filter(one => one !== failed), refused: [...refused, refund] });
    transaction.delete(orderRefundPath(`${payment}-${failed.name}`));
    transaction.update(orderPath(reference), {
      'orderinfo.charged': { ...charged, refunded: roundToCent(charged.refunded - amount) },
      ...(isRest ? { 'orderinfo.refunded': deleteField() } : { 'orderinfo.refundamount': roundToCent(refundamount - amount) }),
    });
    askAgain();
    return true;
  });
