import { dateAfter, momentOf, ordersPath, shopClock, shopPath, sumOf, withZone } from '#records';
import { actsForPlatform } from '../access';
import type { Context } from '../function';
import { RefundRefused } from './payment-server/refunds';

/** Dollars in a week. Honest shops seldom give back more that late, but for what they are still owed. */
const MOST_LENT = 500;
/** What counts as one use: dollars. */
const STEP = 10;

/**
 * A week is paid out as it was when it ended, on a Sunday. What a card of that week gets back, the platform lends the shop until its next
 * payout: a shop could buy from itself, take the payout, give everything back and be gone.
 */
export async function requireCover(shopkey: string, dollars: number, paidAt: Date | undefined, context: Context) {
  const { documents, limits, now } = context;
  const shop = withZone((await documents.get(shopPath(shopkey))) ?? {});
  const { text, weekday } = shopClock(shop, now);
  const weekBegan = momentOf(shop, `${dateAfter(text.slice(0, 10), -weekday)}T00:00`);
  if (!paidAt || paidAt >= weekBegan || (await actsForPlatform(context))) return;

  const sold = await documents.list({
    collection: ordersPath,
    where: [
      ['detail.shopkey', '==', shopkey],
      ['orderinfo.paid', '==', 'app-paid'],
      ['orderinfo.orderdate', '>=', weekBegan],
    ],
  });
  const owed = sumOf(sold, ({ data: { orderinfo } }) => (orderinfo.charged?.amount ?? 0) - (orderinfo.charged?.refunded ?? 0));
  const allowance = { times: Math.floor((MOST_LENT + owed) / STEP), minutes: 7 * 24 * 60 };
  await limits.spend(`late refunds/${shopkey}`, allowance, Math.ceil(dollars / STEP)).catch(() => {
    throw new RefundRefused("This payment's week is paid out. Please ask Servora to refund it, by 'Contact > Enquiry'.");
  });
}
