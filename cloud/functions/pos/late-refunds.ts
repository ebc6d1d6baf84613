import {
  dateAfter,
  docPath,
  isApproved,
  MINUTE_MS,
  momentOf,
  ordersPath,
  PAYOUT_CLOCK,
  shopClock,
  shopPath,
  type Stamp,
  sumOf,
  toDate,
} from '#records';
import { actsForPlatform } from '../access';
import type { Transaction } from '../documents';
import type { Context } from '../function';
import { RefundRefused } from './refund-in-turn';

/** Dollars in a week, to a shop that is approved. Honest shops seldom give back more that late, but for what they are still owed. */
const MOST_LENT = 500;
/** A refund that is not booked after so long was refused. */
const SENT_FOR_MS = 10 * MINUTE_MS;

interface Refund {
  /** The same whenever it is sent again. */
  name: string;
  dollars: number;
  /** Of an order whose week is paid out. */
  isLate: boolean;
  createdDate: Date;
}

/** A shop's late refunds of this week, and the others that are not booked yet. */
interface Lent {
  list: Refund[];
}

const lentPath = (shopkey: string) => docPath<Lent>('server/payments/lent', shopkey);

/** What is older is paid out. */
export function beginOfWeek(now: Date) {
  const { text, weekday } = shopClock(PAYOUT_CLOCK, now);
  return momentOf(PAYOUT_CLOCK, `${dateAfter(text.slice(0, 10), -weekday)}T00:00`);
}

/**
 * A week is paid out as it was when it ended, on a Sunday. What its cards get back after that, the platform lends the shop until its next
 * payout: a shop could buy from itself, take the payout, give everything back and be gone. This week's sales are the cover for that, so they
 * cannot be given back as well.
 */
export async function requireCover(
  { shopkey, orderdate, ...refund }: { shopkey: string; orderdate: Stamp; name: string; dollars: number },
  context: Context,
  { isQuestion = false } = {},
) {
  if (await actsForPlatform(context)) return;
  const weekBegan = beginOfWeek(context.now);
  const isLate = !(Number(toDate(orderdate)) >= Number(weekBegan));

  await context.documents.transaction(async transaction => {
    const { list = [] } = (await transaction.get(lentPath(shopkey))) ?? {};
    const counts = ({ name, isLate, createdDate }: Refund) =>
      name !== refund.name && Number(toDate(createdDate)) >= (isLate ? Number(weekBegan) : Number(context.now) - SENT_FOR_MS);
    const all = [...list.filter(counts), { ...refund, isLate, createdDate: context.now }];
    const isTrusted = isApproved(await transaction.get(shopPath(shopkey)));
    const lent = sumOf(all, ({ dollars }) => dollars) - (isTrusted ? MOST_LENT : 0);
    if (lent > 0 && lent > (await owedSince(weekBegan, shopkey, transaction)))
      throw new RefundRefused("The shop would give back more than it is owed. Please ask Servora to refund it, by 'Contact > Enquiry'.");
    if (!isQuestion) transaction.set(lentPath(shopkey), { list: all });
  });
}

async function owedSince(weekBegan: Date, shopkey: string, transaction: Transaction) {
  const sold = await transaction.list({
    collection: ordersPath,
    where: [
      ['detail.shopkey', '==', shopkey],
      ['orderinfo.paid', '==', 'app-paid'],
      ['orderinfo.orderdate', '>=', weekBegan],
    ],
  });
  const ofPlatform = sold.filter(({ data }) => !data.orderinfo.toMerchant);
  return sumOf(ofPlatform, ({ data: { orderinfo } }) => (orderinfo.charged?.amount ?? 0) - (orderinfo.charged?.refunded ?? 0));
}

/** For the transaction that books the refund: from then on, its order tells what is left. Gives the write, as all reads come first. */
export async function coverBooked(transaction: Transaction, shopkey: string, name: string) {
  const lent = await transaction.get(lentPath(shopkey));
  const list = lent?.list.filter(refund => refund.isLate || refund.name !== name);
  return () => list && transaction.set(lentPath(shopkey), { list });
}
