import { inject } from '@angular/core';
import { inCents, type PaidEntry, randomKey, voucherValue } from '#records';
import { paidOn, withTenders } from '#records/bills';
import { paymentsOf } from '#records/tenders';
import { modal } from '#ui';
import { FreeTenders } from '../../free-tenders';
import { ON_UNFINISHED_BILL } from '../../giftcard-pay/refusals';
import { promisedElsewhere } from '../../promised';
import { PayPart } from '../pay-part';
import { paymentsBy, type PrepaidCharging } from './prepaid-charging';

export const giftcardPayModal = modal(() => import('../../giftcard-pay/giftcard-pay.component').then(m => m.GiftcardPayComponent), {
  cssClass: 'servoraTheme payGiftCard auto-height',
  backdropDismiss: false,
});
export const voucherPayModal = modal(() => import('../../voucher-pay/voucher-pay.component').then(m => m.VoucherPayComponent), {
  cssClass: 'servoraTheme auto-height',
  backdropDismiss: false,
});

/** Puts gift cards and vouchers on the bill. They are charged only when it is stored. */
export class PrepaidTaking extends PayPart {
  private readonly free = inject(FreeTenders);

  constructor(private readonly charging: PrepaidCharging) {
    super();
  }

  private get canTake() {
    const { bill, onlinepay, paidbefore } = this.sale;
    return !onlinepay && !paidbefore && !bill.paydone;
  }

  get offersGiftcard() {
    return this.canTake && !!(this.till.shop.testfeature?.giftcard || this.gv.user?.developer);
  }

  get offersVoucher() {
    return this.canTake && !!this.till.shop.testfeature?.voucher;
  }

  async openGiftCardPayModal() {
    const { refundGiftcardArr } = this.charging;
    const { bill, splitbill, requirePrice } = this.sale;
    if (requirePrice) return this.sale.requirePriceWarning();
    if (paymentsBy([bill], 'GiftCard').length) return this.refuse('Gift Card Error', 'You can only use one gift card per payment.');

    const { total } = bill;
    const { data } = await this.dialogs.open(this.held, giftcardPayModal, { total, paid: paidOn(bill), splitbill, refundGiftcardArr });
    if (!data) return;
    const { docId, paidPrice, ...card } = data;
    this.take({ type: 'GiftCard', id: docId, received: Number(paidPrice), ...card, status: 'unpaid', paidLogId: this.db.newId() });
  }

  async openVoucherPayModal() {
    const { sale } = this;
    if (sale.requirePrice) return sale.requirePriceWarning();
    if (paymentsBy([sale.bill], 'Voucher').length)
      return this.refuse('Voucher Already Used', 'The voucher has already been used.\nThe voucher can only be used once per payment.');

    const voucher = (await this.dialogs.open(this.held, voucherPayModal, {})).data?.voucher;
    if (!voucher) return;
    const { id, code, type, percentage, minUsageAmount } = voucher;
    const { total } = sale.bill;
    if (minUsageAmount && inCents(total) < inCents(minUsageAmount))
      return this.refuse('Minimum Spend Required', `This voucher cannot be used for purchases below $${minUsageAmount}.`);
    const isAmong = (payments: PaidEntry[]) => payments.some(entry => entry.type === 'Voucher' && entry.code === code);
    if (isAmong(paymentsOf(sale.splitbill)))
      return this.refuse('Voucher Already Used', 'The voucher has already been used in another split.');
    if (isAmong(promisedElsewhere(this.free, sale.splitbill))) return this.refuse('Voucher Already Used', ON_UNFINISHED_BILL);

    const worth = { received: voucherValue(voucher, total), percentage: type === 'percent' ? percentage : null };
    this.take({ type: 'Voucher', id, code, barcodeNumber: code, ...worth, status: 'unpaid', usageKey: randomKey() });
  }

  private refuse(header: string, message: string) {
    void this.messages.alert({ header, message });
  }

  private take(entry: PaidEntry) {
    this.payments.take(withTenders(this.sale.bill, entry));
  }
}
