import { Injectable } from '@angular/core';
import { GiftcardService } from '#rewards/giftcards';
import { Database } from '#platform';
import { type Order, orderPath, type PaidEntry, type TempBill } from '#records';
import { billsOfOrders } from '#records/bills';
import { SavedBills } from './saved-bills';

/** Whether the server has a bill of these orders that the payment stands on. */
export async function isOnStoredBill(db: Database, shopkey: string, orderkeys: string[], paidLogId: PaidEntry['paidLogId']) {
  const bills = await db.list(billsOfOrders(shopkey, orderkeys), { serverOnly: true });
  return bills.some(({ data }) => data.data.some(({ paid }) => paid?.some(entry => entry.paidLogId === paidLogId)));
}

/** By a bill or by the guest's phone. What staff only mark as paid may have been paid with the very card that was charged. */
const isPaidElsewhere = ({ orderinfo: { paid, billKey } }: Order) => paid === 'app-paid' || (paid === 'paid' && !!billKey);

/** Gift cards that were charged for a bill which this device never stored, because the app ended first. */
@Injectable({ providedIn: 'root' })
export class ChargedGiftcards {
  private readonly released = new Set<string>();

  constructor(
    private readonly db: Database,
    private readonly savedBills: SavedBills,
    private readonly giftcardService: GiftcardService,
  ) {}

  /** Gives them their money back once the guests have paid at another till. Never fails. */
  async release(shopkey: string) {
    for (const saved of await this.savedBills.onDevice(shopkey))
      await this.releaseOf(saved, shopkey).catch(error =>
        console.warn('A gift card may still be charged for a bill paid elsewhere.', error),
      );
  }

  private async releaseOf({ unplaced, tbldata: [docket], bill }: TempBill, shopkey: string) {
    const { orderkeyArr = [] } = docket;
    const charged = bill.flatMap(({ paid = [] }) => paid.filter(entry => entry.type === 'GiftCard' && entry.paidLogId && !entry.refund));
    if (unplaced || !charged.length || !orderkeyArr.length) return;
    // Orders become paid in the commit that stores their bill, so a bill that is looked for after them is there.
    const orders = await Promise.all(orderkeyArr.map(orderkey => this.db.get(orderPath(orderkey), { serverOnly: true })));
    if (!orders.every(order => order && isPaidElsewhere(order))) return;
    await Promise.all(charged.map(entry => this.giveBack(entry, orderkeyArr, shopkey)));
  }

  private async giveBack(entry: PaidEntry, orderkeys: string[], shopkey: string) {
    const { paidLogId = '' } = entry;
    if (this.released.has(paidLogId) || (await isOnStoredBill(this.db, shopkey, orderkeys, paidLogId))) return;
    await this.giftcardService.doRefundGiftcard(entry);
    this.released.add(paidLogId);
  }
}
