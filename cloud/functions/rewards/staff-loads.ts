// Money on a card is good at its partner shops too, and only who loads it knows whether somebody has paid for it.
import { collectionPath, dateIn, docIn, PAYOUT_CLOCK } from '#records';
import { profileOf, uidOf } from '../access';
import type { Transaction } from '../documents';
import type { Context } from '../function';
import { plainName, tellStaffDaily } from '../tell-staff';

/** Dollars, of one member on one day. */
const UNNOTICED = 500;

/** What a member has loaded on the latest day. */
interface Loads {
  /** "2026-03-04", by a clock that no member can set. */
  day: string;
  dollars: number;
}

const loadsPath = (shopkey: string, context: Context) =>
  docIn(collectionPath<Loads>('server/rewards/staffLoads'), `${shopkey} ${uidOf(context)}`);

const todayOf = ({ now }: Context) => dateIn(PAYOUT_CLOCK, now);

/** Belongs to the commit that loads the card, so that a repetition counts nothing. Reads before it writes. */
export async function countLoad(transaction: Transaction, loaded: number, shopkey: string, context: Context) {
  const [path, day] = [loadsPath(shopkey, context), todayOf(context)];
  const before = await transaction.get(path);
  const dollars = loaded + (before?.day === day ? before.dollars : 0);
  transaction.set(path, { day, dollars });
}

export async function tellOfLoads(shopkey: string, context: Context) {
  const loads = await context.documents.get(loadsPath(shopkey, context));
  if (!loads || loads.day !== todayOf(context) || loads.dollars <= UNNOTICED) return;
  const who = plainName((await profileOf(context))?.name) || 'Somebody';
  const message = `${who} has put more than $${UNNOTICED} on gift cards today. Please check that it was paid: each card's history tells who loaded it.`;
  await tellStaffDaily(shopkey, `loads-${uidOf(context)}`, message, context);
}
