/** What differs between the carts that take cards. */
export interface CardTerms {
  methodsPath: string;
  checkoutPath: string;
  /** A takeaway order must say who will collect it. */
  asksForContact: boolean;
  namesBalanceAccount: boolean;
}

export const MAIN_CART: CardTerms = {
  methodsPath: '/adyGetPayMethods',
  checkoutPath: '/adyCheckout',
  asksForContact: true,
  namesBalanceAccount: true,
};

export const OLDER_CART: CardTerms = {
  methodsPath: '/adyGetPayMethod',
  checkoutPath: '/adyCardCheckout',
  asksForContact: false,
  namesBalanceAccount: false,
};
