import { type Condition, type GiftCard, giftcardLogPath, giftcardsPath, toDate } from '#records';
import type { StatementLine } from '#records/giftcards';
import type { Allowance, CloudFunction, Context } from '../function';
import { limitGuesses } from '../guesses';

/** Phones share addresses, and one holder's misses must not turn another away. A number of 16 digits is not found by trying. */
const MISSES_OF_A_SENDER: Allowance = { times: 200, minutes: 10 };
/** A CVV or a verification code has only three digits, and senders are free: at this pace, trying them all takes eight days. */
const MISSES_AT_A_CARD: Allowance = { times: 5, minutes: 60 };
const LONGEST_STATEMENT = 1000;

export const findCard = async ({ documents }: Context, ...where: Condition<GiftCard>[]) =>
  (await documents.list({ collection: giftcardsPath, where, limit: 1 })).at(0);

/** By network address, since a second account is free. */
const bySender = ({ address }: Context) => ({ [`giftcard/sender/${address}`]: MISSES_OF_A_SENDER });

/**
 * Every function that takes a verification code judges it here, so that all of them count against one limit. Whoever names the
 * card's `uuid` has its invoice, so the others on their network do not count.
 */
export const cardByCode = (uuid: string, code: string, context: Context) =>
  limitGuesses(context.limits, { [`giftcard/code/${uuid}`]: MISSES_AT_A_CARD }, async () => {
    const card = await findCard(context, ['uuid', '==', uuid]);
    return card?.data.verificationCode === code ? card : undefined;
  });

/**
 * Finds a gift card for whoever may not search the cards of its shops; null when there is none.
 * Number and CVV bring its state, balance and log, but nothing of its holder. Its `uuid` tells only that it exists;
 * with the `code` of the invoice, it brings the buyer what the card's mail says.
 */
export const readGiftcard: CloudFunction = {
  call(input, context) {
    if (!input.has('uuid')) return readByNumber(input.text('barcodeNumber', 100), input.text('cvv', 20), context);
    const uuid = input.text('uuid', 100);
    return input.has('code') ? readAsBuyer(uuid, input.text('code', 20), context) : readByLink(uuid, context);
  },
};

async function readByLink(uuid: string, context: Context) {
  const card = await limitGuesses(context.limits, bySender(context), () => findCard(context, ['uuid', '==', uuid]));
  return card ? { id: card.id, uuid } : null;
}

async function readAsBuyer(uuid: string, verificationCode: string, context: Context) {
  const card = await cardByCode(uuid, verificationCode, context);
  if (!card) return null;
  const { recipient, sender, shopname, shopAddress, shopnames } = card.data;
  return { id: card.id, ...faceOf(card.data), uuid, verificationCode, recipient, sender, shopname, shopAddress, shopnames };
}

async function readByNumber(barcodeNumber: string, cvv: string, context: Context) {
  const counts = { ...bySender(context), [`giftcard/card/${barcodeNumber}`]: MISSES_AT_A_CARD };
  const card = await limitGuesses(context.limits, counts, () =>
    findCard(context, ['barcodeNumber', '==', barcodeNumber], ['cvv', '==', cvv]),
  );
  if (!card) return null;

  const entries = await context.documents.list({
    collection: giftcardLogPath(card.id),
    orderBy: [['createdDate', 'desc']],
    limit: LONGEST_STATEMENT,
  });
  const log = entries.map(({ data: { createdDate, shopName, status, topUpAmount, topupAmount, giftcardPaid } }): StatementLine => {
    return { createdDate: toDate(createdDate)?.getTime(), shopName, status, topUpAmount, topupAmount, giftcardPaid };
  });
  return { id: card.id, ...faceOf(card.data), log };
}

function faceOf({ barcodeNumber, cvv, amount, initAmount, isActivated, userActivated, activatedAt, shopkeys }: GiftCard) {
  return { barcodeNumber, cvv, amount, initAmount, isActivated, userActivated, shopkeys, activatedAt: toDate(activatedAt)?.getTime() };
}
