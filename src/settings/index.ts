/*
 * Declares three settings dialogs. Each page sits behind a dynamic import, so its code is loaded
 * only when its function is called.
 */
import { modal } from '#ui';

export const tableeditModal = modal(() => import('./tableedit/tableedit.page').then(m => m.TableeditPage), {
  cssClass: 'panel_modal lesstop',
});

export const tyrosettingModal = modal(() => import('./tyrosetting/tyrosetting.page').then(m => m.TyrosettingPage), {
  cssClass: 'fullcover_modal',
});

export const eftpossettingModal = modal(() => import('./eftpossetting/eftpossetting.page').then(m => m.EftpossettingPage), {
  cssClass: 'auto-height',
});
