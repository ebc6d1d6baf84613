export { type AfterPlacement, afterPlacement } from './checkout/after-placement';
export { passesAlert } from './consentalert/category-alert';
export type { ConsentNotice } from './consentalert/consentalert.page';
export type { AddedItem, ChangedLine, DetailOpener, ShownItem } from './detail/shown-item';
export { CartLines } from './lines/cart-lines';
export { ORDER_TYPE, setOrderType, switchOrderType } from './lines/order-type';
export type { CardOpener } from './stripe/stripe.component';
export { cartModal, consentModal, detailModal, paxPopover, paxStepperModal, stripeModal } from './dialogs';
export { castVote, votesOf } from './votes';
