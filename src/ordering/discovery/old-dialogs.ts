import { modal, sheetOnPhones } from '#ui';

// The public menu and the site page have an item detail and a cart of their own.

export const oldDetailModal = modal(
  () => import('./old-detail/old-detail.page').then(m => m.OldDetailPage),
  sheetOnPhones({ cssClass: 'panel_modal' }),
);

export const oldCartModal = modal(() => import('./old-cart/old-cart.page').then(m => m.OldCartPage), {
  id: 'cartmodal',
  cssClass: 'panel_modal',
});

export const oldDoneModal = modal(() => import('./old-done/old-done.page').then(m => m.OldDonePage), { cssClass: 'fullcover_modal' });
