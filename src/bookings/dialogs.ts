/*
 * Declares two modals whose pages are imported only when their loader function is called.
 */
import { modal } from '#ui';

export const settingModal = modal(() => import('./setting/setting.page').then(m => m.BookingSettingPage), { cssClass: 'panel_modal' });

export const detailModal = modal(() => import('./bookingdetail/bookingdetail.page').then(m => m.BookingdetailPage), {
  cssClass: 'auto-height',
});
