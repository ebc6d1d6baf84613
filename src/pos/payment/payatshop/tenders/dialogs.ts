import { type Messages, modal } from '#ui';

export const paycardModal = modal(() => import('../../paycard/paycard.page').then(m => m.PaycardPage), {
  id: 'paycard',
  cssClass: 'cardpay_modal',
  backdropDismiss: false,
});

export const giftcardPayModal = modal(() => import('../../giftcard-pay/giftcard-pay.component').then(m => m.GiftcardPayComponent), {
  cssClass: 'servoraTheme payGiftCard auto-height',
  backdropDismiss: false,
});

export const voucherPayModal = modal(() => import('../../voucher-pay/voucher-pay.component').then(m => m.VoucherPayComponent), {
  cssClass: 'servoraTheme auto-height',
  backdropDismiss: false,
});

/** Unlike other failures, this one must not ask staff to try again. */
export function tellAfterRefund(messages: Messages, what: string, error: unknown) {
  console.warn(`After a refund, ${what}.`, error);
  messages.toast(`The refund is booked, but ${what}.`, { duration: 5000, color: 'danger' });
}
