import { modal } from '#ui';

export const hallscreenModal = modal(() => import('./hallscreen.page').then(m => m.HallscreenPage), { cssClass: 'panel_modal fullscreen' });

export const viewdocketModal = modal(() => import('../viewdocket/viewdocket.page').then(m => m.ViewdocketPage), {
  cssClass: 'auto-height smallwidth orderonly',
  showBackdrop: true,
});

/** A hall that has lost its network must still have its screen. */
export function fetchHallScreen() {
  for (const dialog of [hallscreenModal, viewdocketModal]) dialog.load().catch(() => undefined);
}
