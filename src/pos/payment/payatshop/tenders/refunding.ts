import { inject } from '@angular/core';
import { within } from '#platform';
import { cashinoutPath, docIn, inCents, moneyText, type PaidEntry, randomKey, referenceOf, type RefundRecord, sumOf } from '#records';
import { kindOf, listsOf } from '#records/bills';
import {
  foundRefund,
  fullRefundOf,
  paymentsOf,
  placeOf,
  refundedText,
  type Refund,
  refundKeysOn,
  withoutTender,
  withRefund,
} from '#records/tenders';
import { PaymentServer } from '../../terminal/payment-server';
import type { Billing } from '../billing';
import { PayPart } from '../pay-part';
import { type Points, tellAfterRefund } from './points';
import type { PrepaidCharging } from './prepaid-charging';
import type { RefundWays } from './refund-ways';

/** Staff who want to refund do not wait longer than this. The functions refuse what is too much in any case. */
const LOOK_UP_MS = 3000;

export const JUST_CHANGED = 'The payments have just changed. Please check them again.';

/** Money goes back the way it came, and is noted on its payment at once: what no till knows of could be refunded again. */
export class Refunding extends PayPart {
  private readonly paymentServer = inject(PaymentServer);

  /** The reason given for the latest refund. */
  refundReason: string | null = null;

  constructor(
    private readonly prepaidCharging: PrepaidCharging,
    private readonly billing: Billing,
    private readonly points: Points,
    private readonly ways: RefundWays,
  ) {
    super();
  }

  /** Without an amount, all that is left of the payment and its tip. `index` is its place in the selected sub-bill. */
  async refundFunc(index: number, wanted?: number) {
    const { sale, ways, refundReason: reason } = this;
    const { paid = [] } = sale.bill;
    const entry = paid[index];
    const most = entry ? fullRefundOf(paid, index) : 0;
    const amount = wanted ?? most;
    if (amount <= 0 || inCents(amount) > inCents(most) || sale.onCheckout) return;

    const { payResponse } = entry;
    const way = kindOf(entry)?.refund;
    const isByHand = !sale.onlinepay && !payResponse?.eftPOSType;
    const book = (record: RefundRecord, given = amount) =>
      this.store(entry, { amount: given, record: { refundKey: randomKey(), ...record }, reason }, !isByHand);
    const own: RefundRecord = { result: 'APPROVED', transactionAmount: amount, payType: entry.type, ...(entry.tip && { tip: true }) };
    // The payment stays on the page until then, also when another till completes the bill.
    sale.begin('refund');
    try {
      if (!(await ways.areSettled(entry, book))) return;
      if (sale.onlinepay) await ways.refundOnline(entry, amount, refundKey => book({ ...own, refundKey }));
      else if (payResponse?.eftPOSType === 'servora') await ways.reverseOnTerminal(payResponse, amount, book);
      else if (payResponse?.eftPOSType === 'tyro') await ways.refundOnTyro(entry.tender, amount, book);
      else if (way === 'cash out' && !sale.isVoid) await book({ ...own, cashinoutRef: this.db.newId() });
      else if (way === 'gift card') await this.refundGiftcard(entry, own, book);
      else await book(own);
    } catch (error) {
      console.warn('A refund went wrong.', error);
      const words = isByHand
        ? { header: 'Calculate Error', message: 'Encountered an error during the refund calculate.' }
        : { header: 'Transaction Error', message: 'EFTPOS encountered an error during the transaction.' };
      void this.messages.alert({ ...words, backdropDismiss: false });
    } finally {
      sale.end('refund');
    }
  }

  /** Cash that goes out for a gift card never came in, so its way out stands whatever becomes of the payment. */
  private async refundGiftcard(entry: PaidEntry, own: RefundRecord, book: (record: RefundRecord) => Promise<unknown>) {
    const { paidLogId: refundKey } = entry;
    const way = await this.prepaidCharging.refundGiftcard({ ...entry, refund: true });
    if (way) await book({ ...own, refundKey, ...(way === 'in cash' && { payType: 'Cash' }) });
    if (way === 'in cash') await this.payOut(`refund-${refundKey}`, Number(own.transactionAmount));
  }

  /** Books a refund once, with its cash-out record and its points, and gives its sub-bill's place. */
  private async store(entry: PaidEntry, refund: Refund, hasMoved = true) {
    const { sale, messages } = this;
    const { refundKey, cashinoutRef } = refund.record;
    const isBooked = () => refundKeysOn(sale.splitbill).some(key => key === refundKey);
    const { at } = placeOf(sale.splitbill, entry.tender);
    if (isBooked()) return at;
    if (!(await this.payments.refund(entry, refund, hasMoved))) {
      const message = refundedText(refund.amount, listsOf(sale.docket).ordernoArr);
      void messages.alert({ header: 'Refund not booked', message, backdropDismiss: false });
      return at;
    }
    if (!isBooked()) this.refundfrombill(entry, refund);
    await Promise.all([this.billing.followPayments(), cashinoutRef && this.payOut(cashinoutRef, refund.amount)]);
    void this.points.cancelOf(sale.splitbill[at], entry, refund.amount);
    return at;
  }

  private payOut(id: string, cashout: number) {
    const { db } = this;
    const { orderinfo, detail } = this.sale.docket;
    return db
      .set(docIn(cashinoutPath(detail.shopkey), id), { createdDate: db.now(), cashout, reason: `Refund ${orderinfo.orderno ?? ''}` })
      .catch(error => tellAfterRefund(this.messages, 'it was not noted as cash out', error));
  }

  /** Books on the payment wherever it stands by now. */
  refundfrombill(entry: PaidEntry, refund: Refund) {
    const { sale } = this;
    const { at, index } = placeOf(sale.splitbill, entry.tender);
    if (at >= 0) sale.setBill(at, withRefund(sale.splitbill[at], index, refund));
    sale.billChanged();
  }

  /** "Reverse & Cancel": takes a payment off the bill, with all that came of it. `chosen` is its place in the selected sub-bill. */
  async cancelbillFunc(chosen: number) {
    const { sale, prepaidCharging } = this;
    const entry = sale.bill.paid?.[chosen];
    if (!entry || sale.onCheckout) return;
    if (!this.payments.canTakeOff(entry.tender)) return this.till.presentToast(JUST_CHANGED, 4000);
    const isCharged = entry.type === 'GiftCard' && prepaidCharging.mayBeCharged(entry);
    if (entry.type === 'GiftCard' && !(await prepaidCharging.refundGiftcard({ ...entry, refund: false }))) return;

    const { at, index } = placeOf(sale.splitbill, entry.tender);
    if (at < 0) return;
    this.payments.takeOff([entry.tender], 'reversed');
    sale.setBill(at, withoutTender(sale.splitbill[at], index));
    sale.billChanged();
    if (prepaidCharging.isUsed(entry))
      this.till.presentToast(`The voucher ${entry.code} is marked as used, and cannot be taken again.`, 5000);

    // Where other records have changed, the bill must not wait for "Done".
    if (entry.refunded || isCharged) await this.billing.followPayments();
  }

  /**
   * Books what has gone back to the guest without the bill knowing: a refund through the payment server is in the functions' books, also
   * when its till went down before it had the answer. Never fails.
   */
  async recoverRefunds(entries = paymentsOf(this.sale.splitbill)) {
    const isOnServer = ({ payResponse, tip, fullRefunded }: PaidEntry) =>
      !tip && !fullRefunded && (this.sale.onlinepay || payResponse?.eftPOSType === 'servora');
    if (this.db.offline) return;
    for (const entry of entries.filter(isOnServer)) await this.recover(entry);
  }

  private async recover(payment: PaidEntry) {
    const { sale } = this;
    const reference = referenceOf(payment);
    if (!reference) return;
    const made = await within(LOOK_UP_MS, this.paymentServer.refundsOf(sale.docket.detail.shopkey, reference)).catch(() => []);

    for (const { name, cents } of made) {
      const { at, index } = placeOf(sale.splitbill, payment.tender);
      if (at < 0 || sale.hasLeft || sale.onCheckout) return;
      const { paid = [] } = sale.splitbill[at];
      const entry = paid[index];
      // Older records have no key, so only the sums tell whether one is missing.
      const isMissing =
        inCents(entry.refunded ?? 0) + cents <= sumOf(made, one => one.cents) && !refundKeysOn(sale.splitbill).includes(name);
      const amount = Math.min(cents / 100, fullRefundOf(paid, index));
      if (!isMissing || !amount) continue;

      this.till.presentToast(`A refund of ${moneyText(amount)} was made earlier, and is on the bill now.`, 5000);
      await this.store(entry, { amount, record: foundRefund(entry, name, amount), reason: null });
    }
  }
}
