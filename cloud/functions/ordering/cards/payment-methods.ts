import type { PaymentMethods } from '#records/payment';
import type { CloudFunction } from '../../function';
import { callersShopper, forgetShopper } from './shoppers';

const paymentMethods = [
  { type: 'scheme', name: 'Credit or debit card' },
  { type: 'applepay', name: 'Apple Pay' },
  { type: 'googlepay', name: 'Google Pay' },
];

/** Every store takes the same methods. A reference that is not the caller's brings no stored card. */
export const adyGetPayMethods: CloudFunction = {
  post(input, context): PaymentMethods {
    const shopper = callersShopper(input.values['shopperRef'], context);
    if (!shopper) return { paymentMethods };

    const { type, lastFour, expiryMonth, expiryYear } = shopper.card;
    const stored = { id: shopper.cardId, type, name: 'Visa', brand: 'visa', lastFour, expiryMonth, expiryYear };
    return { paymentMethods, storedPaymentMethods: [{ ...stored, supportedShopperInteractions: ['Ecommerce'] }] };
  },
};

/** Answers alike whether or not there was such a card, so that references cannot be tried out. */
export const adDisableShopper: CloudFunction = {
  post(input, context) {
    const shopperRef = input.id('shopperRef');
    if (callersShopper(shopperRef, context)) forgetShopper(context.documents, shopperRef);
    return {};
  },
};
