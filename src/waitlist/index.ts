import { modal } from '#ui';

/** The staff's page, over the order board. Opens with `isModal`. */
export const waitlistModal = modal(() => import('./setting/setting.page').then(m => m.QueueSettingPage), {
  cssClass: 'panel_modal fullwidth max_height',
});
