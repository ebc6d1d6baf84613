import { popover } from '#ui';

export const toolsPopover = popover(() => import('./more.component').then(m => m.MoreComponent), {
  cssClass: 'orderrecordMore',
  htmlAttributes: { 'aria-label': 'Tools' },
});
