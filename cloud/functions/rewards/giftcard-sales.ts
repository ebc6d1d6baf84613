// A paid card is stored in the commit that books its payment. Its mails are owed from then on, until they have gone out.
import {
  checksPath,
  collectionPath,
  docIn,
  gcLogPath,
  type GiftCard,
  giftcardPath,
  giftcardsPath,
  moneyText,
  shopDate,
  shopPath,
  toDate,
} from '#records';
import { giftMailOf, generateBarcodeNumber, generateCVV, type soldCard, validityTexts } from '#records/giftcards';
import { deleteField, type Reader, serverTime, type Writer } from '../documents';
import type { Job, Resources } from '../function';
import { oneByOne } from '../one-by-one';
import type { Card } from '../outside';
import { appPaymentEvent, payoutEventPath } from '../payouts';
import { tellStaff } from '../tell-staff';
import { giftMail, invoiceOf } from './giftcard-mails';

/** How long the buyer's device has to ask for the mails, and how long a run has to send them. */
const TURN_MS = 60_000;
/** Between two tries, times the failures so far; together about two days. */
const RETRY_STEP_MS = 10 * 60_000;
const MOST_FAILURES = 24;
/** After some three hours. */
const FAILURES_TOLD = 6;
/** A card that has gone out is its recipient's. Only the buyer at the checkout may still take it back by a new number, until it has been looked at. */
const CORRECTION_MS = 60 * 60_000;

/** A gift card that is yet to be paid. */
export interface GiftcardOrder {
  shopkey: string;
  cents: number;
  card: ReturnType<typeof soldCard> & { uuid: string; verificationCode?: string };
  /** The money goes into the shop's own account. */
  toMerchant?: boolean;
  /** Percent. */
  appFeeRate?: number;
}

/** By the card's `uuid`. */
interface GiftcardSale {
  cardId: string;
  cents: number;
  /** Where the buyer reached the app; the mails' links lead there. */
  origin: string;
  owed: { card: boolean; invoice: boolean };
  /** When the job sends what is owed. Absent once nothing is, or it has given up. */
  dueAt?: Date;
  /** A run is sending it. */
  takenUntil?: Date;
  failures: number;
}

const salesPath = collectionPath<GiftcardSale>('server/rewards/giftcardSales');
const salePath = (uuid: string) => docIn(salesPath, uuid);

const later = (now: Date, ms: number) => new Date(now.getTime() + ms);

/** Without a `pspReference` it is a developer's trial. */
export function issueGiftcard(
  writer: Writer,
  { shopkey, cents, card, toMerchant, appFeeRate }: GiftcardOrder,
  { origin, orderno, pspReference, card: paidWith }: { origin: string; orderno?: string; pspReference?: string; card?: Card },
  { documents, now }: Resources,
) {
  const cardId = documents.newId();
  const dates = { createdAt: serverTime(), activatedAt: serverTime() };
  writer.create(giftcardPath(cardId), {
    ...card,
    ...dates,
    barcodeNumber: generateBarcodeNumber(),
    cvv: generateCVV(),
    paymentInfo: pspReference,
  });
  const owed = { card: true, invoice: !!pspReference && !!card.purchaserEmail };
  writer.create(salePath(card.uuid), { cardId, cents, origin, owed, dueAt: later(now, TURN_MS), failures: 0 });
  // A log is no place for what spends the card.
  const data = {
    giftcardId: cardId,
    shopkey,
    shopname: card.shopname,
    amount: cents / 100,
    ...card.sender,
    ...card.recipient,
    orderno,
    pspReference,
  };
  // As with orders, the shop is paid by its week or by a payout event, never by both.
  const isOwedToShop = !!pspReference && !toMerchant;
  writer.create(docIn(gcLogPath, documents.newId()), { type: 'purchase', createdDate: serverTime(), data, isOwedToShop });
  if (!pspReference || !toMerchant) return;

  const event = appPaymentEvent({ pspReference, reference: cardId, cents, card: paidWith, appFeeRate }, now);
  writer.set(payoutEventPath(shopkey, pspReference), event);
}

/** The first and last day of a card as its shop's calendar has them. */
export async function datesAtShop(reader: Reader, card: GiftCard, from: GiftCard['activatedAt'], years: 'long' | 'short') {
  const shop = card.shopkeys?.length ? await reader.get(shopPath(card.shopkeys[0])) : undefined;
  const moment = toDate(from);
  return validityTexts(moment && shopDate(shop ?? {}, moment), years);
}

/** What the buyer may still change while the card has reached nobody. */
interface Correction {
  address: string;
  number?: Pick<GiftCard, 'barcodeNumber' | 'cvv'>;
}

/** Sends what is owed of a sale, unless another run is at it. True when the card's mail has gone out, now or before. */
export async function deliverGiftcard(uuid: string, resources: Resources, correction?: Correction): Promise<boolean> {
  const { documents, mail, now } = resources;
  const turn = await takeTurn(uuid, resources, correction);
  if (typeof turn === 'boolean') return turn;

  const { sale, card } = turn;
  const dates = await datesAtShop(documents, card, card.createdAt, 'short');
  const fails = (send: () => Promise<void>) =>
    send().then(
      () => false,
      (error: unknown) => (console.warn("A gift card's mail could not be sent.", error), true),
    );
  const owed = {
    card: sale.owed.card && (await fails(async () => mail.send(await giftMail(giftMailOf(card, card.initAmount, dates), sale.origin)))),
    invoice: sale.owed.invoice && (await fails(() => mail.send(invoiceOf(card, sale.cents / 100, dates[0], sale.origin)))),
  };
  const failures = owed.card || owed.invoice ? sale.failures + 1 : 0;
  const dueAt = failures && failures < MOST_FAILURES ? later(now, failures * RETRY_STEP_MS) : deleteField();
  await documents.update(salePath(uuid), { owed, failures, dueAt, takenUntil: deleteField() });
  const [shopkey] = card.shopkeys ?? [];
  // Staff who knew its `uuid` could try the three digits of its verification code, and would have its number and CVV.
  const notice = `giftcard-${sale.cardId}`;
  if (owed.card && failures === FAILURES_TOLD && shopkey) {
    const undelivered = `The gift card of ${moneyText(sale.cents / 100)} for ${card.recipientEmail} cannot be mailed.`;
    await tellStaff(documents, shopkey, notice, `${undelivered} Please ask its buyer: ${card.purchaserEmail}.`);
  }
  if (!owed.card && sale.failures >= FAILURES_TOLD && shopkey) await documents.delete(docIn(checksPath(shopkey), notice));
  return !owed.card;
}

/** The sale and its card when it is this run's turn; otherwise whether the card has gone out. */
function takeTurn(uuid: string, { documents, now }: Resources, correction?: Correction) {
  return documents.transaction(async transaction => {
    const stored = await transaction.get(salePath(uuid));
    if (!stored) return false;
    const known = await transaction.get(giftcardPath(stored.cardId));
    if (!known?.recipient) return (transaction.update(salePath(uuid), { dueAt: deleteField() }), false);

    // A retry may have reached the old address while the buyer was typing the right one.
    const isReaddressed = !!correction && correction.address !== known.recipientEmail;
    const sale = { ...stored, owed: { ...stored.owed, card: stored.owed.card || isReaddressed } };
    if ((sale.takenUntil && sale.takenUntil > now) || (!sale.owed.card && !sale.owed.invoice)) return !sale.owed.card;

    const isFresh = now.getTime() - (toDate(known.createdAt)?.getTime() ?? 0) < CORRECTION_MS;
    const mayRenumber = !known.isSeen && (stored.owed.card || (isReaddressed && isFresh));
    const number = mayRenumber && correction?.number && (await isFree(transaction, correction.number)) ? correction.number : {};
    const address = correction?.address ?? known.recipient.recipientEmailAddress;
    const changes = { ...number, recipientEmail: address, recipient: { ...known.recipient, recipientEmailAddress: address } };
    transaction.update(giftcardPath(sale.cardId), changes);
    transaction.update(salePath(uuid), { owed: sale.owed, takenUntil: later(now, TURN_MS), dueAt: later(now, TURN_MS) });
    return { sale, card: { ...known, ...changes } };
  });
}

/** A buyer must not be able to put a card of their own in front of somebody else's. */
const isFree = async (reader: Reader, { barcodeNumber }: Pick<GiftCard, 'barcodeNumber'>) =>
  !(await reader.list({ collection: giftcardsPath, where: [['barcodeNumber', '==', barcodeNumber]], limit: 1 })).length;

export const deliverOwedGiftcards: Job = {
  schedule: { everyMinutes: 1 },
  async run(resources) {
    const due = await resources.documents.list({ collection: salesPath, where: [['dueAt', '<=', resources.now]] });
    await oneByOne(due, ({ id }) => deliverGiftcard(id, resources));
  },
};
