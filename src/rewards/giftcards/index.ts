export { type BarcodeRefusal, CardChanged, GiftcardService, InsufficientBalance, type Loading } from './giftcard.service';
export { AMOUNT_ERROR } from './amount-error';
