import { isDeepStrictEqual } from 'node:util';
import { dateIn, docPath, HOUR_MS, type Shop, shopClock, shopPath, ShopStatus, toDate, withZone } from '#records';
import { approvedShops } from '#records/shop-search';
import type { Transaction } from '../documents';
import type { Job, Resources } from '../function';
import { oneByOne } from '../one-by-one';
import { tellStaff } from '../tell-staff';

/** The last day on which the shop was given its weekday's rate. */
const appliedPath = (shopkey: string) => docPath<{ day: string }>('server/surcharges/shops', shopkey);

const dayAt = (shop: Shop, moment: Date) => dateIn(withZone(shop), moment);

/** Gives each shop that keeps a week of surcharges the rate of its new day, once, after its own midnight. */
export const applyWeekdaySurcharges: Job = {
  // In Adelaide midnight falls on half past.
  schedule: { everyMinutes: 30 },
  async run({ documents, now }) {
    const before = (await documents.get(ratesByHand))?.shops ?? {};
    const after: typeof before = {};
    await oneByOne(await documents.ids(approvedShops), async ({ id }) => {
      const shop = await documents.get(shopPath(id));
      if (shop) Object.assign(after, await tellOfOldRates(id, shop, before, { documents, now }));
      if (shop?.surchargeByDay) await documents.transaction(transaction => applyRate(transaction, id, now));
    });
    if (!isDeepStrictEqual(before, after)) await documents.set(ratesByHand, { shops: after });
  },
};

async function applyRate(transaction: Transaction, shopkey: string, now: Date) {
  const [shop, applied] = await Promise.all([transaction.get(shopPath(shopkey)), transaction.get(appliedPath(shopkey))]);
  if (!Array.isArray(shop?.surchargeByDay) || applied?.day === dayAt(shop, now)) return;
  transaction.set(appliedPath(shopkey), { day: dayAt(shop, now) });

  // This may be the first run since the week was saved, or a late one: a rate that staff have set today stands.
  const setByHand = toDate(shop.surchargeHistory?.[0]?.date);
  if (setByHand && dayAt(shop, setByHand) === dayAt(shop, now)) return;
  const surcharge = Math.max(Number(shop.surchargeByDay[shopClock(withZone(shop), now).weekday]) || 0, 0);
  if (surcharge !== (shop.surcharge ?? 0)) transaction.update(shopPath(shopkey), { surcharge });
}

/**
 * The rates that staff have set by hand, by their shops, and the days on which they were first seen; none once staff were told. A shop that
 * is temporarily closed has an entry like a rate for that.
 */
const ratesByHand = docPath<{ shops: RatesByHand }>('server/surcharges');
type RatesByHand = Record<string, { rate: number; day?: string }>;

/** Whoever closes after midnight is not the one to be told. */
const MORNING_MS = 6 * HOUR_MS;

/** What is set "for today", but holds until somebody sets it back. */
function forToday(shopkey: string, { surcharge: rate, surchargeByDay, status }: Shop) {
  const isRate = typeof rate === 'number' && rate > 0 && !Array.isArray(surchargeByDay);
  const charged = `The surcharge of ${rate}% is still charged. If it was only for the day on which it was set, please set it to 0.`;
  const closed = 'Customers still read that this shop is temporarily closed. If it is open again, please change that in its opening hours.';
  return [
    ...(isRate ? [{ key: shopkey, rate, check: 'surcharge', message: charged }] : []),
    ...(status === ShopStatus.temporarilyClosed ? [{ key: `${shopkey} closed`, rate: 0, check: 'closed', message: closed }] : []),
  ];
}

/** The next morning's staff hear of it, once. */
async function tellOfOldRates(shopkey: string, shop: Shop, before: RatesByHand, { documents, now }: Pick<Resources, 'documents' | 'now'>) {
  const day = dayAt(shop, new Date(now.getTime() - MORNING_MS));
  const after: RatesByHand = {};
  for (const { key, rate, check, message } of forToday(shopkey, shop)) {
    after[key] = before[key]?.rate === rate ? before[key] : { rate, day };
    if ((after[key].day ?? day) === day) continue;
    await tellStaff(documents, shopkey, check, message);
    after[key] = { rate };
  }
  return after;
}
