import { isApproved, namesPayee, ordersPath, shopPath } from '#records';
import { withoutLinks } from '#records/markup';
import { denied } from '../../errors';
import {
  type Requester,
  belongsToShop,
  isApprovedShop,
  actsForPlatform,
  isMemberOf,
  profileOf,
  requireSignIn,
  uidOf,
  worksForApprovedShop,
} from '../access';
import type { Allowance, CloudFunction } from '../function';
import { deliveriesTo } from '../delivery/arrivesoon';
import type { PushMessage } from '../outside';
import { audienceOf } from './topics';

/** What guests send to a shop. The texts are fixed, so that strangers cannot write on its screens. */
const PUBLIC_NOTICES = [
  { type: 'customercall', title: 'Call attendant', body: /^from Table\. (\d{1,9})$/, isOnPhones: true },
  { type: 'customercall', title: 'Checkout Request', body: /^from Table\. (\d{1,9}) - Check out!$/ },
];
/** By one address, as anybody can call for any table. The boards show each call, so the phones need not ring for all. */
const FROM_ONE_TABLE: Allowance = { times: 3, minutes: 10 };
/** More than all guests on a restaurant's Wi-Fi call, and too few to ring a shop or a customer all night. */
export const CALLS_IN_A_DAY: Allowance = { times: 500, minutes: 24 * 60 };
/** From tables: one guest may have used up the day for all on the Wi-Fi. */
const CALLS_FROM_TABLES: Allowance = { ...CALLS_IN_A_DAY, thenHourly: 20 };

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

/** Pushes a notice to the topic `uid`: a person, a shop or the administrators. */
export const sendNoti: CloudFunction = {
  async get(input, context) {
    const topic = input.id('uid');
    const type = input.optionalText('type', 40);
    const message: PushMessage = {
      title: input.text('title', 500),
      body: input.optionalText('body', 3000) ?? '',
      sound: input.optionalText('sound', 40) ?? 'default',
      data: type ? { type } : {},
    };
    const table = await callingTable(context, topic, message);
    if (table) await context.limits.spend(`push/${topic}/table ${table}/${context.address}`, FROM_ONE_TABLE);
    else {
      requireSignIn(context);
      if (!(await hasBusinessWith(context, topic))) throw denied('You cannot send notices to this topic.');
      Object.assign(message, await signed(message, context, topic));
    }
    // Anybody can have another account to ring a shop's phones from.
    const sender = table ? context.address : context.sender;
    await context.limits.spend(`push/${topic}/${sender}`, FROM_ONE_SENDER);
    // A shop's own tills may have a printer that fails all day.
    if (table || !(await belongsToShop(context, topic)))
      await context.limits.spend(`push/${topic}/${sender}/day`, table ? CALLS_FROM_TABLES : CALLS_IN_A_DAY);
    await context.push.send(topic, message);
    return { sent: true };
  },
};

/**
 * Puts the shop's name before what its staff have worded themselves, and leads nowhere: nobody may write as the platform, and ask for
 * passwords or cards.
 */
export async function signed({ title, body }: Pick<PushMessage, 'title' | 'body'>, requester: Requester, topic: string) {
  if (await actsForPlatform(requester)) return { title, body };
  // The app tells nobody where to pay or whom to ring. A shop's own tills name their printers' addresses.
  const isForPerson = (await audienceOf(requester, topic)) === 'person';
  const harmless = (text: string) => (isForPerson && namesPayee(withoutLinks(text)) ? '' : text);
  return { title: await signedTitle(harmless(title), requester, topic), body: withoutLinks(harmless(body)) };
}

async function signedTitle(title: string, requester: Requester, topic: string) {
  if (TITLES.includes(title)) return title;
  const shopkey = (await profileOf(requester))?.shopkey;
  if (topic === shopkey && SHOPS_TITLES.test(title)) return title;
  const shop = shopkey ? await requester.documents.get(shopPath(shopkey)) : undefined;
  // Anybody can open a shop under any name, and name any shop as his own.
  const ownName = isApproved(shop) && isMemberOf(shop, uidOf(requester)) && shop?.name;
  const name = ownName || (shopkey ? 'A restaurant' : 'Your driver');
  // A shop called "Your" signs nothing that begins with "Your account".
  const isSigned = title.startsWith(name) && /^($|[:\]] )/.test(title.slice(name.length));
  return isSigned ? title : `${name}: ${title}`;
}

/**
 * The number of the table that such a notice comes from. In a shop with a layout, it stands there. Guests' phones have a bell where the shop
 * wants one, and none to ask for the bill. The tablets at the tables have both.
 */
async function callingTable(requester: Requester, shopkey: string, { title, body, data }: PushMessage) {
  const notice = PUBLIC_NOTICES.find(one => one.type === data['type'] && one.title === title && one.body.test(body));
  const table = notice?.body.exec(body)?.[1];
  if (!notice || !table || (await audienceOf(requester, shopkey)) !== 'shop') return undefined;
  const shop = await requester.documents.get(shopPath(shopkey));
  const isOffered = notice.isOnPhones && !!shop?.POS_options?.QRcallattendant;
  if (!isOffered && !isMemberOf(shop, uidOf(requester)) && !(await actsForPlatform(requester))) return undefined;
  const tables = shop?.gridSet;
  return !tables?.length || tables.some(cell => String(cell?.tblno) === table) ? table : undefined;
}

async function hasBusinessWith(requester: Requester, topic: string): Promise<boolean> {
  if (await actsForPlatform(requester)) return true;
  switch (await audienceOf(requester, topic)) {
    case 'everybody':
      return false;
    case 'administrators':
      return worksForApprovedShop(requester);
    case 'shop':
      return belongsToShop(requester, topic);
    case 'person':
      return topic === uidOf(requester) || (await hasServed(requester, topic)) || (await deliveriesTo(requester, topic)).length > 0;
  }
}

/** The person has placed an order at the caller's present shop, which is approved. Nobody else can put their uid on one. */
export async function hasServed(requester: Requester, customer: string) {
  const shopkey = (await profileOf(requester))?.shopkey;
  if (!shopkey || !(await belongsToShop(requester, shopkey)) || !(await isApprovedShop(requester.documents, shopkey))) return false;
  const orders = await requester.documents.list({
    collection: ordersPath,
    where: [
      ['orderinfo.uid', '==', customer],
      ['detail.shopkey', '==', shopkey],
    ],
    limit: 1,
  });
  return orders.length > 0;
}
