import { modal, popover } from '#ui';

const isPhone = () => globalThis.innerWidth < 768;

/** On a phone it is a sheet, which a swipe down closes. */
export const detailModal = modal(() => import('./detail/detail.page').then(m => m.DetailPage), {
  cssClass: 'panel_modal',
  get breakpoints() {
    return isPhone() ? [0, 1] : undefined;
  },
  get initialBreakpoint() {
    return isPhone() ? 1 : undefined;
  },
});

export const consentModal = modal(() => import('./consentalert/consentalert.page').then(m => m.ConsentalertPage), {
  cssClass: 'auto-height pop-in',
  animated: false,
});

export const paxPopover = popover(() => import('./pax-keypad/pax-keypad.component').then(m => m.PaxKeypadComponent));
/** For the keypad with `isModal`, which is left only by its button. */
export const paxStepperModal = modal(paxPopover.load, { cssClass: 'auto-height smallwidth', backdropDismiss: false });

export const cartModal = modal(() => import('./cart/cart.page').then(m => m.CartPage), { id: 'cartmodal', cssClass: 'panel_modal' });

export const stripeModal = modal(() => import('./stripe/stripe.component').then(m => m.StripeComponent), {
  cssClass: 'auto-height entercard',
});
