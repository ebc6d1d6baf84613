// A gift card is charged just before its bill is stored. A till that goes down in between may never come back.
import {
  amountText,
  collectionPath,
  DAY_MS,
  docIn,
  type GiftCard,
  type GiftCardLogEntry,
  giftcardLogPath,
  giftcardPath,
  isPaid,
  orderPath,
  voidedShopkey,
} from '#records';
import { isOverWithout } from '#records/giftcards';
import { isId } from '../../input';
import type { Reader, Transaction } from '../documents';
import type { Job, Resources } from '../function';
import { billsOf } from '../pos/tenders/reading';

/** A payment that no bill was seen to hold yet, by its `paidLogId`. */
interface OpenPayment {
  giftcardId: string;
  shopkey: string;
  /** Older ones have them in the card's log. All its shops read that, and whoever has an order's id reads its customer's number. */
  orderkeyArr?: string[];
  chargedAt: Date;
}

export const openPaymentsPath = collectionPath<OpenPayment>('server/rewards/openPayments');

/** A till that was switched off with the bill in its queue is back by then, also after a weekend. */
const GIVEN_UP_MS = 3 * DAY_MS;
/** Read at once. A waiter's script leaves more within three days than could be read in one go, and nobody's money would come back any more. */
const PAGE = 500;
/** For the payments of one shop in a run. They take milliseconds each, unless its staff have stored large bills. */
const LONGEST_MS = 20_000;

export async function isOnBill(paidLogId: string, shopkey: string, orderkeys: string[], reader: Reader) {
  const bills = orderkeys.length ? await billsOf(reader, shopkey, orderkeys) : [];
  return bills.some(({ data }) => data.data?.some(({ paid }) => paid?.some(entry => entry.paidLogId === paidLogId)));
}

/** Adds a payment to its card's balance again. */
export function credit(transaction: Transaction, id: string, card: GiftCard, { giftcardPaid }: Pick<GiftCardLogEntry, 'giftcardPaid'>) {
  transaction.update(giftcardPath(id), { amount: amountText(Number(card.amount ?? 0) + Number(giftcardPaid)) });
}

/** Gives the card its money back when no bill has turned up, and its orders were paid otherwise or came to nothing. */
export const returnOpenPayments: Job = {
  schedule: { everyMinutes: 30 },
  async run(resources) {
    const spent = new Map<string, number>();
    for await (const { id, data } of openPayments(resources.documents)) {
      const [start, before] = [Date.now(), spent.get(data.shopkey) ?? 0];
      if (before > LONGEST_MS) continue;
      // A shop's staff can store nonsense in its bills, which must not keep others' guests from their money.
      await settle(id, resources).catch((error: unknown) => console.error(`The gift card payment ${id} was not looked at.`, error));
      spent.set(data.shopkey, before + Date.now() - start);
    }
  },
};

async function* openPayments(documents: Reader) {
  for (let [from, isLast] = [new Date(0), false]; !isLast;) {
    const where = [['chargedAt', '>', from] as const];
    const page = await documents.list({ collection: openPaymentsPath, where, orderBy: ['chargedAt'], limit: PAGE });
    yield* page;
    isLast = page.length < PAGE;
    from = page.at(-1)?.data.chargedAt ?? from;
  }
}

function settle(paidLogId: string, { documents, now }: Resources) {
  const notePath = docIn(openPaymentsPath, paidLogId);
  return documents.transaction(async transaction => {
    const note = await transaction.get(notePath);
    if (!note) return;
    const { giftcardId, shopkey, chargedAt } = note;
    const entryPath = docIn(giftcardLogPath(giftcardId), paidLogId);
    const [payment, card] = [await transaction.get(entryPath), await transaction.get(giftcardPath(giftcardId))];
    const orderkeys = note.orderkeyArr ?? payment?.orderkeyArr ?? [];
    const isBilled = (key: string) => isOnBill(paidLogId, key, orderkeys, transaction);
    if (!card || payment?.status !== 'paid' || (await isBilled(shopkey)) || (await isBilled(voidedShopkey(shopkey))))
      return transaction.delete(notePath);
    if (now.getTime() - chargedAt.getTime() < GIVEN_UP_MS) return;

    const orders = await Promise.all(orderkeys.filter(isId).map(key => transaction.get(orderPath(key))));
    const others = orders.flatMap(order => (order && !isOverWithout(order) ? [order] : []));
    // Guests whose order is still open have eaten for this money, and its bill may wait in a till that is switched off. They may also
    // pay otherwise yet, so the note stays. What staff have marked as paid may have been paid with this very card.
    if (!others.every(isPaid)) return;
    if (!others.length) {
      credit(transaction, giftcardId, card, payment);
      transaction.update(entryPath, { status: 'cancel', cancelledDate: now });
    }
    transaction.delete(notePath);
  });
}
