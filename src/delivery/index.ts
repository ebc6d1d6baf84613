import { modal } from '#ui';

export const tipsModal = modal(() => import('./tips/tips.page').then(m => m.TipsPage), { cssClass: 'panel_modal' });
