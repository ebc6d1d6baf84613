import { modal } from '#ui';

export const tableorderModal = modal(() => import('./tableorder/tableorder.page').then(m => m.TableorderPage), {
  cssClass: 'auto-height nobg',
  htmlAttributes: { 'aria-label': 'Orders of this table' },
});
