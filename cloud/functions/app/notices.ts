// What staff, drivers and their devices send by push, mostly in their own words.
import { DAY_MS, harmless, ordersPath, toDate } from '#records';
import { actsForPlatform, profileOf, type Requester, workplaceOf } from '../access';
import type { Context } from '../function';
import type { PushMessage } from '../outside';

/** What the app tells a customer, besides how their order stands. */
const TITLES = [
  'Order cancelled by restaurant',
  'Part of order cancelled by restaurant',
  'Part of your order cancelled',
  'Driver is still waiting at the restaurant.',
  'Driver has arrived',
];
/** What it tells the shop's own phones, from a till or a tablet that guests hold. */
const SHOPS_TITLES = /^(Print Err - |Print Failed$|Order check request for \[)/;

/** Customers order a week ahead. */
export const LONGEST_WAIT_MS = 9 * DAY_MS;

/** Whoever calls this has checked that the caller may write to the topic. */
export async function sendNotice(topic: string, message: PushMessage, context: Context) {
  await context.push.send(topic, (await actsForPlatform(context)) ? message : { ...message, ...(await signed(message, topic, context)) });
}

/**
 * With the shop's name before what its staff have worded themselves: nobody may write as the platform, and ask for passwords or cards. Drivers are
 * strangers.
 */
async function signed({ title, body }: PushMessage, topic: string, requester: Requester) {
  const isStaff = !!(await workplaceOf(requester));
  const words = (text: string) => (isStaff ? text : harmless(text));
  return { title: words(await signedTitle(title, topic, requester)), body: words(body) };
}

async function signedTitle(title: string, topic: string, requester: Requester) {
  if (TITLES.includes(title)) return title;
  const shopkey = (await profileOf(requester))?.shopkey;
  if (topic === shopkey && SHOPS_TITLES.test(title)) return title;
  const name = (await workplaceOf(requester))?.shop.name || (shopkey ? 'A restaurant' : 'Your driver');
  // A shop called "Your" signs nothing that begins with "Your account".
  const isSigned = title.startsWith(name) && /^($|[:\]] )/.test(title.slice(name.length));
  return isSigned ? title : `${name}: ${title}`;
}

/** The person has an order of the last two days, or for these days, at the shop where the caller works. Nobody else can put their uid on one. */
export async function hasServed(context: Requester & Pick<Context, 'now'>, customer: string) {
  const workplace = await workplaceOf(context);
  if (!workplace) return false;
  const ago = (ms: number) => new Date(context.now.getTime() - ms);
  const orders = await context.documents.list({
    collection: ordersPath,
    where: [
      ['orderinfo.uid', '==', customer],
      ['detail.shopkey', '==', workplace.shopkey],
      ['orderinfo.orderdate', '>', ago(LONGEST_WAIT_MS)],
    ],
    orderBy: [['orderinfo.orderdate', 'desc']],
    limit: 50,
  });
  const since = ago(2 * DAY_MS);
  return orders.some(
    ({ data: { orderinfo } }) => Number(toDate(orderinfo.orderdate)) > Number(since) || (orderinfo.wantedAt ?? '') > since.toISOString(),
  );
}
