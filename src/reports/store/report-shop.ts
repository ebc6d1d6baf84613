import { codesOf } from '#app';
import type { Database } from '#platform';
import { businessDayOn, deviceZone, menuPath, type Shop, shopClock, shopCodesPath, shopPath, type Stamp, toDate } from '#records';
import { listedItem, type ShopMenu } from '#records/figures';

/** All that a report needs of its shop. It is read whole and replaced whole, so two shops are never mixed. */
export interface ReportShop extends ShopMenu {
  shopval: string;
  shopdata: Shop;
  resettime: number;
  /** How far this device's clock is ahead of the shop's now, in milliseconds. */
  offsetTime: number;
  /** The shop is in this device's time zone, or has none of its own. */
  isLocal: boolean;
}

export async function readReportShop(db: Database, shopval: string): Promise<ReportShop> {
  const [shopdata, menu] = await Promise.all([db.get(shopPath(shopval)), db.list({ collection: menuPath(shopval) })]);
  if (!shopdata) throw new Error(`There is no shop "${shopval}".`);
  const { newOrderedCate, orderedCategories, resettime, timeZoneId } = shopdata;
  const wallTime = (shop: Shop, now: Date) => Date.parse(`${shopClock(shop, now).text}Z`);
  const now = new Date();
  return {
    shopval,
    shopdata,
    resettime: Number(resettime) || 0,
    categories: (newOrderedCate?.length ? newOrderedCate : orderedCategories) ?? [],
    totalMenulist: menu.map(listedItem),
    offsetTime: wallTime({}, now) - wallTime(shopdata, now),
    isLocal: !timeZoneId || timeZoneId === deviceZone(),
  };
}

/** Its passwords. The session knows only those of the user's current shop. */
export const readCodes = async (db: Database, { shopval, shopdata }: ReportShop) =>
  codesOf(shopdata, (await db.current(shopCodesPath(shopval))) ?? {});

/** The `startdate` of a date's report. */
export const keyOf = ({ resettime, offsetTime }: ReportShop, date: Date) =>
  new Date(businessDayOn(date, resettime).start.getTime() + offsetTime);

/** The date of a report, at the hour at which its day began. */
export const dateOf = ({ offsetTime }: ReportShop, { startdate }: { startdate: Stamp }) =>
  new Date(toDate(startdate).getTime() - offsetTime);
