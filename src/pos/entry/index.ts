import { modal } from '#ui';

export type { EntryOpener, Errand } from './addorder/entry-inputs';
export { addorderModal, bringBack, entryKeys } from './addorder/opening';

export const tablenumberModal = modal(() => import('./tablenumber/tablenumber.page').then(m => m.TablenumberPage), {
  cssClass: 'auto-height',
});
