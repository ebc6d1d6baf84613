import { modal, sheetOnPhones } from '#ui';

// The public menu and the site page have an item detail, a cart and a done page of their own.

export const oldDetailModal = modal(
  () => import('./detail/detail.page').then(m => m.OldDetailPage),
  sheetOnPhones({ cssClass: 'panel_modal' }),
);

export const oldCartModal = modal(() => import('./cart/cart.page').then(m => m.OldCartPage), {
  id: 'cartmodal',
  cssClass: 'panel_modal',
});

export const oldDoneModal = modal(() => import('./done/done.page').then(m => m.OldDonePage), { cssClass: 'fullcover_modal' });
