import { dateIn, docPath, type Shop, shopClock, shopPath, toDate, withZone } from '#records';
import { approvedShops } from '#records/shop-search';
import type { Transaction } from '../documents';
import type { Job } from '../function';

/** The last day on which the shop was given its weekday's rate. */
const appliedPath = (shopkey: string) => docPath<{ day: string }>('server/surcharges/shops', shopkey);

const dayAt = (shop: Shop, moment: Date) => dateIn(withZone(shop), moment);

/** Gives each shop that keeps a week of surcharges the rate of its new day, once, after its own midnight. */
export const applyWeekdaySurcharges: Job = {
  // In Adelaide midnight falls on half past.
  schedule: { everyMinutes: 30 },
  async run({ documents, now }) {
    const shops = await documents.list(approvedShops);
    // Staff can store nonsense in theirs, which must not hold up the others.
    for (const { id } of shops.filter(({ data }) => data.surchargeByDay)) {
      await documents
        .transaction(transaction => applyRate(transaction, id, now))
        .catch((error: unknown) => console.error(`The shop ${id} did not get its surcharge.`, error));
    }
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
