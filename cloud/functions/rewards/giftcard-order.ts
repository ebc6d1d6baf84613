import { isPlainEmail, moneyText, shopPath } from '#records';
import { type Dedication, LONGEST_MESSAGE, LONGEST_NAME, minimumOf, soldCard } from '#records/giftcards';
import { feeSettings, isPaidDirectly } from '#records/sale';
import { invalid } from '../../errors';
import type { Input } from '../../input';
import { isDeveloper } from '../access';
import type { Context } from '../function';
import type { GiftcardOrder } from './giftcard-sales';

/** Dollars. The shop pays 30 cents for each payment: a stranger's hundred cards of one cent would cost it $29. */
const LEAST = 1;
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;

export function addressIn(input: Input, name: string): string {
  const address = input.text(name, 254);
  if (isPlainEmail(address)) return address;
  throw invalid(`"${name}" must be one e-mail address.`);
}

/** Only a developer who tries the sale out has no address of their own. */
export const dedicationIn = (input: Input): Dedication => ({
  purchaserEmail: input.has('purchaserEmail') ? addressIn(input, 'purchaserEmail') : '',
  recipientEmailAddress: addressIn(input, 'recipientEmailAddress'),
  recipientName: input.optionalText('recipientName', LONGEST_NAME),
  message: input.optionalText('message', LONGEST_MESSAGE),
  senderName: input.optionalText('senderName', LONGEST_NAME),
});

/** Reads a `GiftcardCheckout`. The card is worth what is charged, and its shops are those that the selling shop names. */
export async function acceptGiftcardOrder(input: Input, context: Context): Promise<GiftcardOrder | { errMsg: string }> {
  const asked = input.object('giftcard');
  const [uuid, code] = [asked.text('uuid'), asked.text('code')];
  if (!UUID.test(uuid) || !/^\d{3}$/.test(code)) throw invalid('A gift card needs a UUID and a code of three digits.');
  const cents = input.object('statedata').number('amount', 1, 1e11);
  if (!Number.isInteger(cents)) throw invalid('"amount" must be whole cents.');

  const shopkey = input.object('orderdata').object('detail').id('shopkey');
  const shop = await context.documents.get(shopPath(shopkey));
  if (!shop?.testfeature?.eGiftcard) return { errMsg: 'This shop does not sell gift cards online.' };
  const least = Math.max(minimumOf(shop), LEAST);
  if (cents / 100 < least && !(await isDeveloper(context))) return { errMsg: `The minimum purchase amount is ${moneyText(least)}.` };

  const card = { ...soldCard(shopkey, shop, cents / 100, dedicationIn(asked)), uuid, verificationCode: code };
  return { shopkey, cents, card, toMerchant: isPaidDirectly(shop), appFeeRate: feeSettings(shop.customer_options, 'pickup').appFeeRate };
}
