import { Injectable } from '@angular/core';
import { GiftcardService } from '#rewards/giftcards';
import { Database, errorCode, type Transaction } from '#platform';
import { docIn, giftcardLogPath, type Order, orderPath, type TempBill } from '#records';
import type { Payment } from '#records/bills';
import { isPaidOtherwise } from '#records/giftcards';
import { SavedBills } from './saved-bills';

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

/** Gift cards that were charged for a bill which this device never stored, because the app ended first. */
@Injectable({ providedIn: 'root' })
export class ChargedGiftcards {
  constructor(
    private readonly db: Database,
    private readonly savedBills: SavedBills,
    private readonly giftcardService: GiftcardService,
  ) {}

  /** Gives them their money back once the guests have paid at another till. Never fails. */
  async release(shopkey: string) {
    for (const saved of await this.savedBills.onDevice(shopkey))
      await this.releaseOf(saved).catch(error => console.warn('A gift card may still be charged for a bill paid elsewhere.', error));
  }

  private async releaseOf({ unplaced, tbldata: [docket], bill }: TempBill) {
    const { orderkeyArr = [] } = docket;
    const charged = bill.flatMap(({ paid = [] }) => paid.filter(entry => entry.type === 'GiftCard' && entry.paidLogId && !entry.refund));
    if (unplaced || !charged.length || !orderkeyArr.length) return;
    // This device may have queued the bill itself.
    await this.db.delivered();
    const orders = await Promise.all(orderkeyArr.map(orderkey => this.db.get(orderPath(orderkey), { serverOnly: true })));
    if (!orders.every(order => order && isPaidOtherwise(order))) return;
    await Promise.all(charged.map(entry => this.giftcardService.doRefundGiftcard(entry, orderkeyArr)));
  }
}
