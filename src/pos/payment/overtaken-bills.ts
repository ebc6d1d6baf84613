import { Injectable } from '@angular/core';
import { GiftcardService } from '#rewards/giftcards';
import { Database, errorCode } from '#platform';
import { isPaid, type Order, orderPath, type SubBill, type TempBill } from '#records';
import { holdsPayments, listsOf } from '#records/bills';
import { isOverWithout } from '#records/giftcards';
import { cancelledText, SavedBills, unbilledText } from './saved-bills';

/** A card that is gone gets nothing back, and must not keep staff from hearing of the other money. */
function unlessDeleted(error: unknown) {
  if (errorCode(error) !== 'functions/not-found') throw error;
}

const warn = (error: unknown) => console.warn('Money may have been taken for a bill that was paid elsewhere.', error);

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
    const overtaken: [TempBill, Order[]][] = [];
    // A draft comes after the bill that it went on from, and holds more.
    for (const saved of (await this.savedBills.onDevice(shopkey)).toReversed()) {
      const orders = await this.ordersIfOver(saved).catch(warn);
      if (orders) overtaken.push([saved, orders]);
      // The money still counts for an order that is unpaid.
      else known.push(...(saved.bill ?? []));
    }
    for (const [saved, orders] of overtaken) await this.settleOne(saved, orders, known).catch(warn);
  }

  private async ordersIfOver({ unplaced, tbldata, bill }: TempBill) {
    const { orderkeyArr } = listsOf(tbldata[0]);
    if (unplaced || !orderkeyArr.length || !holdsPayments(bill)) return undefined;
    // This device may have queued the bill itself.
    await this.db.delivered();
    const orders = await Promise.all(orderkeyArr.map(orderkey => this.db.get(orderPath(orderkey), { serverOnly: true })));
    const over = orders.flatMap(order => (order && isOverWithout(order) ? order : []));
    return over.length === orders.length ? over : undefined;
  }

  private async settleOne(saved: TempBill, orders: Order[], known: SubBill[]) {
    const { unsentOf, tbldata, bill } = saved;
    const { orderkeyArr } = listsOf(tbldata[0]);
    // Staff may have gone on with it here while this waited.
    const left = await this.savedBills.onDevice(tbldata[0].detail.shopkey);
    if (!left.some(({ saveddate }) => saveddate.time === saved.saveddate.time)) return;

    const charged = bill.flatMap(({ paid = [] }) => paid.filter(entry => entry.type === 'GiftCard' && entry.paidLogId && !entry.refund));
    await Promise.all(charged.map(entry => this.giftcardService.doRefundGiftcard(entry, orderkeyArr).catch(unlessDeleted)));
    // The table's bill on the server is told of when it gets there.
    if (unsentOf) return;
    await this.savedBills.giveUp(saved, known, orders.some(isPaid) ? unbilledText : cancelledText);
    known.push(...bill);
  }
}
