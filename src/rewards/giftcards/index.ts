export { type BarcodeRefusal, CardChanged, GiftcardRefused, GiftcardService, type Loading } from './giftcard.service';
export { AMOUNT_ERROR, EXPIRED } from './alerts';
