// What staff, drivers and their devices send by push, mostly in their own words.
import { DAY_MS, harmless, ordersPath, toDate, userPath } from '#records';
import { actsForPlatform, belongsToShop, profileOf, type Requester, workplaceOf } from '../access';
import type { Allowance, Context } from '../function';
import type { PushMessage } from '../outside';
import { audienceOf } from './topics';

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

export const FROM_ONE_SENDER: Allowance = { times: 30, minutes: 1 };
/** Too few to ring somebody all night. */
export const IN_A_DAY: Allowance = { times: 500, minutes: 24 * 60 };

/** The news of five orders. */
const TO_A_CUSTOMER: Allowance = { times: 20, minutes: 24 * 60 };
/** Customers order a week ahead. */
export const LONGEST_WAIT_MS = 9 * DAY_MS;

/** Whoever calls this has checked that the caller may write to the topic. */
export async function sendNotice(topic: string, message: PushMessage, context: Context) {
  const { limits, push, sender } = context;
  await limits.spend(`push/${topic}/${sender}`, FROM_ONE_SENDER);
  // A shop's own tills may have a printer that fails all day.
  if (!(await belongsToShop(context, topic))) await limits.spend(`push/${topic}/${sender}/day`, await inADay(topic, context));
  await push.send(topic, (await actsForPlatform(context)) ? message : { ...message, ...(await signed(message, topic, context)) });
}

/** Colleagues and drivers hear of every order that they have to do with. */
async function inADay(topic: string, requester: Requester): Promise<Allowance> {
  if ((await audienceOf(requester, topic)) !== 'person') return IN_A_DAY;
  const [sender, person] = [await profileOf(requester), await requester.documents.get(userPath(topic))];
  const isColleague = !!person?.shopkey && person.shopkey === sender?.shopkey;
  return isColleague || person?.driver ? IN_A_DAY : TO_A_CUSTOMER;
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
