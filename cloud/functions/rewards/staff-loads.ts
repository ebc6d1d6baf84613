// Money on a card is good at its partner shops too, and only who loads it knows whether somebody has paid for it.
import { collectionPath, dateIn, docIn, type Shop, SIGN_IN_TO_LEAD, withZone } from '#records';
import { denied } from '../../errors';
import { leadsShop, profileOf, uidOf } from '../access';
import type { Transaction } from '../documents';
import type { Context } from '../function';
import { plainName, tellStaffDaily } from '../pos/tenders/checks';

/** Dollars, of one member on one day. Owners and managers load as they like. */
const MOST_BY_STAFF = 1000;
const UNNOTICED = 500;

/** What a member has loaded on the latest day. */
interface Loads {
  /** "2026-03-04", in the shop. */
  day: string;
  dollars: number;
}

interface Till {
  shopkey: string;
  shop: Shop | undefined;
}

const loadsPath = ({ shopkey }: Till, context: Context) =>
  docIn(collectionPath<Loads>('server/rewards/staffLoads'), `${shopkey} ${uidOf(context)}`);

const todayAt = ({ shop }: Till, { now }: Context) => dateIn(withZone(shop ?? {}), now);

/** Belongs to the commit that loads the card, so that a repetition counts nothing. Reads before it writes. */
export async function countLoad(transaction: Transaction, loaded: number, till: Till, context: Context) {
  if (await leadsShop({ ...context, documents: transaction }, till.shopkey)) return;
  const [path, day] = [loadsPath(till, context), todayAt(till, context)];
  const before = await transaction.get(path);
  const dollars = loaded + (before?.day === day ? before.dollars : 0);
  if (dollars > MOST_BY_STAFF)
    throw denied(`Staff put $${MOST_BY_STAFF.toLocaleString('en-AU')} a day on gift cards at most. ${SIGN_IN_TO_LEAD}`);
  transaction.set(path, { day, dollars });
}

export async function tellOfLoads(till: Till, context: Context) {
  const loads = await context.documents.get(loadsPath(till, context));
  if (!loads || loads.day !== todayAt(till, context) || loads.dollars <= UNNOTICED) return;
  const who = plainName((await profileOf(context))?.name) || 'Somebody';
  const message = `${who} has put more than $${UNNOTICED} on gift cards today. Please check that it was paid: each card's history tells who loaded it.`;
  await tellStaffDaily(till.shopkey, `loads-${uidOf(context)}`, message, context);
}
