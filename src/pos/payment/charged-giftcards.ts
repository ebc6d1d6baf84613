import { errorCode, type Transaction } from '#platform';
import { docIn, giftcardLogPath } from '#records';
import type { Payment } from '#records/bills';
import { paymentsOf } from '#records/tenders';

/** A gift card on the bill has got its money back meanwhile. */
export class GiftcardReturned extends Error {
  constructor(readonly paidLogId: string) {
    super('A gift card on this bill has got its money back.');
  }
}

/** Fails with `GiftcardReturned`. In the transaction that stores the bill, so that no till can take a card off unnoticed. */
export async function checkGiftcards(payment: Payment, transaction: Transaction) {
  for (const { type, id, paidLogId, refunded } of paymentsOf(payment.data)) {
    if (type !== 'GiftCard' || !id || !paidLogId || refunded) continue;
    const logged = await transaction.get(docIn(giftcardLogPath(id), paidLogId)).catch(error => {
      // A card that has been deleted has paid all the same.
      if (errorCode(error) !== 'permission-denied') throw error;
    });
    if (logged?.status === 'cancel' || logged?.status === 'refund') throw new GiftcardReturned(paidLogId);
  }
}
