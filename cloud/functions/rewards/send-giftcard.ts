import { giftcardPath, shopPath, uuid } from '#records';
import { giftMailOf, type SendReply, soldCard } from '#records/giftcards';
import { denied, invalid } from '../../errors';
import type { Input } from '../../input';
import { actsForPlatform, isDeveloper } from '../access';
import type { CloudFunction, Context } from '../function';
import { webOriginOf } from '../web-origin';
import { cardByCode, findCard } from './giftcard-codes';
import { giftMail, verificationMail } from './giftcard-mails';
import { addressIn, dedicationIn } from './giftcard-order';
import { datesAtShop, deliverGiftcard, issueGiftcard } from './giftcard-sales';

/** Shows the buyer that their address is right. Nothing in the cloud relies on the code. */
export const sendVerificationEmail: CloudFunction = {
  async call(input, context) {
    const [address, code] = [addressIn(input, 'emailAddress'), input.text('code')];
    if (!/^\d{4}$/.test(code)) throw invalid('"code" must be four digits.');
    await context.limits.spend('mails about gift cards', undefined, address.toLowerCase());
    await context.mail.send(verificationMail(address, code, webOriginOf(context)));
    return { code: 'send_mail_success' };
  },
};

/** Mails the card that a checkout has paid for, once. Of the `GiftMail` it takes only the address and the card's number. */
export const sendEGiftcard: CloudFunction = {
  async call(input, context): Promise<SendReply> {
    const sent = input.object('giftcard');
    const correction = { address: addressIn(input, 'recipientEmailAddress'), number: numberIn(sent) };
    const sale = sent.has('uuid') ? (await boughtCard(sent, context)).data.uuid : await issueTrial(input, context);
    return { code: sale && (await deliverGiftcard(sale, context, correction)) ? 'authorized' : 'fail' };
  },
};

/** Mails a stored card again: for the platform's staff as it was loaded, for its buyer as it stands. The address is not kept. */
export const resendEGiftcard: CloudFunction = {
  async call(input, context) {
    const sent = input.object('giftcard');
    const address = addressIn(input, 'recipientEmailAddress');
    const found = (await actsForPlatform(context)) ? await findCard(sent.text('uuid', 100), context) : undefined;
    const { id, data } = found ?? (await boughtCard(sent, context));
    // To whom the buyer likes, in the buyer's words.
    await context.limits.spend('mails about gift cards', undefined, address.toLowerCase());
    // Whoever gets this mail relies on it, so from now on its buyer can give the card no new number.
    await context.documents.update(giftcardPath(id), { isSeen: true });
    const card = (await context.documents.get(giftcardPath(id))) ?? data;

    const gift = found
      ? giftMailOf(card, card.initAmount, await datesAtShop(context.documents, card, card.createdAt, 'short'), address)
      : giftMailOf(card, card.amount, await datesAtShop(context.documents, card, card.activatedAt, 'long'), address);
    await context.mail.send(await giftMail(gift, webOriginOf(context)));
    return { code: 'send_mail_success' };
  },
};

function numberIn(card: Input) {
  const [barcodeNumber, cvv] = [card.optionalText('barcodeNumber') ?? '', card.optionalText('cvv') ?? ''];
  return /^\d{4}( \d{4}){3}$/.test(barcodeNumber) && /^\d{3}$/.test(cvv) ? { barcodeNumber, cvv } : undefined;
}

async function boughtCard(sent: Input, context: Context) {
  const found = await cardByCode(sent.text('uuid', 100), sent.text('verificationCode', 20), context);
  if (!found) throw denied('No such gift card was bought.');
  return found;
}

/** A developer tries the sale out without paying. */
async function issueTrial(input: Input, context: Context): Promise<string> {
  if (!(await isDeveloper(context))) throw denied('A gift card is sent once it is paid.');
  const { shopkeys, purchaserEmail } = input.object('giftcard').values;
  const shopkey = input.with({ shopkey: Array.isArray(shopkeys) && shopkeys[0] }).id('shopkey');
  const shop = await context.documents.get(shopPath(shopkey));
  if (!shop) throw invalid('There is no such shop.');

  const dollars = input.number('amount', 0, 1e9);
  const card = { ...soldCard(shopkey, shop, dollars, dedicationIn(input.with({ purchaserEmail }))), uuid: uuid() };
  await context.documents.batch(batch =>
    issueGiftcard(batch, { shopkey, cents: dollars * 100, card }, { origin: webOriginOf(context) }, context),
  );
  return card.uuid;
}
