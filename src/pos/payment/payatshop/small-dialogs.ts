import { modal, popover } from '#ui';

export const dividePopover = popover(() => import('../divide/divide.page').then(m => m.DividePage));

export const addplateModal = modal(() => import('../addplate/addplate.page').then(m => m.AddplatePage), {
  cssClass: 'panel_modal',
  showBackdrop: false,
});

export const paydoneModal = modal(() => import('../paydone/paydone.page').then(m => m.PaydonePage), {
  cssClass: 'paydone_modal',
  showBackdrop: false,
});
