import { inject } from '@angular/core';
import { Turns } from '#platform';
import { deepCopy, orderPath, type SubBill } from '#records';
import { BillOutdated, holdsPayments, listsOf, type Payment, releaseFields } from '#records/bills';
import { paymentsBeyond, paymentsOf } from '#records/tenders';
import { askOnce, tellFailure } from '#ui';
import { BillOrderHelper } from '../bill-order-helper';
import { GiftcardReturned } from '../charged-giftcards';
import type { Books } from './books';
import type { Grouping } from './grouping';
import type { Rebuilding } from './rebuilding';
import type { Saving } from './saving';
import type { Taken } from './taken';
import type { Prepaid } from './tenders/prepaid';
import { PayPart } from './pay-part';

/** The payments that are on one and not on the other. */
const idsBeyond = (bills: SubBill[], others: SubBill[]) => {
  const known = paymentsOf(others).map(({ tender }) => tender);
  return paymentsOf(bills).flatMap(({ tender }) => (tender && !known.includes(tender) ? tender : []));
};

/** Stores a payment: gift cards and vouchers first, which may refuse; then the bill with its orders. */
export class Storing extends PayPart {
  private readonly orderHelper = inject(BillOrderHelper);

  /** The bill's writes, one after another. */
  readonly writes = new Turns();

  constructor(
    private readonly books: Books,
    private readonly taken: Taken,
    private readonly rebuilding: Rebuilding,
    private readonly grouping: Grouping,
    private readonly saving: Saving,
    private readonly prepaid: Prepaid,
  ) {
    super();
  }

  /** Every payment stands by itself at once. What it takes the place of after a reset is taken off. */
  keepTenders() {
    const { sale, books, taken } = this;
    const { storedBill } = books;
    const isTendered = paymentsBeyond(storedBill?.data ?? [], sale.splitbill).some(entry => !entry.refunded);
    if (storedBill && isTendered) taken.takeOff(idsBeyond(storedBill.data, sale.splitbill), 'reset');
    taken.keep();
    if (!storedBill) return;
    books.isOwedAgain ||= storedBill.isCompleted && !sale.onlinepay && (!sale.allpaid || (!!books.previousbillid && isTendered));
    books.noteStored({ data: sale.splitbill, tbldata: sale.tbldata }, storedBill.isCompleted && !books.isOwedAgain);
    if (isTendered && !sale.onCheckout) void this.keepPayments();
  }

  /**
   * Money has moved: the stored bill learns of it, and an unfinished one is saved, so that it outlives a crash. Never fails: staff are told
   * when it answers false.
   */
  keepPayments(): Promise<boolean> {
    const { sale, books, saving, prepaid } = this;
    return this.writes.take('bill', async () => {
      const isKept = await (!books.storedBill ? saving.saveUnfinished() : !prepaid.refundGiftcardArr.length || this.update());
      // Staff who have only changed how a bill was paid need not complete it once more.
      if (isKept && books.isOwedAgain && sale.allpaid) await this.pay(false);
      return isKept;
    });
  }

  /** The bill is saved first, so that after a crash nothing is charged that no bill knows of. */
  async settleTenders(orderkeyArr: string[], ordernoArr: string[]): Promise<boolean> {
    const { books, saving, prepaid } = this;
    const isSaved = !books.storedBill && prepaid.isOnBill && (await saving.saveTempBill());
    const isSettled = await prepaid.giftcardPay(orderkeyArr, ordernoArr);
    if (isSaved && !isSettled) await saving.saveUnfinished();
    return isSettled;
  }

  /** For a bill whose orders are paid already. */
  update() {
    const { orderkeyArr, ordernoArr } = listsOf(this.sale.docket);
    return this.settleTenders(orderkeyArr, ordernoArr);
  }

  /** With `clears`, the orders leave their table. */
  async pay(clears: boolean): Promise<boolean> {
    const { sale, books, saving, prepaid, orderHelper } = this;
    await saving.followTable();
    const { orderkeyArr, ordernoArr } = listsOf(sale.docket);
    try {
      if (prepaid.isOnBill) await orderHelper.check(this.paymentOf(clears));
      if (!sale.allpaid || !(await this.settleTenders(orderkeyArr, ordernoArr))) return false;
      const payment = this.paymentOf(clears);
      await orderHelper.storePayment(payment);
      this.taken.forget(payment.tenders ?? []);
      books.noteStored(payment, true);
    } catch (error) {
      if (error instanceof GiftcardReturned) {
        prepaid.dropReturned(error);
        if (!books.storedBill) await saving.saveUnfinished();
      } else if (error instanceof BillOutdated) await this.catchUpWithOrders(error);
      else {
        if (!books.storedBill) await saving.saveTempBill();
        tellFailure(this.messages, 'The payment was not stored.', error);
      }
      return false;
    }
    books.previousbillid = null;
    books.isOwedAgain = false;
    void saving.dropBilled();
    this.releaseTable();
    return true;
  }

  private paymentOf(clears: boolean): Payment {
    const { sale, books } = this;
    return {
      billKey: sale.billKey,
      clears,
      data: sale.splitbill,
      tbldata: deepCopy(sale.tbldata),
      // What another till has billed or taken off meanwhile must refuse it.
      tenders: this.taken.onPage,
      // Paid in another way, it stays a sale of its own day.
      ...(books.isOwedAgain && { paidAt: sale.billdate }),
    };
  }

  /** In a shop that keeps paid dockets on their table, they go with the table's last bill. */
  private releaseTable() {
    const { gv, db } = this;
    const { docket, paidbefore } = this.sale;
    if (paidbefore) return;
    const released = { ...releaseFields(docket.detail), 'detail.processdone': true };
    for (const orderkey of gv.autoRemovePaidDocketWhenDone ? [] : gv.tableDocketsAPADOrderkeys)
      db.update(orderPath(orderkey), released).catch(error => console.warn('A paid docket stays on its table.', error));
  }

  /** The bill is made anew of the orders that can still be paid, and keeps what was tendered. */
  private async catchUpWithOrders({ orders, message }: BillOutdated) {
    if (orders.length) {
      this.rebuilding.catchUpWithOrders(orders);
      if (!this.books.storedBill) await this.saving.saveTempBill();
    } else if (await this.taken.isBilled()) return void this.grouping.tellPaid(true);
    const advice = orders.length
      ? 'The bill has been brought up to date. Please check it before you complete it.'
      : holdsPayments(this.sale.splitbill)
        ? 'Nothing was stored here. If the guests have paid twice, please give this payment back.'
        : 'Nothing was stored here.';
    const outdated = { header: 'Payment not stored', message: `${message} ${advice}` };
    void askOnce(this.held, 'outdated', () => this.messages.alert(outdated));
  }
}
