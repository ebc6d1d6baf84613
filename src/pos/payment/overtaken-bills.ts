import { Injectable } from '@angular/core';
import { GiftcardService } from '#rewards/giftcards';
import { Database, errorCode } from '#platform';
import { isPaid, orderPath, type SubBill, type TempBill } from '#records';
import { holdsPayments, listsOf } from '#records/bills';
import { isOverWithout } from '#records/giftcards';
import { cancelledText, SavedBills, unbilledText } from './saved-bills';

/** A card that is gone gets nothing back, and must not keep staff from hearing of the other money. */
function unlessDeleted(error: unknown) {
  if (errorCode(error) !== 'functions/not-found') throw error;
}

/** Bills that this device has saved, and whose orders another till was then paid for or has cancelled. Nobody would open them again. */
@Injectable({ providedIn: 'root' })
export class OvertakenBills {
  private settling?: Promise<void>;

  constructor(
    private readonly db: Database,
    private readonly savedBills: SavedBills,
    private readonly giftcardService: GiftcardService,
  ) {}

  /** Gift cards get their money back, and staff are told of any other. Never fails. */
  settle(shopkey: string) {
    // Without a connection the board may be shown a hundred times before the first of them can end.
    return (this.settling ??= this.settleAll(shopkey).finally(() => (this.settling = undefined)));
  }

  private async settleAll(shopkey: string) {
    const known: SubBill[] = [];
    // A draft comes after the bill that it went on from, and holds more.
    for (const saved of (await this.savedBills.onDevice(shopkey)).toReversed())
      await this.settleOne(saved, known).catch(error =>
        console.warn('Money may have been taken for a bill that was paid elsewhere.', error),
      );
  }

  private async settleOne(saved: TempBill, known: SubBill[]) {
    const { unplaced, unsentOf, tbldata, bill } = saved;
    const { orderkeyArr } = listsOf(tbldata[0]);
    if (unplaced || !orderkeyArr.length || !holdsPayments(bill)) return;
    // This device may have queued the bill itself.
    await this.db.delivered();
    const orders = await Promise.all(orderkeyArr.map(orderkey => this.db.get(orderPath(orderkey), { serverOnly: true })));
    // The money still counts for an order that is unpaid.
    if (!orders.every(order => order && isOverWithout(order))) return void known.push(...bill);
    // Staff may have gone on with it here while this waited.
    const left = await this.savedBills.onDevice(tbldata[0].detail.shopkey);
    if (!left.some(({ saveddate }) => saveddate.time === saved.saveddate.time)) return;

    const charged = bill.flatMap(({ paid = [] }) => paid.filter(entry => entry.type === 'GiftCard' && entry.paidLogId && !entry.refund));
    await Promise.all(charged.map(entry => this.giftcardService.doRefundGiftcard(entry, orderkeyArr).catch(unlessDeleted)));
    // The table's bill on the server is told of when it gets there.
    if (unsentOf) return;
    await this.savedBills.giveUp(saved, known, orders.some(order => order && isPaid(order)) ? unbilledText : cancelledText);
    known.push(...bill);
  }
}
