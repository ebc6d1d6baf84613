/*
 * Opens the guide as a modal, loading its code only when needed.
 */
import { modal } from '#ui';

export const loyaltyGuideModal = modal(() => import('./loyalty-guide.page').then(m => m.LoyaltyGuidePage), { cssClass: 'panel_modal' });
