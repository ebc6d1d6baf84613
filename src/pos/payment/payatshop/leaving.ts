import { holdsPayments } from '#records/bills';
import { askOnce, rich } from '#ui';
import type { Books } from './books';
import type { Finishing } from './finishing';
import type { Recall } from './recall';
import type { Saving } from './saving';
import type { Storing } from './storing';
import type { Taken } from './taken';
import { tendersOf } from './tenders/prepaid';
import { PayPart } from './pay-part';

/** The way out without a completed payment: back, with or without saving. */
export class Leaving extends PayPart {
  constructor(
    private readonly books: Books,
    private readonly taken: Taken,
    private readonly recall: Recall,
    private readonly saving: Saving,
    private readonly storing: Storing,
    private readonly finishing: Finishing,
    private readonly leave: () => Promise<void>,
  ) {
    super();
  }

  async backbutton() {
    const { sale, books, recall } = this;
    if (sale.onCheckout) return;
    if (books.storedBill) {
      if (!books.hasUnstoredPayments || (await this.keepOrLose())) await this.leave();
      return;
    }
    if (!sale.bill) return this.leave();
    // Staff are not asked about a placed takeaway: what was paid for it is on the bill again when they come back.
    if (recall.isSkipped || sale.docket.orderinfo.pickup === 'pickup') return books.isNewOrder ? this.leaveNewOrder() : this.leave();
    return this.backButtonFunc(this.saving.isSaved);
  }

  async backButtonFunc(isUnchanged: boolean): Promise<void> {
    const { books, recall, saving } = this;
    if (books.isNewOrder) return isUnchanged && !recall.savedBill ? this.leaveUnplaced() : this.askToPlace();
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
    if (answer === 'Just exit') this.taken.takeOffUnsaved();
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

  private leaveUnplaced() {
    this.taken.takeOff(this.taken.billed, 'left');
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
}
