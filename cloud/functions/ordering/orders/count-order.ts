import { isApproved, linesOnPaper, shopPath, sumOf } from '#records';
import type { OrderDraft } from '#records/sale';
import { phoneOf } from '../../../caller';
import { invalid, isOverLimit } from '../../../errors';
import type { Input } from '../../../input';
import { isMemberOf, uidOf } from '../../access';
import type { Allowance, Context } from '../../function';
import { tellStaffDaily } from '../../tell-staff';
import type { AcceptedOrder } from './create-order';
import { OrderRefused } from './refusal';
import { sentLines } from './sent-lines';

/** For each address and shop. Twenty phones behind one address may order all day without a pause. */
const AT_ONE_SHOP: Allowance = { times: 600, minutes: 10 };
/** For each address, at all shops together: a machine could send its orders to one after the other. */
const AT_ALL_SHOPS: Allowance = { times: 3000, minutes: 10 };
/** While a shop waits for approval, only its own people try it out. Its orders hold copies of whatever they have written into it. */
const AT_NEW_SHOPS: Allowance = { times: 300, minutes: 24 * 60 };
/** Checking an order takes as long as it has lines. */
const LINES_A_USE = 10;
/** Larger orders count apart: twenty of the largest would keep all other phones on a café's Wi-Fi from ordering. */
const MOST_USUAL_USES = 3;
/** At a shop that nobody has approved, orders count by their length too. Those of a large shop are long for good reason. */
const CHARACTERS_A_USE = 20_000;
/** Of an order, or of the bill that comes with it. No device may write a larger one itself, and the platform's payouts read hundreds. */
const MOST_CHARACTERS = { orderdata: 250_000, bill: 700_000 };

/** For each address and shop: a till on automatic confirmation has each of these cooked. */
const UNPAID: Allowance = { times: 80, minutes: 10 };
/** Guests of a large buffet order a little every few minutes, all on the house's Wi-Fi. */
const UNPAID_A_TABLE = 3;
/**
 * For all guests of a shop together who have not proved a phone number, as one laptop takes hundreds of addresses: so many times what one
 * address may. That one alone leaves enough for a full house.
 */
const UNPAID_OF_ALL = 2;
/** What the boards say then. */
export const FLOODED =
  'More unpaid orders have come in than a full house places, so somebody may be making them up. For now, guests can order by signing in with ' +
  'their phone number, by paying in the app, or with you.';
const NO_ROOM =
  'The disk of the computer that runs Servora is nearly full, so guests cannot order. Your tills go on. Please have whoever looks after it free some space.';
/** Dishes to cook, and lines of notes to print: those of a large family. */
const SIZE_OF_UNPAID = 30;

/** For each member or address at a shop, with the bills. Large orders count by their size: together they have 200 megabytes at most. */
const STORED: Allowance = { times: 4000, minutes: 60 };
/** By all staff of one, whose owner can take on thirty accounts. */
const STORED_BY_STAFF: Allowance = { times: 12_000, minutes: 60 };
const CHARACTERS_OF_STORED = 50_000;

/** Refuses a request for an order when its sender has had too many checked. */
export async function countOrder(request: Input, context: Context) {
  const { documents, limits, address } = context;
  const detail = request.object('orderdata').object('detail');
  const shopkey = detail.id('shopkey');
  const lengthOf = (part: string) => JSON.stringify(request.values[part] ?? null).length;
  if (Object.entries(MOST_CHARACTERS).some(([part, most]) => lengthOf(part) > most)) throw invalid('The order is too large.');
  const shop = await documents.get(shopPath(shopkey));
  const isNew = !isApproved(shop);
  // The shop's own tablets do not count: on the same network, one guest with a script could keep them from ordering.
  if (!isNew && isMemberOf(shop, uidOf(context))) return;
  if (!context.hasRoom()) {
    if (!isNew) await tellStaffDaily(shopkey, 'disk', NO_ROOM, context);
    throw new OrderRefused({ reason: 'closed' });
  }
  const characters = isNew ? JSON.stringify(request.values).length : 0;
  const uses = Math.ceil(Math.max(sentLines(detail).length / LINES_A_USE, characters / CHARACTERS_A_USE));
  const kind = uses > MOST_USUAL_USES ? 'large orders' : 'orders';
  await limits.spend(`${kind}/${shopkey}/${address}`, AT_ONE_SHOP, uses);
  await limits.spend(`${kind}/${address}`, AT_ALL_SHOPS, uses);
  if (isNew) await limits.spend(`orders at new shops/${address}`, AT_NEW_SHOPS);
}

/** Places an accepted order for which nobody has paid yet, or nothing is to be paid. It counts unless that fails. */
export async function countUnpaid<Placed>(
  { orderdata }: AcceptedOrder,
  byStaff: boolean,
  context: Context,
  place: () => Promise<Placed>,
): Promise<Placed> {
  if (byStaff) return place();
  const { caller, documents, limits, address } = context;
  const { shopkey, tableno } = orderdata.detail;
  const shop = await documents.get(shopPath(shopkey));
  // Where tables have codes, whoever orders sits at this one. So each table counts by itself, and a full restaurant behind one address orders on.
  const isCoded = tableno != null && shop?.setTableorderPassword;
  const times = Math.max(UNPAID.times, isCoded ? 0 : UNPAID_A_TABLE * (shop?.gridSet?.length || 0));
  const uses = Math.ceil(workOf(orderdata) / SIZE_OF_UNPAID);
  const counted: string[] = [];
  const count = async (whose: string, addresses = 1) => {
    const what = `unpaid orders/${isCoded ? `${shopkey}/table/${tableno}` : shopkey}/${whose}`;
    await limits.spend(what, { ...UNPAID, times: addresses * times }, uses);
    counted.push(what);
  };
  try {
    await count(address);
    const phone = phoneOf(caller);
    if (phone) await count(phone);
    else if (!isCoded) await count('all', UNPAID_OF_ALL).catch(error => askForPhone(error, shopkey, context));
    return await place();
  } catch (error) {
    for (const what of counted) for (let use = 0; use < uses; use++) await limits.giveBack(what);
    throw error;
  }
}

/** For kitchen and printer. */
function workOf({ orderinfo: { comment, name, contact }, detail: { item } }: OrderDraft) {
  return sumOf(item, ({ quantity }) => quantity) + linesOnPaper([comment, name, contact, ...item.map(line => line.comment)]);
}

async function askForPhone(error: unknown, shopkey: string, context: Context) {
  if (!isOverLimit(error)) throw error;
  await tellStaffDaily(shopkey, 'orders', FLOODED, context);
  throw new OrderRefused({ reason: 'phoneOnly' });
}

/** Counts an order that is about to be stored. Nothing else limits what staff store by functions. */
export async function countStored({ orderdata, bill }: AcceptedOrder, { caller, documents, limits, address }: Context) {
  const { shopkey } = orderdata.detail;
  const uid = uidOf({ caller });
  const isMember = isMemberOf(await documents.get(shopPath(shopkey)), uid);
  const uses = Math.ceil(JSON.stringify([orderdata, bill]).length / CHARACTERS_OF_STORED);
  await limits.spend(`stored orders/${shopkey}/${isMember ? uid : address}`, STORED, uses);
  if (isMember) await limits.spend(`stored orders/${shopkey}`, STORED_BY_STAFF, uses);
}
