import { modal } from '#ui';

/** Over the order board. Opens with `openedByModal`. */
export const rosterModal = modal(() => import('./roster/roster.page').then(m => m.RosterPage), { cssClass: 'panel_modal fullscreen' });
