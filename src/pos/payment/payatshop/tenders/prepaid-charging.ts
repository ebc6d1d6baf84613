import { inject } from '@angular/core';
import { errorCode, within } from '#platform';
import { moneyText, type PaidEntry, type SubBill } from '#records';
import { kindOf } from '#records/bills';
import type { GiftcardPayment, PaymentRefusal } from '#records/giftcards';
import { paymentsOf, withGiftcardsAsOwed } from '#records/tenders';
import { EXPIRED, GiftcardRefused, GiftcardService } from '#rewards/giftcards';
import { type AlertOptions, askOnce, tellFailure } from '#ui';
import type { GiftcardReturned } from '../../charged-giftcards';
import { FreeTenders } from '../../free-tenders';
import { deactivated, NO_AMOUNT, UNREAD } from '../../giftcard-pay/refusals';
import { voucherAlerts } from '../../voucher-pay/refusals';
import { VoucherRefused, VoucherService } from '../../voucher-pay/voucher.service';
import { PayPart } from '../pay-part';
import type { Splitting } from '../splitting';

const SERVER_PATIENCE_MS = 15_000;

export const paymentsBy = (bills: SubBill[], type: PaidEntry['type']) => paymentsOf(bills).filter(entry => entry.type === type);

function whyRefused({ isActivated, deactivatedDetail, expired, balance, unread }: PaymentRefusal): AlertOptions {
  if (!isActivated) return deactivated(deactivatedDetail);
  if (expired) return EXPIRED;
  if (unread) return UNREAD;
  return Number(balance) > 0 ? { ...NO_AMOUNT, message: `The gift card holds only ${moneyText(balance)}.` } : NO_AMOUNT;
}

/** Charges the gift cards and vouchers on the bill when it is stored, and gives back what is taken off it. */
export class PrepaidCharging extends PayPart {
  private readonly giftcardService = inject(GiftcardService);
  private readonly voucherService = inject(VoucherService);
  private readonly free = inject(FreeTenders);

  /** Gift-card payments that were taken off the bill. They go back to their cards when it is stored. */
  refundGiftcardArr: PaidEntry[] = [];
  /** The keys of the gift-card and voucher tenders that this page has sent to the server. */
  private readonly presentedTenders = new Set<string>();

  constructor(private readonly splitting: Splitting) {
    super();
  }

  get isOnBill() {
    return paymentsOf(this.sale.splitbill).some(entry => kindOf(entry)?.isPrepaid);
  }

  // Charging

  /** Settles them before the bill is stored. False when it must not be stored; staff have been told why. Each step can be repeated without charging twice. */
  async giftcardPay(orderkeyArr: string[], ordernoArr: string[], shopkey = this.sale.docket.detail.shopkey): Promise<boolean> {
    const { sale, billRecord } = this;
    // The last payment may have begun this before the page has heard of it.
    if (!billRecord.isStored) sale.splitbill = sale.splitbill.map(bill => withGiftcardsAsOwed(bill));
    try {
      for (const entry of this.refundGiftcardArr) await this.giveBack(entry);
      for (const entry of paymentsBy(sale.splitbill, 'GiftCard'))
        if (entry.status === 'unpaid' && !entry.refund && !(await this.charge(entry, { orderkeyArr, ordernoArr, shopkey }))) return false;
      // Last, because a voucher cannot be given back.
      return await this.useVouchers();
    } catch (error) {
      tellFailure(this.messages, 'The gift card or voucher was not settled.', error);
      return false;
    }
  }

  /** `sale` is what the card's log says of it. */
  private async charge(entry: PaidEntry, sale: Pick<GiftcardPayment, 'orderkeyArr' | 'ordernoArr' | 'shopkey'>) {
    const { id = '', received, paidLogId = '' } = entry;
    this.presentedTenders.add(paidLogId);
    const isThis = (other: PaidEntry) => other.paidLogId === paidLogId;
    if (!received) {
      // An earlier try may have charged it.
      await this.giveBack(entry);
      this.payments.takeOff([entry.tender], 'not needed');
      this.replace(isThis);
      return true;
    }
    this.payments.storeChange(entry);
    try {
      await this.onServer(() => this.giftcardService.pay({ ...sale, id, paidLogId, giftcardPaid: String(received) }));
      this.free.charged.add(paidLogId);
      this.replace(isThis, { ...entry, status: 'paid' });
      return true;
    } catch (error) {
      if (!(error instanceof GiftcardRefused)) throw error;
      return this.takeOff(isThis, whyRefused(error.refusal));
    }
  }

  private async useVouchers() {
    // Those of a stored bill were used when it was stored.
    const usages = paymentsBy(this.sale.paidbefore ? [] : this.sale.splitbill, 'Voucher').flatMap(({ id, received, usageKey }) =>
      id && !this.presentedTenders.has(usageKey ?? id) ? { id, received, usageKey } : [],
    );
    try {
      if (usages.length) await this.onServer(() => this.voucherService.updateUsage(usages));
      for (const { id, usageKey } of usages) this.presentedTenders.add(usageKey ?? id);
      return true;
    } catch (error) {
      if (!(error instanceof VoucherRefused)) throw error;
      const { usage } = error;
      const isRefused = ({ type, id, usageKey }: PaidEntry) => type === 'Voucher' && id === usage?.id && usageKey === usage?.usageKey;
      return this.takeOff(isRefused, voucherAlerts[error.error]);
    }
  }

  /** A bill that counted it as paid would be short of that money. */
  dropReturned({ paidLogId }: GiftcardReturned) {
    this.takeOff(entry => entry.paidLogId === paidLogId, {
      header: 'Gift Card Removed',
      message: 'This gift card was taken off the bill on another device, and has its money back.',
    });
  }

  private takeOff(isRefused: (entry: PaidEntry) => boolean, why: AlertOptions) {
    const at = this.sale.splitbill.findIndex(bill => bill.paid?.some(isRefused));
    const refused = paymentsOf(this.sale.splitbill).flatMap(entry => (isRefused(entry) ? entry.tender : []));
    this.payments.takeOff(refused, 'refused');
    this.replace(isRefused);
    this.sale.billChanged();
    if (at >= 0) this.splitting.switchBill(at);
    void this.messages.alert(why);
    return false;
  }

  private replace(isMeant: (entry: PaidEntry) => boolean, ...by: PaidEntry[]) {
    this.sale.splitbill = this.sale.splitbill.map(bill =>
      bill.paid?.some(isMeant) ? { ...bill, paid: bill.paid.flatMap(entry => (isMeant(entry) ? by : entry)) } : bill,
    );
  }

  // Giving back

  /** A stored bill says "unpaid" of a card whose till was refused, or went down, between charging it and storing the bill anew. */
  mayBeCharged({ status, paidLogId = '' }: PaidEntry) {
    const isPresented = this.presentedTenders.has(paidLogId) || this.free.charged.has(paidLogId);
    return !!paidLogId && (this.billRecord.isStored || status === 'paid' || isPresented);
  }

  isUsed({ type, usageKey = '' }: PaidEntry) {
    return type === 'Voucher' && (this.billRecord.isStored || this.presentedTenders.has(usageKey));
  }

  /** Gives a gift card its money back, or has staff do so in cash. False when that could not be done; staff have been told. */
  async refundGiftcard(entry: PaidEntry): Promise<boolean | 'in cash'> {
    try {
      if (this.mayBeCharged(entry)) await this.messages.while(this.giveBack(entry), 'Processing...');
      // A till that went down while it was charging the card may have left this tender in a saved bill.
      else this.giveBack(entry).catch(() => undefined);
      return true;
    } catch (error) {
      if (entry.refund && errorCode(error) === 'functions/failed-precondition') return this.refundInCash(entry, (error as Error).message);
      tellFailure(this.messages, 'The gift card did not get its money back.', error);
      return false;
    }
  }

  private async refundInCash(entry: PaidEntry, why: string) {
    const message = `${why}\nWould you like to give the money back in cash?`;
    const ask = () => this.messages.confirm({ header: 'Deactivated Gift Card', message, ok: 'Refund in cash' });
    if (!(await askOnce(this.held, 'refund in cash', ask))) return false;
    try {
      await this.messages.while(this.giveBack(entry, true), 'Processing...');
      return 'in cash';
    } catch (error) {
      tellFailure(this.messages, 'The refund was not stored. Please try again.', error);
      return false;
    }
  }

  /**
   * Returns a payment to its card. Of one whose charge got no answer, only the card's log knows whether there is anything to return.
   * Tills share the tenders of a bill that is saved on the server, and another may have completed it: then the payment stands.
   */
  private async giveBack(entry: PaidEntry, isInCash = false) {
    const unstoredOrders = this.billRecord.isStored ? [] : this.sale.docket.orderkeyArr;
    await this.onServer(() => this.giftcardService.doRefundGiftcard(entry, unstoredOrders, isInCash));
    this.refundGiftcardArr = this.refundGiftcardArr.filter(queued => queued !== entry);
  }

  /** Before a reset. A stored bill goes on holding its gift cards' money until it is stored anew; any other may never be stored. */
  checkGiftcardPayExist() {
    const entries = paymentsBy(this.sale.splitbill, 'GiftCard');
    this.refundGiftcardArr.push(...entries.filter(entry => this.mayBeCharged(entry)));
    if (!this.billRecord.isStored) for (const entry of entries) void this.refundGiftcard(entry);
  }

  private async onServer(work: () => Promise<void>) {
    if (this.db.offline) throw Object.assign(new Error('There is no connection.'), { code: 'unavailable' });
    await within(SERVER_PATIENCE_MS, work());
  }
}
