import { popover } from '#ui';

export const toolsPopover = popover(() => import('./more.component').then(m => m.MoreComponent), {
  cssClass: 'orderrecordMore',
  alignment: 'end',
  htmlAttributes: { 'aria-label': 'Tools' },
});
