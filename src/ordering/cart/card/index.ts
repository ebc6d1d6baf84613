export { CardAreaComponent } from './card-area.component';
export type { CardPayment } from './card-payment';
export { InterruptedOrder } from './interrupted-order';
export { OpenPayments } from './open-payments';
export { dropinSettings, WALLET_EMAIL_MS } from './dropin-settings';
export { FAILED, NO_METHODS, NOT_CONFIRMED, NOT_PROCESSED, noticeOf, showStanding } from './notices';
export { loadPaymentMethods } from './payment-methods';
