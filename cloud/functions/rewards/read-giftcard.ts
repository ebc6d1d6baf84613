import {
  type GiftCard,
  type GiftCardLogEntry,
  giftcardLogPath,
  giftcardPath,
  giftcardsPath,
  type PaidEntry,
  sumOf,
  toDate,
} from '#records';
import type { HistoryLine, StatementLine } from '#records/giftcards';
import { promisedBy } from '#records/tenders';
import { denied } from '../../errors';
import { isId } from '../../input';
import { actsForPlatform, belongsToShop, profileOf, requireMember } from '../access';
import type { CloudFunction, Context } from '../function';
import { tendersOf } from '../pos/tenders/reading';
import { cardByCode, findCard, judgeCode } from './giftcard-codes';
import { noteReading, readingsOf } from './readings';

/** Entries of a card's log. */
const LONGEST_STATEMENT = 1000;

/**
 * Finds a gift card for whoever may not search the cards of its shops; null when there is none.
 * Number and CVV bring its state, balance and log, and the holder only to the shops that take it. Its `uuid` tells only that it
 * exists; with the `code` of the invoice, it brings the buyer what the card's mail says.
 */
export const readGiftcard: CloudFunction = {
  call(input, context) {
    if (!input.has('uuid')) return readByNumber(input.text('barcodeNumber', 100), input.text('cvv', 20), context);
    const uuid = input.text('uuid', 100);
    return input.has('code') ? readAsBuyer(uuid, input.text('code', 20), context) : readByLink(uuid, context);
  },
};

async function readByLink(uuid: string, context: Context) {
  const card = await findCard(uuid, context);
  return card ? { id: card.id, uuid } : null;
}

async function readAsBuyer(uuid: string, verificationCode: string, context: Context) {
  const card = await cardByCode(uuid, verificationCode, context);
  if (!card) return null;
  const { recipient, sender, shopname, shopAddress, shopnames } = card.data;
  return { id: card.id, ...faceOf(card.data), uuid, verificationCode, recipient, sender, shopname, shopAddress, shopnames };
}

/** The caller's shop, if it takes the card. */
async function takingShop(cards: { data: GiftCard }[], context: Context) {
  const shopkey = (await profileOf(context))?.shopkey;
  const isTaken = isId(shopkey) && cards.some(({ data }) => data.shopkeys?.includes(shopkey));
  return isTaken && (await belongsToShop(context, shopkey)) ? shopkey : undefined;
}

async function readByNumber(barcodeNumber: string, cvv: string, context: Context) {
  const cards = await context.documents.list({ collection: giftcardsPath, where: [['barcodeNumber', '==', barcodeNumber]] });
  const shopkey = await takingShop(cards, context);
  const judge = () => cards.find(({ data }) => data.cvv === cvv);
  const card = await judgeCode(barcodeNumber, cards[0]?.data.shopkeys?.[0], judge, context);
  if (!card) return null;
  if (card.data.isAppPurchase && !card.data.isSeen) await context.documents.update(giftcardPath(card.id), { isSeen: true });

  const entries = await entriesOf(card.id, context);
  const shown = { id: card.id, ...faceOf(card.data), log: entries.map(({ data }) => lineOf(data)) };
  if (!shopkey) return shown;
  await noteReading({ id: card.id, shopkey }, context);
  const charged = entries.map(({ id }) => id);
  const promised = await promisedElsewhere(card, charged, shopkey, context);
  const { name, phoneNumber, deactivatedDetail, isAppPurchase } = card.data;
  return { ...shown, name, phoneNumber, deactivatedDetail, isAppPurchase, promised };
}

const entriesOf = (id: string, { documents }: Context) =>
  documents.list({ collection: giftcardLogPath(id), orderBy: [['createdDate', 'desc']], limit: LONGEST_STATEMENT });

/** Without the orders that were paid: whoever has an order's id can read its customer's name and number. */
const lineOf = ({ createdDate, shopName, status, topUpAmount, topupAmount, giftcardPaid }: GiftCardLogEntry): StatementLine => {
  return { createdDate: toDate(createdDate)?.getTime(), shopName, status, topUpAmount, topupAmount, giftcardPaid };
};

/** What has happened to a card at all its shops, for the staff of one of them. */
export const giftcardHistory: CloudFunction = {
  async call(input, context): Promise<HistoryLine[]> {
    const [id, shopkey] = [input.id('id'), input.id('shopkey')];
    await requireMember(context, shopkey);
    const card = await context.documents.get(giftcardPath(id));
    if (!card?.shopkeys?.includes(shopkey)) throw denied('This shop does not take the gift card.');
    return (await entriesOf(id, context)).map(({ data }) => ({ ...lineOf(data), user: data.user }));
  },
};

/** What unfinished bills of its other shops are yet to take from a card. A till knows those of its own. */
async function promisedElsewhere(
  { id, data }: { id: string; data: GiftCard },
  charged: string[],
  shopkey: string,
  { documents, now }: Context,
) {
  const isPromise = ({ type, id: cardId, status, refund, paidLogId = '' }: PaidEntry) =>
    type === 'GiftCard' && cardId === id && status === 'unpaid' && !refund && !charged.includes(paidLogId);
  const promisedAt = async (other: string) => {
    // Its staff know the ids of all cards, and could close them here.
    if (!(await readingsOf(documents, { id, shopkey: other }, now)).length) return 0;
    return sumOf(promisedBy(await tendersOf(documents, other, ['bill', '==', null]), now).filter(isPromise), ({ received }) => received);
  };
  // Another shop's staff can store nonsense there, which must not keep the card from paying here.
  const others = (data.shopkeys ?? []).filter(other => other !== shopkey).map(other => promisedAt(other).catch(() => 0));
  return sumOf(await Promise.all(others), Number);
}

/**
 * The cards that a shop takes, for its list. The CVV, which spends a card together with its number, and what else would bring it are
 * told to the platform's staff alone: one look at the list would be a copy of every card.
 */
export const shopGiftcards: CloudFunction = {
  async call(input, context): Promise<(GiftCard & { id: string })[]> {
    const shopkey = input.id('shopkey');
    await requireMember(context, shopkey);
    const isPlatform = await actsForPlatform(context);
    const cards = await context.documents.list({ collection: giftcardsPath, where: [['shopkeys', 'array-contains', shopkey]] });
    return cards.map(({ id, data }) => {
      const { barcodeNumber, amount, initAmount, isActivated, isAppPurchase, name, phoneNumber, recipient } = data;
      const shown = { barcodeNumber, cvv: '', amount, initAmount, isActivated, isAppPurchase, name, phoneNumber, recipient };
      const [createdAt, activatedAt] = [data.createdAt, data.activatedAt].map(time => toDate(time)?.getTime());
      return { ...(isPlatform ? data : shown), id, createdAt, activatedAt };
    });
  },
};

function faceOf({ barcodeNumber, cvv, amount, initAmount, isActivated, userActivated, activatedAt, shopkeys }: GiftCard) {
  return { barcodeNumber, cvv, amount, initAmount, isActivated, userActivated, shopkeys, activatedAt: toDate(activatedAt)?.getTime() };
}
