export { type AfterPlacement, afterPlacement } from './checkout/after-placement';
export type { ConsentNotice } from './consentalert/consentalert.page';
export type { AddedItem, ChangedLine, DetailOpener, ShownItem } from './detail/shown-item';
export { CartLines } from './lines/cart-lines';

export const loadDetailPage = () => import('./detail/detail.page').then(m => m.DetailPage);
/** On a phone it is a sheet, which a swipe down closes. */
export const detailFrame = {
  cssClass: 'panel_modal',
  get breakpoints() {
    return isPhone() ? [0, 1] : undefined;
  },
  get initialBreakpoint() {
    return isPhone() ? 1 : undefined;
  },
};
const isPhone = () => globalThis.innerWidth < 768;

export const loadConsentalertPage = () => import('./consentalert/consentalert.page').then(m => m.ConsentalertPage);
export const consentFrame = { cssClass: 'auto-height pop-in', animated: false };

export const loadPaxKeypadComponent = () => import('./pax-keypad/pax-keypad.component').then(m => m.PaxKeypadComponent);
/** For the keypad with `isModal`, which is left only by its button. */
export const paxStepperFrame = { cssClass: 'auto-height smallwidth', backdropDismiss: false };

export const loadCartPage = () => import('./cart/cart.page').then(m => m.CartPage);
export const cartFrame = { id: 'cartmodal', cssClass: 'panel_modal' };

export type { CardOpener } from './stripe/stripe.component';
export const loadStripeComponent = () => import('./stripe/stripe.component').then(m => m.StripeComponent);
export const stripeFrame = { cssClass: 'auto-height entercard' };
