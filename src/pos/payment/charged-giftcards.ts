import { errorCode, type Transaction } from '#platform';
import { docIn, giftcardLogPath, type Order } from '#records';
import type { Payment } from '#records/bills';

/** A gift card on the bill has got its money back meanwhile. */
export class GiftcardReturned extends Error {
  readonly reason = 'returned';

  constructor(readonly paidLogId: string) {
    super('A gift card on this bill has got its money back.');
  }
}

const chargesOn = ({ data }: Payment) =>
  data
    .flatMap(({ paid = [] }) => paid)
    .flatMap(({ type, id, paidLogId, refunded }) => (type === 'GiftCard' && id && paidLogId && !refunded ? { id, paidLogId } : []));

/** Fails with `GiftcardReturned`. In the transaction that stores the bill, so that no till can take a card off unnoticed. */
export async function checkGiftcards(payment: Payment, transaction: Transaction) {
  for (const { id, paidLogId } of chargesOn(payment)) {
    const logged = await transaction.get(docIn(giftcardLogPath(id), paidLogId)).catch(error => {
      // A card that has been deleted has paid all the same.
      if (errorCode(error) !== 'permission-denied') throw error;
    });
    if (logged?.status === 'cancel' || logged?.status === 'refund') throw new GiftcardReturned(paidLogId);
  }
}

/** The same by the device's copies of the orders: a card's return is among their changes, under the payment's id. */
export function checkKnownReturns(payment: Payment, orders: (Order | undefined)[]) {
  const changes = orders.flatMap(order => order?.lineChanges?.ids ?? []);
  const returned = chargesOn(payment).find(({ paidLogId }) => changes.includes(paidLogId));
  if (returned) throw new GiftcardReturned(returned.paidLogId);
}
