import {
  type Condition,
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
import { actsForPlatform, belongsToShop, profileOf, requireMember, uidOf } from '../access';
import type { Allowance, CloudFunction, Context } from '../function';
import { isUsedUp, limitGuesses } from '../guesses';
import { tendersOf } from '../pos/tenders/reading';
import { plainName, tellStaff, tellStaffDaily } from '../tell-staff';
import { noteReading, readingsOf } from './readings';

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
  const card = await limitGuesses(context.limits, bySender(context), () => findCard(context, ['uuid', '==', uuid]));
  return card ? { id: card.id, uuid } : null;
}

async function readAsBuyer(uuid: string, verificationCode: string, context: Context) {
  const card = await cardByCode(uuid, verificationCode, context);
  if (!card) return null;
  const { recipient, sender, shopname, shopAddress, shopnames } = card.data;
  return { id: card.id, ...faceOf(card.data), uuid, verificationCode, recipient, sender, shopname, shopAddress, shopnames };
}

/** The caller's shop, if it takes the card. Its own misses count there, so that nobody else's keep a card from paying. */
async function takingShop(cards: { data: GiftCard }[], context: Context) {
  const shopkey = (await profileOf(context))?.shopkey;
  const isTaken = isId(shopkey) && cards.some(({ data }) => data.shopkeys?.includes(shopkey));
  return isTaken && (await belongsToShop(context, shopkey)) ? shopkey : undefined;
}

async function readByNumber(barcodeNumber: string, cvv: string, context: Context) {
  const cards = await context.documents.list({ collection: giftcardsPath, where: [['barcodeNumber', '==', barcodeNumber]] });
  const shopkey = await takingShop(cards, context);
  const counts = shopkey ? missesOfStaff(barcodeNumber, shopkey, context) : missesOfAnybody(barcodeNumber, cards, context);
  const card = await limitGuesses(context.limits, counts, () => cards.find(({ data }) => data.cvv === cvv)).catch(async error => {
    await (shopkey ? tellOfStaff(shopkey, context) : tellOfStrangers(barcodeNumber, cards, context));
    throw error;
  });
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

async function tellOfStaff(shopkey: string, context: Context) {
  if (!(await isUsedUp({ [`giftcard/staff/${uidOf(context)}`]: MISSES_OF_STAFF }, context))) return;
  const who = plainName((await profileOf(context))?.name) || 'Somebody';
  const message = `${who} has typed ${MISSES_OF_STAFF.times} wrong codes of gift cards this week. Whoever finds a right one can pay with the card.`;
  await tellStaff(context.documents, shopkey, `giftcards-${uidOf(context)}`, message);
}

/** It may be a waiter at home, who has the numbers from the shop's list. */
async function tellOfStrangers(barcodeNumber: string, cards: { data: GiftCard }[], context: Context) {
  const issuer = issuerOf(cards);
  if (!issuer || !(await isUsedUp(missesInAWeek(barcodeNumber, issuer), context))) return;
  const message = `Somebody keeps typing wrong codes of your gift cards on the balance page, now of ${barcodeNumber}. Whoever finds a right one can pay with the card.`;
  await tellStaffDaily(issuer, 'giftcards', message, context);
}

const missesOfStaff = (barcodeNumber: string, shopkey: string, context: Context) => ({
  // The shop first: anybody can ask for a number that ends with its key, and would be counted as its tills.
  [`giftcard/at/${shopkey}/${barcodeNumber}`]: MISSES_AT_A_CARD,
  [`giftcard/staff/${uidOf(context)}`]: MISSES_OF_STAFF,
  [`giftcard/staff/${uidOf(context)}/${barcodeNumber}`]: MISSES_AT_A_CARD_IN_A_WEEK,
});

const issuerOf = ([card]: { data: GiftCard }[]) => card?.data.shopkeys?.[0];

const missesInAWeek = (barcodeNumber: string, issuer: string) => ({
  [`giftcard/card/${barcodeNumber}/week`]: MISSES_AT_A_CARD_IN_A_WEEK,
  [`giftcard/shop/${issuer}`]: MISSES_AT_KNOWN_CARDS,
});

function missesOfAnybody(barcodeNumber: string, cards: { data: GiftCard }[], context: Context) {
  const issuer = issuerOf(cards);
  return {
    ...bySender(context),
    ...(issuer && { [`giftcard/shop/${issuer}/${context.address}`]: MISSES_OF_A_SENDER_AT_KNOWN_CARDS }),
    [`giftcard/card/${barcodeNumber}`]: MISSES_AT_A_CARD,
    ...(issuer && missesInAWeek(barcodeNumber, issuer)),
  };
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
