import type { CartEntry, OrderType, Shop } from '#records';
import type { OrderRefusal, OrderRequest, PlacedOrder } from '#records/sale';

/** What a cart offers to the card area that stands in it. */
export interface CardCheckout {
  /** The document of the shop that the lines come from. */
  readonly shopdata: Shop;
  readonly entry: CartEntry;
  readonly pickup: OrderType;
  name?: string;
  contact?: string;
  email?: string;
  warningCustomerDetail: boolean;
  payment: 'newcard' | 'later';
  /** While it is set, the cart hides its counter options. */
  paymethodLoading: boolean;

  /** The dollars that a card is charged now. */
  calcTotal(): number;
  changePaymentMethod(payment: 'newcard'): void;
  paylaterSelected(): void;
  emailValidation(): void;
  highlightCustomerDetail(): void;
  highlightEmailField(): void;
  /** The request to charge; undefined when a check refused it and told the customer. Unchanged lines keep their id until they are placed. */
  cardRequest(): Promise<OrderRequest | undefined>;
  /** Empties the cart, records the order on the device and shows it. */
  placedByCard(request: OrderRequest, placed: PlacedOrder, charged: number): void;
  /** Tells the customer why the function refused, and shows new prices. */
  refused(refusal: OrderRefusal): void;
}
