import { modal } from '#ui';

export type { EntryOpener } from './addorder/entry-shop';
export { addorderModal, bringBack, entryKeys, type Errand } from './addorder/opening';

export const tablenumberModal = modal(() => import('./tablenumber/tablenumber.page').then(m => m.TablenumberPage), {
  cssClass: 'auto-height',
});

export const dockethistoryModal = modal(() => import('./dockethistory/dockethistory.page').then(m => m.DockethistoryPage), {
  cssClass: 'panel_modal fullwidth',
});

export const cancelorderModal = modal(() => import('./cancelorder/cancelorder.page').then(m => m.CancelorderPage), {
  cssClass: 'panel_modal',
});

export const tableTimerOptionModal = modal(() => import('./table-timer-option/table-timer-option.page').then(m => m.TableTimerOptionPage), {
  cssClass: 'panel_modal',
});
