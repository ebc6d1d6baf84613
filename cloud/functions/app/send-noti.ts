import { shopPath } from '#records';
import { denied } from '../../errors';
import {
  actsForPlatform,
  belongsToShop,
  isApprovedShop,
  isMemberOf,
  type Requester,
  requireSignIn,
  uidOf,
  worksForApprovedShop,
} from '../access';
import { deliveriesTo } from '../delivery/arrivesoon';
import { type Allowance, type CloudFunction, type Context, trySpend } from '../function';
import type { PushMessage } from '../outside';
import { FROM_ONE_SENDER, hasServed, IN_A_DAY, sendNotice } from './notices';
import { audienceOf } from './topics';

/** What guests send to a shop. The texts are fixed, so that strangers cannot write on its screens. */
const TABLE_CALLS = [
  { type: 'customercall', title: 'Call attendant', body: /^from Table\. (\d{1,9})$/, isOnPhones: true },
  { type: 'customercall', title: 'Checkout Request', body: /^from Table\. (\d{1,9}) - Check out!$/ },
];
/** By one address, as anybody can call for any table. The boards show each call, so the phones need not ring for all. */
const FROM_ONE_TABLE: Allowance = { times: 3, minutes: 10 };
/** More than all guests on a restaurant's Wi-Fi call. Should one of them use it up, the others still get through each hour. */
const FROM_ALL_TABLES: Allowance = { ...IN_A_DAY, thenHourly: 20 };
/** The same for each table of a large house. */
const CALLS_A_TABLE = 10;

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
    if (table) return { sent: await callStaff(topic, table, message, context) };
    requireSignIn(context);
    if (!(await hasBusinessWith(context, topic))) throw denied('You cannot send notices to this topic.');
    await sendNotice(topic, message, context);
    return { sent: true };
  },
};

/**
 * Counted by the address alone: anybody can have another account to ring a shop's phones from. One call too many is no failure: its guest would
 * read that nobody hears him, while it stands on the boards.
 */
async function callStaff(shopkey: string, table: string, message: PushMessage, { documents, limits, address, push }: Context) {
  const tables = (await documents.get(shopPath(shopkey)))?.gridSet?.length ?? 0;
  const fromAllTables = { ...FROM_ALL_TABLES, times: Math.max(FROM_ALL_TABLES.times, CALLS_A_TABLE * tables) };
  const mayRing =
    (await trySpend(limits, `push/${shopkey}/table ${table}/${address}`, FROM_ONE_TABLE)) &&
    (await trySpend(limits, `push/${shopkey}/${address}`, FROM_ONE_SENDER)) &&
    (await trySpend(limits, `push/${shopkey}/${address}/day`, fromAllTables));
  if (mayRing) await push.send(shopkey, message);
  return mayRing;
}

/**
 * The number of the table that such a call comes from. In a shop with a layout, it stands there. Guests' phones have a bell where the shop
 * wants one, and none to ask for the bill. The tablets at the tables have both.
 */
async function callingTable(requester: Requester, shopkey: string, { title, body, data }: PushMessage) {
  const call = TABLE_CALLS.find(one => one.type === data['type'] && one.title === title && one.body.test(body));
  const table = call?.body.exec(body)?.[1];
  if (!call || !table || (await audienceOf(requester, shopkey)) !== 'shop') return undefined;
  const shop = await requester.documents.get(shopPath(shopkey));
  const isOffered = call.isOnPhones && !!shop?.POS_options?.QRcallattendant;
  if (!isOffered && !isMemberOf(shop, uidOf(requester)) && !(await actsForPlatform(requester))) return undefined;
  const tables = shop?.gridSet;
  return !tables?.length || tables.some(cell => String(cell?.tblno) === table) ? table : undefined;
}

async function hasBusinessWith(requester: Requester & Pick<Context, 'now'>, topic: string): Promise<boolean> {
  if (await actsForPlatform(requester)) return true;
  switch (await audienceOf(requester, topic)) {
    case 'everybody':
      return false;
    case 'administrators':
      return worksForApprovedShop(requester);
    case 'shop':
      // Members' own phones hear it too, also those of people whom a stranger has added.
      return (await isApprovedShop(requester.documents, topic)) && belongsToShop(requester, topic);
    case 'person':
      return topic === uidOf(requester) || (await hasServed(requester, topic)) || (await deliveriesTo(requester, topic)).length > 0;
  }
}
