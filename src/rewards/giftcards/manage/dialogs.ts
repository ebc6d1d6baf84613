/*
 * Declares the dialogs that open from the gift card list. Their components are imported inside
 * functions, so loading this module does not load them.
 */
import { modal, popover } from '#ui';

export const checkModal = modal(() => import('./check/giftcard-check.component').then(m => m.GiftcardCheckComponent), {
  cssClass: 'servoraTheme auto-height',
});

/**
 * A tap on the backdrop does not close this one or the history.
 */
export const settingModal = modal(() => import('./setting/giftcard-setting.component').then(m => m.GiftcardSettingComponent), {
  cssClass: 'panel_modal wide',
  backdropDismiss: false,
});

export const historyModal = modal(() => import('./history/gc-history.component').then(m => m.GcHistoryComponent), {
  cssClass: 'panel_modal',
  backdropDismiss: false,
});

export const morePopover = popover(() => import('./more/gc-more.component').then(m => m.GcMoreComponent), { cssClass: 'orderrecordMore' });
