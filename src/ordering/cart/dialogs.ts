import { modal, popover, sheetOnPhones } from '#ui';

export const detailModal = modal(() => import('./detail/detail.page').then(m => m.DetailPage), sheetOnPhones({ cssClass: 'panel_modal' }));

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
