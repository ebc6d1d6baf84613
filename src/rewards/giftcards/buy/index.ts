/*
 * Wraps the sale as a modal whose code is imported when the loader runs.
 */
import { modal } from '#ui';

export const giftcardSaleModal = modal(() => import('./giftcard-sale.component').then(m => m.GiftcardSaleComponent), {
  cssClass: 'panel_modal',
  backdropDismiss: false,
  htmlAttributes: { 'aria-label': 'e-Gift Card' },
});
