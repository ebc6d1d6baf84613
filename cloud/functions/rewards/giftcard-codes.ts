// Number and CVV spend a card, and its verification code brings both. So wrong ones are counted here, whoever asks.
import { giftcardsPath } from '#records';
import { isOverLimit } from '../../errors';
import { countedAs } from '../access';
import type { Context } from '../function';
import { tellStaffDaily } from '../tell-staff';

export const findCard = async (uuid: string, { documents }: Context) =>
  (await documents.list({ collection: giftcardsPath, where: [['uuid', '==', uuid]], limit: 1 })).at(0);

/** The `name` is the card's number, or its `uuid`; the `issuer` the shop that has sold it, if there is such a card. */
export async function judgeCode<Card>(name: string, issuer: string | undefined, judge: () => Card, context: Context) {
  const { limits, address } = context;
  const whose = await countedAs(context);
  // Apart, so that nobody keeps a card from paying at a till.
  const place = whose === address ? 'elsewhere' : 'at tills';
  const judgeAtCard = () =>
    limits.guess('wrong codes of a gift card', issuer, `${name} ${place}`, judge).catch(async (error: unknown) => {
      // It may be a waiter at home, who has the numbers from the shop's list.
      const message = `Somebody keeps typing wrong codes of your gift cards, now of ${name}. Whoever finds a right one can pay with the card.`;
      if (issuer && isOverLimit(error)) await tellStaffDaily(issuer, 'giftcards', message, context);
      throw error;
    });
  return limits.guess('wrong gift card codes', issuer, whose, judgeAtCard);
}

export async function cardByCode(uuid: string, code: string, context: Context) {
  const card = await findCard(uuid, context);
  return judgeCode(uuid, card?.data.shopkeys?.[0], () => (card?.data.verificationCode === code ? card : undefined), context);
}
