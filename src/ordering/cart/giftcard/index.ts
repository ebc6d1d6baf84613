export { isExpired } from './expiry';
export { type BarcodeRefusal, GiftcardService, InsufficientBalance } from './giftcard.service';
