import { inject } from '@angular/core';
import { StaffOrders } from '#ordering/cart/checkout';
import { holdsPayments } from '#records/bills';
import { askOnce, rich } from '#ui';
import type { Billing } from './billing';
import type { Finishing } from './finishing';
import { PayPart } from './pay-part';
import type { Resuming } from './resuming';
import type { Saving } from './saving';
import { paymentsBy } from './tenders/prepaid-charging';

/** The way out without a completed payment: back, with or without saving. */
export class Leaving extends PayPart {
  private readonly staffOrders = inject(StaffOrders);

  constructor(
    private readonly resuming: Resuming,
    private readonly saving: Saving,
    private readonly billing: Billing,
    private readonly finishing: Finishing,
  ) {
    super();
  }

  async backbutton() {
    const { sale, billRecord, resuming } = this;
    if (sale.onCheckout) return;
    if (billRecord.isStored || !sale.bill) return this.sale.leave();
    // Staff are not asked about a placed takeaway: what was paid for it is on the bill again when they come back.
    if (resuming.isSkipped || sale.docket.orderinfo.pickup === 'pickup')
      return billRecord.isNewOrder ? this.leaveNewOrder() : this.sale.leave();
    return this.backButtonFunc(this.saving.isSaved);
  }

  async backButtonFunc(isUnchanged: boolean): Promise<void> {
    const { billRecord, resuming, saving } = this;
    if (billRecord.isNewOrder) return isUnchanged && !resuming.savedBill ? this.leaveUnplaced() : this.askToPlace();
    if (isUnchanged) return this.sale.leave();
    if (resuming.savesOnServer) {
      if (await saving.saveTempBill()) await this.sale.leave();
      return;
    }

    const loss = this.payments.unsaved.size ? '\nIf you just exit, the payment that was taken here comes off the bill.' : '';
    const answer = await askOnce(this.held, 'leave', () =>
      this.messages.alert({
        header: 'Save changes',
        subHeader: 'to this device',
        message: `Would you like to save changes?${loss}`,
        buttons: ['Just exit', 'Save and exit'],
      }),
    );
    if (answer === 'Just exit') this.payments.takeOff(this.payments.unsaved, 'left');
    if (answer === 'Just exit' || (answer && (await saving.savebill()))) await this.sale.leave();
  }

  // An order that is paid first

  /** Staff are asked only about money that would be forgotten. Once a payment has been saved, the next "Checkout" finds all of them. */
  private async leaveNewOrder() {
    if (!this.resuming.savedBill) return holdsPayments(this.sale.splitbill) ? this.askToPlace() : this.leaveUnplaced();
    // The page must not become a trap while the device is full.
    const question = { header: 'Changes not saved', message: 'They will be lost if you leave now.', ok: 'Just exit' };
    if ((await this.billing.followPayments()) || (await askOnce(this.held, 'leave', () => this.messages.confirm(question))))
      await this.sale.leave();
  }

  private async leaveUnplaced() {
    await this.saving.clearSavedbill();
    this.payments.takeOff(this.money.onPage, 'left');
    // Once all was paid, order entry has gone. Until then staff may go on there, and it tells the kitchen.
    if (!this.gv.addorderModal) this.staffOrders.recall(this.sale.newOrderKey, this.till.shop);
    await this.sale.leave();
  }

  private async askToPlace() {
    const { sale, messages, held } = this;
    if (paymentsBy(sale.splitbill, 'GiftCard').length) {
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
    if (answer) await this.leaveUnplaced();
  }
}
