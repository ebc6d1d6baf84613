import { type Condition, type Giftcard, giftcardsPath, toDate } from '#records';
import type { Allowance, CloudFunction } from '../function';
import { limitGuesses } from '../guesses';

const MISSES_OF_A_SENDER: Allowance = { times: 20, minutes: 10 };
/** A CVV has only three digits, and senders are free: at this pace, trying them all takes eight days. */
const MISSES_AT_A_CARD: Allowance = { times: 5, minutes: 60 };

/**
 * Finds a gift card for whoever may not search the cards of its shops; null when there is none.
 * Number and CVV bring its state and balance, its `uuid` only that it exists. Nothing of its holder is told.
 */
export const readGiftcard: CloudFunction = {
  async call(input, { documents, limits, sender }) {
    const find = async (...where: Condition<Giftcard>[]) => (await documents.list({ collection: giftcardsPath, where, limit: 1 })).at(0);
    const bySender = { [`giftcard/sender/${sender}`]: MISSES_OF_A_SENDER };
    if (input.has('uuid')) {
      const uuid = input.text('uuid', 100);
      const card = await limitGuesses(limits, bySender, () => find(['uuid', '==', uuid]));
      return card ? { id: card.id, uuid } : null;
    }

    const [barcodeNumber, cvv] = [input.text('barcodeNumber', 100), input.text('cvv', 20)];
    const counts = { ...bySender, [`giftcard/card/${barcodeNumber}`]: MISSES_AT_A_CARD };
    const card = await limitGuesses(limits, counts, () => find(['barcodeNumber', '==', barcodeNumber], ['cvv', '==', cvv]));
    if (!card) return null;
    const { amount, initAmount, isActivated, userActivated, activatedAt, shopkeys } = card.data;
    return {
      id: card.id,
      barcodeNumber,
      cvv,
      amount,
      initAmount,
      isActivated,
      userActivated,
      shopkeys,
      activatedAt: toDate(activatedAt)?.getTime(),
    };
  },
};
