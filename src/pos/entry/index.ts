import { modal } from '#ui';

export const tablenumberModal = modal(() => import('./tablenumber/tablenumber.page').then(m => m.TablenumberPage), {
  cssClass: 'auto-height',
});
