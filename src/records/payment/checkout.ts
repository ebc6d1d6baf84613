import type { OrderRequest, PlacedOrder } from '../sale';

// What the carts and the card functions say to each other. Amounts are whole cents.

export const CURRENCY = 'AUD';

/** How long a guest's stored card is offered again. */
export const GUEST_CARD_MS = 7_200_000;

export interface PaymentMethod {
  /** "scheme" for a card, "applepay", "googlepay". */
  type: string;
  name: string;
  /** A wallet's ids. */
  configuration?: Record<string, string>;
}

export interface StoredPaymentMethod extends PaymentMethod {
  id: string;
  brand: string;
  lastFour: string;
  expiryMonth: string;
  expiryYear: string;
  supportedShopperInteractions: string[];
}

export interface PaymentMethods {
  paymentMethods?: PaymentMethod[];
  storedPaymentMethods?: StoredPaymentMethod[];
}

/** What the customer entered in the drop-in. */
export interface PaymentData {
  paymentMethod: {
    type: string;
    storedPaymentMethodId?: string;
    encryptedCardNumber?: string;
    encryptedExpiryMonth?: string;
    encryptedExpiryYear?: string;
  };
  shopperEmail?: string;
  shopperName?: string;
}

/** A further step, such as the bank's own check. What else it holds, only the platform's drop-in understands. */
export interface PaymentAction {
  type: string;
}

export interface PaymentDetails {
  details: Record<string, string>;
}

/** Names one press of the pay button. `id` is the order's, and is never charged twice. */
interface PaymentReference {
  id: string;
  /** Known to the paying device alone, whereas others may learn an order's id. */
  attempt: string;
}

export interface CheckoutRequest extends OrderRequest, PaymentReference {
  statedata: PaymentData & Pick<OrderRequest, 'orderdata' | 'useshortno'> & { amount: number };
  savedCardRef: string | null;
  store: string | null;
  balanceAccountID?: string | null;
}

/** Reports the outcome of a further step. */
export interface DetailsRequest extends PaymentReference {
  statedata: PaymentDetails;
}

/** Asks what became of an attempt. One that has not charged yet never will afterwards. */
export interface SettleRequest extends PaymentReference {
  settle: true;
}

export interface PaymentResult {
  /** "Authorised", "Pending", "Received", "Refused" or another of the platform's words. */
  resultCode?: string;
  action?: PaymentAction;
  refusalReason?: string;
  errMsg?: string;
}

/** With an `id`, the order stands. Without a `resPayment`, nothing was charged. */
export interface CheckoutReply extends Partial<PlacedOrder> {
  resPayment?: PaymentResult;
  shopperRef?: string;
}

export const isPending = (result: PaymentResult | undefined) => result?.resultCode === 'Pending' || result?.resultCode === 'Received';
