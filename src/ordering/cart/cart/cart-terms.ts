/** What differs between a shop's two carts. */
export interface CartTerms {
  methodsPath: string;
  checkoutPath: string;
  /** A takeaway or a delivery that is paid by card must say who it is for. */
  asksForContact: boolean;
  /** The payment goes on once a missing e-mail address is given. Otherwise the pay button is pressed again. */
  resumesWithEmail: boolean;
  namesBalanceAccount: boolean;
  /** Small orders pay a flat processing fee. */
  flatSmallFee: boolean;
  /** Minimum order and required categories hold, and guests cannot change their number while a price depends on it. */
  checksRules: boolean;
  /** The lines that stay are numbered anew when one is removed. */
  renumbers: boolean;
  showsPaymentWarning: boolean;
  /** The words around a part of an e-mail address that looks mistyped. */
  typoQuestion: { before: string; after: string; confirm: string };
}

export const MAIN_CART: CartTerms = {
  methodsPath: '/adyGetPayMethods',
  checkoutPath: '/adyCheckout',
  asksForContact: true,
  resumesWithEmail: true,
  namesBalanceAccount: true,
  flatSmallFee: false,
  checksRules: true,
  renumbers: true,
  showsPaymentWarning: true,
  typoQuestion: { before: 'Is the email address containing ', after: ' really correct?', confirm: 'Yes' },
};

/** For shops with `activeOldcart`. */
export const OLDER_CART: CartTerms = {
  methodsPath: '/adyGetPayMethod',
  checkoutPath: '/adyCardCheckout',
  asksForContact: false,
  resumesWithEmail: false,
  namesBalanceAccount: false,
  flatSmallFee: true,
  checksRules: false,
  renumbers: false,
  showsPaymentWarning: false,
  typoQuestion: {
    before: "Above '",
    after: "' looks like a mis-spell. Are you sure that is correct email domain?",
    confirm: 'Yes, I am sure.',
  },
};
