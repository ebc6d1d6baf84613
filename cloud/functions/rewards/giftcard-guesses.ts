// Number and CVV spend a card, and its verification code brings both. So wrong ones are counted here, whoever asks.
import { giftcardsPath } from '#records';
import { profileOf, uidOf } from '../access';
import type { Allowance, Context } from '../function';
import { isUsedUp, limitGuesses } from '../guesses';
import { plainName, tellStaff, tellStaffDaily } from '../tell-staff';

/** Phones share addresses, and one holder's misses must not turn another away. A number of 16 digits is not found by trying. */
const MISSES_OF_A_SENDER: Allowance = { times: 200, minutes: 10 };
/** From all senders. A CVV or a verification code has only three digits: at this pace, trying them all takes eight days. */
const MISSES_AT_A_CARD: Allowance = { times: 5, minutes: 60 };
/** Nobody mistypes the same one as often. */
const MISSES_AT_A_CARD_IN_A_WEEK: Allowance = { times: 10, minutes: 7 * 24 * 60 };
/** At all cards of a shop together: somebody may have copied a thousand numbers. */
const MISSES_AT_KNOWN_CARDS: Allowance = { times: 100, minutes: 7 * 24 * 60 };
/** The same from one address: a single machine must not keep all holders from their balances. */
const MISSES_OF_A_SENDER_AT_KNOWN_CARDS: Allowance = { times: 40, minutes: 7 * 24 * 60 };
/**
 * Of one of its staff at all cards: the shop's list shows which of them are worth the trouble, and whoever finds a CVV pays with the card. Tills may
 * share one account, which must go on taking cards.
 */
const MISSES_OF_STAFF: Allowance = { times: 60, minutes: 7 * 24 * 60, thenHourly: 1 };

const WHAT_MAY_COME = 'Whoever finds a right one can pay with the card.';

export const findCard = async (uuid: string, { documents }: Context) =>
  (await documents.list({ collection: giftcardsPath, where: [['uuid', '==', uuid]], limit: 1 })).at(0);

/** By network address, since a second account is free. */
const bySender = ({ address }: Context) => ({ [`giftcard/sender/${address}`]: MISSES_OF_A_SENDER });

export const cardByLink = (uuid: string, context: Context) =>
  limitGuesses(context.limits, bySender(context), () => findCard(uuid, context));

/** Whoever names the card's `uuid` has its invoice, so the others on their network do not count. */
export const cardByCode = (uuid: string, code: string, context: Context) =>
  limitGuesses(context.limits, { [`giftcard/code/${uuid}`]: MISSES_AT_A_CARD }, async () => {
    const card = await findCard(uuid, context);
    return card?.data.verificationCode === code ? card : undefined;
  });

/** For staff of a shop that takes the card. They count there, so that nobody else's misses keep it from paying. */
export function limitStaff<Card>(barcodeNumber: string, shopkey: string, judge: () => Card, context: Context) {
  const uid = uidOf(context);
  const ofOne = { [`giftcard/staff/${uid}`]: MISSES_OF_STAFF };
  const counts = {
    // The shop first: anybody can ask for a number that ends with its key, and would be counted as its tills.
    [`giftcard/at/${shopkey}/${barcodeNumber}`]: MISSES_AT_A_CARD,
    ...ofOne,
    [`giftcard/staff/${uid}/${barcodeNumber}`]: MISSES_AT_A_CARD_IN_A_WEEK,
  };
  return limitGuesses(context.limits, counts, judge, {
    async whenUsedUp() {
      if (!(await isUsedUp(ofOne, context))) return;
      const who = plainName((await profileOf(context))?.name) || 'Somebody';
      const message = `${who} has typed ${MISSES_OF_STAFF.times} wrong codes of gift cards this week. ${WHAT_MAY_COME}`;
      await tellStaff(context.documents, shopkey, `giftcards-${uid}`, message);
    },
  });
}

/** For everybody else. The `issuer` is the shop that has sold the card, if there is such a card. */
export function limitStrangers<Card>(barcodeNumber: string, issuer: string | undefined, judge: () => Card, context: Context) {
  const inAWeek = issuer && {
    [`giftcard/card/${barcodeNumber}/week`]: MISSES_AT_A_CARD_IN_A_WEEK,
    [`giftcard/shop/${issuer}`]: MISSES_AT_KNOWN_CARDS,
  };
  const counts = {
    ...bySender(context),
    ...(issuer && { [`giftcard/shop/${issuer}/${context.address}`]: MISSES_OF_A_SENDER_AT_KNOWN_CARDS }),
    [`giftcard/card/${barcodeNumber}`]: MISSES_AT_A_CARD,
    ...inAWeek,
  };
  return limitGuesses(context.limits, counts, judge, {
    async whenUsedUp() {
      if (!inAWeek || !(await isUsedUp(inAWeek, context))) return;
      // It may be a waiter at home, who has the numbers from the shop's list.
      const message = `Somebody keeps typing wrong codes of your gift cards on the balance page, now of ${barcodeNumber}. ${WHAT_MAY_COME}`;
      await tellStaffDaily(issuer, 'giftcards', message, context);
    },
  });
}
