import { modal, sheetOnPhones } from '#ui';

export const tableorderModal = modal(() => import('./tableorder/tableorder.page').then(m => m.TableorderPage), {
  cssClass: 'auto-height nobg',
  htmlAttributes: { 'aria-label': 'Orders of this table' },
});

export const locationModal = modal(
  () => import('./location/location.page').then(m => m.LocationPage),
  sheetOnPhones({ cssClass: 'panel_modal', backdropDismiss: false, htmlAttributes: { 'aria-label': 'Location' } }),
);
