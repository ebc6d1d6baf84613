import type { GiftCard } from '../giftcard';
import { isVoided, type Order, OrderState } from '../order';

// What tills and the functions that change a card's balance say to each other. Whatever is repeated under its id counts once.

/** The body of `payGiftcard`. */
export interface GiftcardPayment {
  /** The card's, and that of the entry in its log. */
  id: string;
  paidLogId: string;
  shopkey: string;
  orderkeyArr: string[];
  ordernoArr: string[];
  /** Dollars, as text. */
  giftcardPaid: string;
}

/** A card as its number and CVV bring it to a till. */
export interface PresentedCard extends GiftCard {
  /** Dollars that unfinished bills of the other shops that take it are yet to charge. */
  promised?: number;
}

/** Why a card did not pay: it was deactivated since it was read, has expired, does not hold enough, or was read too long ago. */
export type PaymentRefusal = Pick<GiftCard, 'isActivated' | 'deactivatedDetail'> & { balance: string; expired: boolean; unread: boolean };

/** The body of `loadGiftcard`. */
export interface GiftcardLoading {
  id: string;
  logId: string;
  shopkey: string;
  /** Adds to an active card; otherwise an unissued one gets its first amount. */
  isTopUp: boolean;
  /** Milliseconds. */
  at: number;
  /** Whole dollars, as typed. */
  amount: string;
  name: string;
  phoneNumber: string;
}

/**
 * The order was paid by a bill or by the guest's phone, or came to nothing: no bill will be made any more with what else was taken for it.
 * What staff only mark as paid may have been paid with that very money.
 */
export const isOverWithout = ({ orderinfo: { paid, billKey }, detail }: Order) =>
  paid === 'app-paid' || (paid === 'paid' && !!billKey) || detail.state === OrderState.cancelled || isVoided(detail.shopkey);
