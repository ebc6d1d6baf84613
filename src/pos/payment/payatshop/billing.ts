import { inject } from '@angular/core';
import { Turns } from '#platform';
import { type Bill, deepCopy, orderPath } from '#records';
import { foodScreensOf } from '#records/confirm';
import { BillOutdated, holdsPayments, listsOf, type Payment, releaseFields } from '#records/bills';
import { paymentsOf } from '#records/tenders';
import { askOnce, tellFailure } from '#ui';
import { BillOrderHelper } from '../bill-order-helper';
import { GiftcardReturned } from '../charged-giftcards';
import type { Grouping } from './grouping';
import { PayPart } from './pay-part';
import type { Rebuilding } from './rebuilding';
import type { Saving } from './saving';
import type { PrepaidCharging } from './tenders/prepaid-charging';

/** Puts what was paid on a stored bill: gift cards and vouchers are charged first, which may refuse; then the bill is written with its orders. */
export class Billing extends PayPart {
  private readonly orderHelper = inject(BillOrderHelper);

  /** The bill's writes, one after another. */
  readonly writes = new Turns();

  constructor(
    private readonly rebuilding: Rebuilding,
    private readonly grouping: Grouping,
    private readonly saving: Saving,
    private readonly prepaidCharging: PrepaidCharging,
  ) {
    super();
  }

  /** Every payment stands by itself at once, so only a stored bill has to follow. An order that is paid first would be lost with the page. */
  paymentsChanged() {
    const { sale, billRecord, saving } = this;
    if (billRecord.isNewOrder && !sale.onCheckout) void saving.keepUnplaced();
    billRecord.checkOwed();
    const isTendered = paymentsOf(sale.splitbill).some(entry => !entry.refunded);
    if (billRecord.isStored && isTendered && !sale.onCheckout) void this.followPayments();
  }

  /**
   * After money has moved that could not be taken again: an unfinished bill is saved, and one that was owed again is completed.
   * Never fails: staff are told when it answers false.
   */
  followPayments(): Promise<boolean> {
    const { sale, billRecord, saving, prepaidCharging } = this;
    return this.writes.take('bill', async () => {
      if (!billRecord.isStored) return saving.saveUnfinished();
      if (prepaidCharging.refundGiftcardArr.length && !(await this.chargePrepaid())) return false;
      // Staff who have only changed how a bill was paid need not complete it once more.
      if (billRecord.state === 'owed again' && sale.allpaid) await this.pay(false);
      return true;
    });
  }

  /** The bill is saved first, so that after a crash nothing is charged that no bill knows of. */
  async chargePrepaid({ orderkeyArr, ordernoArr }: Pick<Bill, 'orderkeyArr' | 'ordernoArr'> = listsOf(this.sale.docket)): Promise<boolean> {
    const { billRecord, saving, prepaidCharging } = this;
    const isSaved = !billRecord.isStored && prepaidCharging.isOnBill && (await saving.saveTempBill());
    const isCharged = await prepaidCharging.giftcardPay(orderkeyArr, ordernoArr);
    if (isSaved && !isCharged) await saving.saveUnfinished();
    return isCharged;
  }

  /** With `clears`, the orders leave their table and the board. A payment that was being stored may have completed the bill first. */
  complete(clears: boolean): Promise<boolean> {
    return this.billRecord.state === 'paid' ? this.chargePrepaid() : this.pay(clears);
  }

  private async pay(clears: boolean): Promise<boolean> {
    const { sale, billRecord, payments, saving, prepaidCharging, orderHelper } = this;
    await saving.followTable();
    try {
      if (prepaidCharging.isOnBill) await orderHelper.check(this.paymentOf(clears));
      if (!sale.allpaid || !(await this.chargePrepaid())) return false;
      const payment = this.paymentOf(clears);
      await orderHelper.storePayment(payment);
      payments.forget(payment.tenders ?? []);
    } catch (error) {
      if (error instanceof BillOutdated) {
        await this.catchUpWithOrders(error);
        return false;
      }
      if (error instanceof GiftcardReturned) prepaidCharging.dropReturned(error);
      else tellFailure(this.messages, 'The payment was not stored.', error);
      if (!billRecord.isStored) await saving.saveUnfinished();
      return false;
    }
    billRecord.completed();
    void saving.dropBilled();
    this.releaseTable();
    return true;
  }

  private paymentOf(clears: boolean): Payment {
    const { sale, billRecord, money, till } = this;
    return {
      billKey: sale.billKey,
      clears: clears && foodScreensOf(till.shop, new Date()),
      data: sale.splitbill,
      tbldata: deepCopy(sale.tbldata),
      // What another till has billed or taken off meanwhile must refuse it.
      tenders: money.onPage,
      // Paid in another way, it stays a sale of its own day.
      ...(billRecord.state === 'owed again' && { paidAt: sale.billdate }),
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
      if (!this.billRecord.isStored) await this.saving.saveTempBill();
    } else if (await this.money.isBilled()) return void this.grouping.tellOver(undefined, true);
    const advice = orders.length
      ? 'The bill has been brought up to date. Please check it before you complete it.'
      : holdsPayments(this.sale.splitbill)
        ? 'Nothing was stored here. If the guests have paid twice, please give this payment back.'
        : 'Nothing was stored here.';
    const outdated = { header: 'Payment not stored', message: `${message} ${advice}` };
    void askOnce(this.held, 'outdated', () => this.messages.alert(outdated));
  }
}
