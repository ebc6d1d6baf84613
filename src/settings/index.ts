import { modal } from '#ui';

export const tableeditModal = modal(() => import('./tableedit/tableedit.page').then(m => m.TableeditPage), {
  cssClass: 'panel_modal lesstop',
});
