import { modal, popover } from '#ui';

export const toolsPopover = popover(() => import('./more/more.component').then(m => m.MoreComponent), {
  cssClass: 'orderrecordMore',
  htmlAttributes: { 'aria-label': 'Tools' },
});

export const newordernotiModal = modal(() => import('./newordernoti/newordernoti.page').then(m => m.NewordernotiPage), {
  cssClass: 'newordernoti fullcover_modal',
  htmlAttributes: { 'aria-label': 'New order from customer' },
});

export const preparingtimeModal = modal(() => import('./preparingtime/preparingtime.page').then(m => m.PreparingtimePage), {
  cssClass: 'mini_modal preparingtime',
});
