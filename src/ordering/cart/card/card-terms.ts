/** What differs between the carts that take cards. */
export interface CardTerms {
  methodsPath: string;
  checkoutPath: string;
  /** A takeaway or a delivery must say who it is for. */
  asksForContact: boolean;
  /** The payment goes on once a missing e-mail address is given. Otherwise the pay button is pressed again. */
  resumesWithEmail: boolean;
  namesBalanceAccount: boolean;
}

export const MAIN_CART: CardTerms = {
  methodsPath: '/adyGetPayMethods',
  checkoutPath: '/adyCheckout',
  asksForContact: true,
  resumesWithEmail: true,
  namesBalanceAccount: true,
};

export const OLDER_CART: CardTerms = {
  methodsPath: '/adyGetPayMethod',
  checkoutPath: '/adyCardCheckout',
  asksForContact: false,
  resumesWithEmail: false,
  namesBalanceAccount: false,
};
