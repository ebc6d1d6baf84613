import { modal } from '#ui';

export const preparingtimeModal = modal(() => import('./preparingtime.page').then(m => m.PreparingtimePage), {
  cssClass: 'mini_modal preparingtime',
});
