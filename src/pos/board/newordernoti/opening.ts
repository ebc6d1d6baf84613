import { modal } from '#ui';

export const newordernotiModal = modal(() => import('./newordernoti.page').then(m => m.NewordernotiPage), {
  cssClass: 'newordernoti fullcover_modal',
  htmlAttributes: { 'aria-label': 'New order from customer' },
});
