import type { PaymentMethods } from '#records/payment';
import type { CloudFunction } from '../../function';
import { callersShopper, shopperPath } from './shoppers';

const paymentMethods = [
  { type: 'scheme', name: 'Credit or debit card' },
  { type: 'applepay', name: 'Apple Pay' },
  { type: 'googlepay', name: 'Google Pay' },
];

/** Every store takes the same methods. A reference that is not the caller's brings no stored card. */
export const adyGetPayMethods: CloudFunction = {
  async post(input, context): Promise<PaymentMethods> {
    const shopper = await callersShopper(input.values['shopperRef'], context);
    if (!shopper) return { paymentMethods };

    const { type, lastFour, expiryMonth, expiryYear } = shopper.card;
    const stored = { id: shopper.cardId, type, name: 'Visa', brand: 'visa', lastFour, expiryMonth, expiryYear };
    return { paymentMethods, storedPaymentMethods: [{ ...stored, supportedShopperInteractions: ['Ecommerce'] }] };
  },
};

/** Answers alike whether or not there was such a card, so that references cannot be tried out. */
export const adDisableShopper: CloudFunction = {
  async post(input, context) {
    const shopperRef = input.id('shopperRef');
    if (await callersShopper(shopperRef, context)) await context.documents.delete(shopperPath(shopperRef));
    return {};
  },
};
