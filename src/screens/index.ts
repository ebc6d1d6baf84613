import { modal } from '#ui';

export const pviewsettingModal = modal(() => import('./pviewsetting/pviewsetting.page').then(m => m.PviewsettingPage), {
  cssClass: 'panel_modal max_height',
  backdropDismiss: false,
});
