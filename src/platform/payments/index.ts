export type { Dropin, DropinConfiguration, DropinOptions, DropinState } from './dropin/dropin';
export { PaymentPlatform } from './dropin/payment-platform';
export { Eftpos } from './eftpos/eftpos';
export type * from './eftpos/eftpos-client';
export { type CardEntry, CardGateway, type CardSource } from './gateway/card-gateway';
export { appleCardOf, ApplePay, type ApplePayment } from './gateway/apple-pay';
export { Wallet, type WalletPayment } from './gateway/wallet';
