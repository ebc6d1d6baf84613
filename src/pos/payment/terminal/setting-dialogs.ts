/*
 * Declares two settings dialogs, each given a loader that imports its page dynamically instead of
 * a static import.
 */
import { modal } from '#ui';

export const eftpossettingModal = modal(() => import('../eftpossetting/eftpossetting.page').then(m => m.EftpossettingPage), {
  cssClass: 'auto-height',
});

export const tyrosettingModal = modal(() => import('../tyrosetting/tyrosetting.page').then(m => m.TyrosettingPage), {
  cssClass: 'fullcover_modal',
});
