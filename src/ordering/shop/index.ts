export { giftcardSale } from './notice/giftcard-sale';
