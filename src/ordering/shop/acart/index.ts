/*
 * Loads the older cart on demand, in the main cart's frame.
 */
import { cartModal } from '#ordering/cart';
import { modal } from '#ui';

export const acartModal = modal(() => import('./acart.page').then(m => m.AcartPage), cartModal.frame);
