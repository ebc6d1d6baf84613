import { inject } from '@angular/core';
import { Database, type Held, unlessSilent } from '#platform';
import { isEqual, moneyText, type SubBill, sumOf } from '#records';
import { BillOutdated, billsOfOrders, cashOutsOf, holdsPayments, keptOf, listsOf, subBillsOf } from '#records/bills';
import { withoutMarks } from '#records/tenders';
import { askOnce, Messages, rich } from '#ui';
import { BillOrderHelper } from '../bill-order-helper';
import { dropCashOuts } from '../cash-outs';
import { isTaken, SavedBills } from '../saved-bills';
import type { Books } from './books';
import type { Finishing } from './finishing';
import type { Recall } from './recall';
import { paymentsBeyond, timesOf } from './rules/merge';
import type { Sale } from './sale';
import type { Saving } from './saving';
import type { Storing } from './storing';
import { tendersOf } from './tenders/prepaid';

/** The way out without a completed payment: back, with or without saving. */
export class Leaving {
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly savedBills = inject(SavedBills);
  private readonly orderHelper = inject(BillOrderHelper);

  constructor(
    private readonly sale: Sale,
    private readonly books: Books,
    private readonly recall: Recall,
    private readonly saving: Saving,
    private readonly storing: Storing,
    private readonly finishing: Finishing,
    private readonly leave: (keepsDraft?: boolean) => Promise<void>,
    private readonly held: Held,
  ) {}

  async backbutton() {
    const { sale, books, recall } = this;
    if (sale.onCheckout) return;
    if (books.storedBill) {
      if (!books.hasUnstoredPayments || (await this.keepOrLose())) await this.leave();
      return;
    }
    if (!sale.bill) return this.leave();
    // Staff are not asked about a placed takeaway: what was paid for it is on the bill again when they come back.
    if (recall.isSkipped || sale.docket.orderinfo.pickup === 'pickup')
      return books.isNewOrder ? this.leaveNewOrder() : this.leave(!recall.isSkipped);
    return this.backButtonFunc(isEqual(sale.splitbill.map(withoutMarks), sale.keptBill.map(withoutMarks)));
  }

  async backButtonFunc(isUnchanged: boolean): Promise<void> {
    const { sale, books, recall, saving } = this;
    if (books.isNewOrder) return isUnchanged && !recall.savedBill ? this.leaveUnplaced() : this.askToPlace();
    if (isUnchanged && !holdsPayments(sale.splitbill) && !cashOutsOf(sale.splitbill).length) return this.leave();
    if (await this.isPaidElsewhere()) return this.leavePaidElsewhere(isUnchanged);
    if (isUnchanged) return this.leave();
    if (recall.savesOnServer) {
      if (await saving.saveTempBill()) await this.leave();
      return;
    }

    const answer = await askOnce(this.held, 'leave', () =>
      this.messages.alert({
        header: 'Save changes',
        subHeader: 'to this device',
        message: 'Would you like to save changes?',
        buttons: ['Just exit', 'Save and exit'],
      }),
    );
    if (answer === 'Just exit' || (answer && (await saving.savebill()))) await this.leave();
  }

  /** The page must not become a trap while the database refuses. */
  private async keepOrLose() {
    const question = { header: 'Changes not saved', message: 'They will be lost if you leave now.', ok: 'Just exit' };
    return (await this.storing.keepPayments()) || (await askOnce(this.held, 'leave', () => this.messages.confirm(question)));
  }

  // An order that is paid first

  /** Staff are asked only about money that would be forgotten. Once a payment has been saved, the next "Checkout" finds all of them. */
  private async leaveNewOrder() {
    const { recall, sale } = this;
    if (recall.savedBill && !(await this.keepOrLose())) return;
    if (recall.savedBill) await this.leave();
    else await (holdsPayments(sale.splitbill) ? this.askToPlace() : this.leaveUnplaced());
  }

  /** No bill will hold the cash that was taken and given back, so the drawer must not count only its way out. */
  private leaveUnplaced() {
    void this.books.takeBackCashOuts(this.sale.splitbill);
    return this.leave();
  }

  private async askToPlace() {
    const { sale, messages, held } = this;
    if (tendersOf(sale.splitbill, 'GiftCard').length) {
      const message = rich`Gift card payment history exists.<br />First, cancel the gift card payment history.`;
      return void askOnce(held, 'leave', () => messages.alert({ header: 'Gift Card Payment Exist', message }));
    }
    const answer = await askOnce(held, 'leave', () =>
      messages.alert({
        header: 'Order not completed',
        subHeader: 'Would you like to place order?',
        message: 'This payment record will be lost if you leave without placing order',
        buttons: ['Just exit', 'Order and exit'],
      }),
    );
    if (answer === 'Order and exit') return this.finishing.placeorder();
    if (!answer) return;
    await this.saving.clearSavedbill();
    await this.leaveUnplaced();
  }

  // Orders that another device was paid for meanwhile

  /** Nobody would open a saved bill of these orders again. */
  private async isPaidElsewhere() {
    const { billKey, splitbill: data, tbldata } = this.sale;
    const error = await this.orderHelper.check({ billKey, data, tbldata }).catch((failure: unknown) => failure);
    return error instanceof BillOutdated && error.reason === 'paid' && !error.orders.length;
  }

  /** Staff are asked to give back what is neither on the other device's bill nor counts for an order that is still unpaid. */
  private async leavePaidElsewhere(isUnchanged: boolean) {
    const { sale, recall, savedBills } = this;
    const billed = await this.billedElsewhere();
    const { savedBill } = recall;
    // An older one may not name its orders.
    const countsForOthers = !!savedBill?.tbldata[0].orderkeyArr?.length && (await savedBills.isOpen(savedBill));
    const known = [...(billed ?? []), ...(countsForOthers ? sale.keptBill : [])];
    // Card payments were saved at once, perhaps a moment after the other device was paid.
    const unbilled = billed || !isUnchanged ? paymentsBeyond(known, sale.splitbill) : [];
    const owed = sumOf(
      unbilled.filter(entry => isTaken(entry) && !entry.fullRefunded),
      keptOf,
    );
    if (owed > 0) {
      const message = `This order has already been paid on another device. If the guests have paid twice, please give ${moneyText(owed)} back.`;
      const question = { header: 'Payment not stored', message, ok: 'Just exit' };
      if (!(await askOnce(this.held, 'leave', () => this.messages.confirm(question)))) return;
      // The board would tell them once more.
      if (savedBill && !countsForOthers) await savedBills.leaveGiftcards(timesOf(savedBill));
    }
    if (billed && cashOutsOf(sale.splitbill).length) await this.dropUnbilledCashOuts(known);
    void savedBills.tellTakenOff({ bill: sale.splitbill, tbldata: sale.tbldata }, sale.keptBill);
    await this.leave();
  }

  /** The other device may have taken over payments from here. Nothing when the server does not answer. */
  private billedElsewhere(): Promise<SubBill[] | undefined> {
    const { docket } = this.sale;
    const query = billsOfOrders(docket.detail.shopkey, listsOf(docket).orderkeyArr);
    return unlessSilent(this.db.list(query, { serverOnly: true })).then(
      stored => stored && subBillsOf(stored),
      () => undefined,
    );
  }

  /** Cash that was taken and given back here is on no bill, so the drawer must not count only its way out. */
  private async dropUnbilledCashOuts(known: SubBill[]) {
    const { docket, splitbill } = this.sale;
    try {
      await this.db.batch(writes => dropCashOuts(writes, docket.detail.shopkey, splitbill, known));
    } catch (error) {
      console.warn('The cash list keeps a refund that is on no bill.', error);
    }
  }
}
