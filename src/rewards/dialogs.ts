/*
 * Ties each rewards dialog to a component that is imported only when its loader runs, so that
 * importing these constants does not load the dialogs themselves.
 */
import { modal } from '#ui';

export const popUpModal = modal(() => import('./pop-up/pop-up-modal.component').then(m => m.PopUpModalComponent), {
  cssClass: 'pop-up-modal',
});

/**
 * With backdropDismiss off, a tap outside does not end an earning halfway.
 */
export const earnPointModal = modal(() => import('./earn-point/earn-point-modal.component').then(m => m.EarnPointModalComponent), {
  cssClass: 'point-earn-modal',
  backdropDismiss: false,
});

export const loyaltyScreenModal = modal(() => import('./loyalty-screen/loyalty-screen.page').then(m => m.LoyaltyScreenPage), {
  cssClass: 'fullcover_modal',
  backdropDismiss: false,
});
