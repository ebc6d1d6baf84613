import { modal } from '#ui';

/** Shows the stored bill that the opener has left in `gv.billdata`. */
export const payatshopModal = modal(() => import('./payatshop.page').then(m => m.PayatshopPage), {
  cssClass: 'panel_modal fullwidth max_height',
  // Its own way out first saves what was changed.
  backdropDismiss: false,
});
