import { inject } from '@angular/core';
import { type Writes } from '#platform';
import { billPath, isPaid, orderPath } from '#records';
import { cashOutsGone, holdsPayments, releaseFields } from '#records/bills';
import { paymentsOf } from '#records/tenders';
import { askOnce, rich, tellFailure } from '#ui';
import { dateText } from '#ui/date-text';
import { askPasscode, forManagement } from '#ui/passcode';
import { BillOrderHelper } from '../bill-order-helper';
import { OrderVoids, removalOf } from '../order-voids';
import type { LineEditing } from './line-editing';
import { PayPart } from './pay-part';
import type { Rebuilding } from './rebuilding';
import type { Resuming } from './resuming';
import type { Saving } from './saving';
import type { Splitting } from './splitting';
import type { PrepaidCharging } from './tenders/prepaid-charging';

/** Starts the bill anew, frees a table without a payment, and voids. */
export class Clearing extends PayPart {
  private readonly voids = inject(OrderVoids);
  private readonly orderHelper = inject(BillOrderHelper);

  constructor(
    private readonly splitting: Splitting,
    private readonly rebuilding: Rebuilding,
    private readonly resuming: Resuming,
    private readonly saving: Saving,
    private readonly prepaidCharging: PrepaidCharging,
    private readonly lines: LineEditing,
  ) {
    super();
  }

  /** "Reset" and "Clear" wait until all money is given back. */
  get mustRefundFirst() {
    return !this.gv.refundIgnoreFeature && holdsPayments(this.sale.splitbill);
  }

  chkResetClearAvailable() {
    if (this.mustRefundFirst) this.till.presentToast('Please refund all payments first.', 4000);
    return !this.mustRefundFirst;
  }

  async reset() {
    if (!this.chkResetClearAvailable()) return;
    const question = { header: 'Would you like to reset?', message: 'All changes will be removed.', ok: 'Reset' };
    if (await askOnce(this.held, 'reset', () => this.messages.confirm(question))) this.resetFunc();
  }

  async removeSavedBill() {
    const question = {
      header: 'Remove Saved Bill',
      subHeader: dateText(this.resuming.savedBill?.saveddate.time, 'h:mm a, E d/MMM/yyyy'),
      message: 'Would you like to discard progressed payment?',
      ok: 'Yes, Discard',
    };
    if (await askOnce(this.held, 'discard', () => this.messages.confirm(question))) this.resetFunc();
  }

  /** Back to the docket as it was ordered. */
  resetFunc() {
    const { sale, billRecord, money, payments } = this;
    this.prepaidCharging.checkGiftcardPayExist();
    if (billRecord.isStored) billRecord.reset();
    else payments.takeOff(money.onPage, 'reset');
    sale.splitbill = [this.rebuilding.billAsOrdered()];
    // Left on the orders, refunds would be taken off the day's sales although everything is paid again.
    sale.noteRefunds();
    this.splitting.switchBill(0);
    this.lines.countTakenAway();
    void this.saving.clearSavedbill();
  }

  // The table

  get offersClear() {
    return this.till.POSTYPE === 'table' || this.sale.paidbefore;
  }

  async clearReceipt() {
    if (!this.chkResetClearAvailable()) return;
    const answer = await askOnce(this.held, 'clear', () =>
      this.messages.form({
        header: 'Clear Table',
        message: 'Skip Payment and release table',
        fields: { reason: { placeholder: 'Memo(option)' } },
        buttons: ['Cancel', 'Clear and Void', 'Clear Table'],
      }),
    );
    if (!answer) return;
    const memo = answer.values.reason.trim();
    if (answer.button === 'Clear Table') await this.clear(memo, false);
    else await this.checkClearRemoveBillLocked(memo, true);
  }

  async checkClearRemoveBillLocked(memo: string, voids: boolean) {
    const code = this.till.codes?.password_clearbill;
    const own = code && { header: 'Enter Password for Clear and Void', code, wrong: 'Password for Clear & Void is incorrect' };
    const ask = () => askPasscode(this.messages, { header: 'Enter Password for Management', ...forManagement(this.till), ...own });
    if (!this.till.shop.lockClearRemoveBill || (await askOnce(this.held, 'clear', ask))) await this.clear(memo, voids);
  }

  async clear(memo: string, voids: boolean): Promise<void> {
    const { sale, billRecord, payments, db, messages, till } = this;
    const { orderkeyArr = [], detail } = sale.docket;
    const voidsBill = voids && billRecord.isStored && (orderkeyArr.length < 2 || (await this.askToVoidBill(orderkeyArr.length - 1)));
    if (voidsBill === undefined || sale.onCheckout) return;

    const changes = { ...releaseFields(detail), 'orderinfo.cleared': memo || true };
    const voided = voids ? await this.voids.find(orderkeyArr, sale.billKey) : [];
    const writeOrders = (writes: Writes) => {
      if (voids) this.voids.write(writes, voided, detail.shopkey, changes);
      else for (const orderkey of orderkeyArr) writes.update(orderPath(orderkey), changes);
      if (voidsBill)
        for (const cashOut of cashOutsGone(detail.shopkey, [...sale.splitbill, ...billRecord.beforeReset])) writes.delete(cashOut);
    };
    sale.begin('checkout');
    try {
      const orders = billRecord.isStored ? [] : await this.currentOrders(orderkeyArr);
      if (orders.some(order => order && isPaid(order))) {
        sale.end('checkout');
        const message = 'This order has already been paid on another device.';
        return void askOnce(this.held, 'clear', () => messages.alert({ header: 'Table not cleared', message }));
      }
      // With its way out, cash that was given back must lose its way in.
      const refunded = paymentsOf(sale.splitbill).flatMap(({ fullRefunded, tender }) => (fullRefunded ? tender : []));
      if (!billRecord.isStored) payments.takeOff(refunded, 'cleared');
      const stored = voidsBill && (await db.current(billPath(sale.billKey)).catch(() => undefined));
      if (voidsBill) await this.orderHelper.voidBill(sale.billKey, { ...stored, tbldata: sale.tbldata }, detail.shopkey, writeOrders);
      else await db.batch(writeOrders, undefined, voids ? removalOf(sale) : undefined);
    } catch (error) {
      sale.end('checkout');
      return tellFailure(messages, 'The table was not cleared.', error);
    }
    this.voids.tellKitchen(voided);
    if (voidsBill) till.presentToast('Removed');
    else if (!orderkeyArr.length) till.presentToast('No orders found to be cleard');
    await this.saving.clearSavedbill();
    await this.sale.leave();
  }

  private askToVoidBill(others: number) {
    return askOnce(this.held, 'clear', () =>
      this.messages.alert({
        header: 'Multi Order found',
        message: rich`This order linked with ${others} more order(s).<br />Would you like to remove all order and paid record?`,
        buttons: ['Cancel', { text: 'Clear table only', value: false }, { text: 'Remove all', value: true }],
      }),
    );
  }
}
