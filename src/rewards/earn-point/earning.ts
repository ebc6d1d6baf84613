import type { EarningPayment, EarningStep, Shop, ShopGroup } from '#records';

/** One attempt to collect the points of a payment. */
export interface Earning extends EarningPayment {
  shopId: string;
  shopData: Shop;
  shopGroupId: string;
  shopGroupData: ShopGroup;
}

export const ALREADY_EARNED = 'The reward points have already been earned for this transaction.';

export const isAtRest = (step: EarningStep) => ['wait-screen', 'cancelled-by-client', 'client-done'].includes(step);

/** Staff type the number, and the customer waits. */
export const isAtTill = (step: EarningStep) => step === 'keypad' || step === 'confirm-earn';

export type Panel = 'keypad' | 'summary' | 'request' | 'cancelled';

/** What each side shows at a step. */
export const PANELS: Record<'till' | 'customer', Partial<Record<EarningStep, Panel>>> = {
  till: {
    keypad: 'keypad',
    'confirm-earn': 'summary',
    'request-client': 'request',
    'client-confirm-earn': 'request',
    'cancelled-by-client': 'cancelled',
  },
  customer: { 'request-client': 'keypad', 'client-confirm-earn': 'summary' },
};
