// No device writes a balance. It changes here, in one commit with its entry in the card's log.
import {
  amountText,
  DAY_MS,
  docIn,
  gcBalancesPath,
  type GiftCard,
  giftcardLogPath,
  giftcardPath,
  inCents,
  isApproved,
  shopPath,
  sumOf,
  tenderPath,
  toDate,
  typedAmount,
} from '#records';
import { isExpired, type PaymentRefusal } from '#records/giftcards';
import { CloudError, denied, invalid, notFound } from '../../errors';
import type { Input } from '../../input';
import { actsForPlatform, profileOf, requireTill, requireSignIn, uidOf } from '../access';
import { type Reader, serverTime } from '../documents';
import type { CloudFunction, Context } from '../function';
import { noteMoved } from '../pos/payment-server/moved-money';
import { credit, isOnBill, openPaymentsPath } from './open-payments';
import { takeReading } from './readings';
import { countLoad, tellOfLoads } from './staff-loads';

/** On one bill. */
const MOST_ORDERS = 100;
const LONGEST_TEXT = 100;
const WHOLE_DOLLARS = /^\d{1,12}$/;

/** Nothing for a card that has been deleted. */
async function cardAt(shopkey: string, id: string, reader: Reader): Promise<GiftCard | undefined> {
  const card = await reader.get(giftcardPath(id));
  if (card && !card.shopkeys?.includes(shopkey)) throw denied('This shop does not take the gift card.');
  return card;
}

/** A day late on purpose: tills judge the last day by their shop's calendar, and a bill may be paid past midnight. */
const hasExpired = ({ activatedAt }: GiftCard, now: Date) => isExpired(activatedAt, new Date(now.getTime() - DAY_MS));

/** The phone number or e-mail address that the caller signs in with. */
const signInOf = ({ caller }: Context) => (caller.kind === 'user' ? (caller.claims['phone_number'] ?? caller.claims['email']) : undefined);

/** For a card's log: who has loaded it or given back to it, as cash leaves no trace. With the sign-in, since people choose their names. */
async function authorOf(context: Context) {
  const name = (await profileOf(context))?.name;
  return { user: [name, signInOf(context)].filter(Boolean).join(', ') || null, userUid: uidOf(context) };
}

/** Takes a few short texts, and leaves out the rest: they are for reading only, so none is worth refusing a payment for. */
function textsIn({ values }: Input, name: string): string[] {
  const list = values[name];
  return Array.isArray(list) ? list.filter(text => typeof text === 'string' && text.length <= LONGEST_TEXT).slice(0, MOST_ORDERS) : [];
}

/** Takes a `GiftcardPayment` from the card's present balance. Null when it is paid. */
export const payGiftcard: CloudFunction = {
  async call(input, context): Promise<PaymentRefusal | null> {
    const [id, paidLogId, shopkey] = [input.id('id'), input.id('paidLogId'), input.id('shopkey')];
    const [orderkeyArr, ordernoArr] = [textsIn(input, 'orderkeyArr'), textsIn(input, 'ordernoArr')];
    const giftcardPaid = input.text('giftcardPaid', 20);
    const cents = inCents(typedAmount(giftcardPaid) ?? NaN);
    if (!(cents > 0)) throw invalid('"giftcardPaid" must be an amount above 0.');
    await requireTill(context, shopkey);
    const [shop, person, isPlatform] = await Promise.all([
      context.documents.get(shopPath(shopkey)),
      profileOf(context),
      actsForPlatform(context),
    ]);
    const noteId = context.documents.newId();
    return context.documents.transaction(async transaction => {
      const entryPath = docIn(giftcardLogPath(id), paidLogId);
      const earlier = await transaction.get(entryPath);
      if (earlier?.status === 'paid') {
        const rest = inCents(Number(earlier.giftcardPaid)) - cents;
        if (earlier.shopkey !== shopkey || rest < 0) throw new CloudError('ALREADY_EXISTS', 'Another payment has this id.');
        const card = await transaction.get(giftcardPath(id));
        const isBilled = !!(await transaction.get(tenderPath(shopkey, paidLogId)))?.bill;
        // The answer was lost, or the bill refused, and it has become smaller since.
        if (rest && card && !isBilled) {
          credit(transaction, id, card, { giftcardPaid: amountText(rest / 100) });
          transaction.update(entryPath, { giftcardPaid });
        }
        return null;
      }
      const card = await cardAt(shopkey, id, transaction);
      if (!card) throw notFound('The gift card has been deleted.');
      const { amount: balance = '0', isActivated = false, deactivatedDetail = null } = card;
      const left = inCents(Number(balance)) - cents;
      const expired = hasExpired(card, context.now);
      // The platform's people see every CVV, so they need not have read the card.
      const useReading = isPlatform ? () => undefined : await takeReading(transaction, { id, shopkey }, context.now);
      const unread = !useReading;
      if (earlier || !isActivated || expired || !(left >= 0) || unread) return { balance, isActivated, deactivatedDetail, expired, unread };

      useReading();
      const amount = amountText(left / 100);
      const sale = { shopkey, shopName: shop?.name ?? null, ordernoArr, barcodeNumber: card.barcodeNumber };
      transaction.update(giftcardPath(id), { amount });
      transaction.create(entryPath, { ...sale, giftcardPaid, status: 'paid', createdDate: serverTime() });
      const who = { shopname: person?.shopname ?? null, user: person?.name ?? null, userUid: uidOf(context) };
      transaction.create(docIn(gcBalancesPath, noteId), { type: 'paid', createdDate: serverTime(), ...who, amount, giftcardId: id });
      const note = { giftcardId: id, shopkey, orderkeyArr, chargedAt: context.now };
      if (orderkeyArr.length) transaction.set(docIn(openPaymentsPath, paidLogId), note);
      return null;
    });
  },
};

/**
 * Puts money that staff have taken onto a card, and tells how much, as typed at the first try.
 * Null when the card has been activated, deactivated or deleted since it was checked, or has expired.
 */
export const loadGiftcard: CloudFunction = {
  async call(input, context): Promise<string | null> {
    const [id, logId, shopkey, isTopUp] = [input.id('id'), input.id('logId'), input.id('shopkey'), input.flag('isTopUp')];
    const [name, phoneNumber] = [input.optionalText('name', 100) ?? '', input.optionalText('phoneNumber', 30) ?? ''];
    const loaded = input.text('amount');
    if (!WHOLE_DOLLARS.test(loaded)) throw invalid('"amount" must be whole dollars.');
    // The card is good for three years from then on, so the device's clock must be about right.
    const now = context.now.getTime();
    const at = new Date(input.number('at', now - DAY_MS, now + DAY_MS));
    await requireTill(context, shopkey);
    const [shop, who] = await Promise.all([context.documents.get(shopPath(shopkey)), authorOf(context)]);
    // The card is good at its other shops too, also after the platform has taken this one's approval back.
    if (!isApproved(shop)) throw denied('A shop loads gift cards once it is approved.');

    const entry = { shopkey, shopName: shop?.name ?? null, createdDate: at, topUpAmount: loaded };
    const marks = { isActivated: true, activatedAt: at, activatedBy: uidOf(context), name, phoneNumber };
    const outcome = await context.documents.transaction(async transaction => {
      const entryPath = docIn(giftcardLogPath(id), logId);
      const logged = isTopUp ? await transaction.get(entryPath) : undefined;
      if (logged) return logged.topUpAmount ?? null;
      const card = await cardAt(shopkey, id, transaction);
      if (!card) return null;

      if (isTopUp) {
        if (!card.isActivated || hasExpired(card, context.now)) return null;
        await countLoad(transaction, Number(loaded), shopkey, context);
        const raised = (stored = '0') => String(sumOf([stored, loaded], Number));
        transaction.update(giftcardPath(id), { ...marks, amount: raised(card.amount), initAmount: raised(card.initAmount) });
        transaction.create(entryPath, { ...entry, ...who });
        return loaded;
      }
      // The first amount stands on the card itself, with who gave it and when.
      const isRepeated = card.activatedBy === marks.activatedBy && toDate(card.activatedAt)?.getTime() === at.getTime();
      if (isRepeated) return card.initAmount ?? loaded;
      if (card.isActivated || card.activatedAt) return null;
      await countLoad(transaction, Number(loaded), shopkey, context);
      transaction.update(giftcardPath(id), { ...marks, amount: loaded, initAmount: loaded });
      transaction.set(entryPath, { ...entry, ...who });
      return loaded;
    });
    await tellOfLoads(shopkey, context);
    return outcome;
  },
};

/** Blocks a card, or opens it again. Staff do not write its document: they could find out the CVV by which of their writes are refused. */
export const setGiftcardStatus: CloudFunction = {
  async call(input, context) {
    const [id, shopkey, isActivated] = [input.id('id'), input.id('shopkey'), input.flag('isActivated')];
    const deactivatedDetail = isActivated ? null : input.optionalText('deactivatedDetail', 100);
    await requireTill(context, shopkey);
    await context.documents.transaction(async transaction => {
      if (!(await cardAt(shopkey, id, transaction))) throw notFound('The gift card has been deleted.');
      transaction.update(giftcardPath(id), { isActivated, deactivatedDetail });
    });
    return {};
  },
};

function whyUseless(card: GiftCard | undefined) {
  if (!card) return 'This gift card has been deleted.';
  const { deactivatedDetail: why } = card;
  return `This gift card has been deactivated${why ? ` (${why})` : ''}. Nobody can pay with it.`;
}

/**
 * Gives a payment of the caller's shop back to its card, once, however often it is asked. False when there is no such payment;
 * one that is still on its way then takes nothing when it arrives. Whoever has not stored the bill names its orders: another
 * till may have, and then the payment stands. A refund to a card with which nobody can pay is refused, until staff make it in cash.
 */
export const refundGiftcard: CloudFunction = {
  async call(input, context): Promise<boolean> {
    const [id, paidLogId, isRefund] = [input.id('id'), input.id('paidLogId'), input.flag('isRefund')];
    const isInCash = input.has('isInCash') && input.flag('isInCash');
    const unstoredOrders = textsIn(input, 'unstoredOrders');
    requireSignIn(context);
    const entryPath = docIn(giftcardLogPath(id), paidLogId);
    const shopkey = (await context.documents.get(entryPath))?.shopkey ?? input.id('shopkey');
    await requireTill(context, shopkey);
    const [shop, who] = await Promise.all([context.documents.get(shopPath(shopkey)), authorOf(context)]);

    return context.documents.transaction(async transaction => {
      const [payment, card] = [await transaction.get(entryPath), await cardAt(shopkey, id, transaction)];
      // Before any bill is read, as anybody can ask.
      if (!payment && !card) return false;
      if (await isOnBill(paidLogId, shopkey, unstoredOrders, transaction)) return true;
      // Its till takes it off that bill next. If it does not, the bill must tell of the money all the same.
      const isBilled = !!(await transaction.get(tenderPath(shopkey, paidLogId)))?.bill;
      const cancelled = { status: 'cancel', cancelledDate: context.now } as const;
      const unpaid = { shopkey, shopName: shop?.name ?? null, giftcardPaid: '0', createdDate: context.now };
      if (!payment && card) transaction.create(entryPath, { ...cancelled, ...unpaid });
      if (payment?.shopkey !== shopkey || !payment.giftcardPaid) return false;
      if (isRefund && !isInCash && (payment.isInCash || (payment.status === 'paid' && !card?.isActivated)))
        throw new CloudError('FAILED_PRECONDITION', whyUseless(card));
      if (payment.status === 'cancel') return Number(payment.giftcardPaid) > 0;

      const isGivenBack = payment.status === 'refund';
      if (!isGivenBack && !isInCash) {
        if (!card) throw notFound('The gift card has been deleted.');
        credit(transaction, id, card, payment);
        const refund = { name: paidLogId, cents: inCents(Number(payment.giftcardPaid)) };
        if (isRefund || isBilled) noteMoved({ shopkey, tender: paidLogId, refund }, context, transaction);
      }
      const change = isGivenBack ? cancelled : { ...cancelled, ...who };
      transaction.update(entryPath, isRefund && !isGivenBack ? { ...change, status: 'refund', ...(isInCash && { isInCash }) } : change);
      return true;
    });
  },
};
