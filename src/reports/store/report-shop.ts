import { codesOf } from '#app';
import type { Database } from '#platform';
import {
  addDays,
  businessDayOn,
  localDate,
  menuPath,
  momentOf,
  type Shop,
  shopClock,
  shopCodesPath,
  shopPath,
  type Stamp,
  toDate,
  twoDigits,
} from '#records';
import { listedItem, type ShopMenu } from '#records/figures';
import { dateText } from '#ui/date-text';

/** All that a report needs of its shop. It is read whole and replaced whole, so two shops are never mixed. */
export interface ReportShop extends ShopMenu {
  shopval: string;
  shopdata: Shop;
  resettime: number;
  /** How far this device's clock is ahead of the shop's now, in milliseconds. */
  offsetTime: number;
}

export async function readReportShop(db: Database, shopval: string): Promise<ReportShop> {
  const [shopdata, menu] = await Promise.all([db.get(shopPath(shopval)), db.list({ collection: menuPath(shopval) })]);
  if (!shopdata) throw new Error(`There is no shop "${shopval}".`);
  const { newOrderedCate, orderedCategories, resettime } = shopdata;
  const wallTime = (shop: Shop, now: Date) => Date.parse(`${shopClock(shop, now).text}Z`);
  const now = new Date();
  return {
    shopval,
    shopdata,
    resettime: Number(resettime) || 0,
    categories: (newOrderedCate?.length ? newOrderedCate : orderedCategories) ?? [],
    totalMenulist: menu.map(listedItem),
    offsetTime: wallTime({}, now) - wallTime(shopdata, now),
  };
}

/** Its passwords. The session knows only those of the user's current shop. */
export const readCodes = async (db: Database, { shopval, shopdata }: ReportShop) =>
  codesOf(shopdata, (await db.current(shopCodesPath(shopval))) ?? {});

/** The moment at which the shop's clock shows this hour of a calendar date. */
export const shopHour = ({ shopdata }: ReportShop, date: Date, hour = 0) =>
  momentOf(shopdata, `${dateText(date, 'yyyy-MM-dd')}T${twoDigits(hour)}:00`);

/** The `startdate` of a date's report. */
export const keyOf = (shop: ReportShop, date: Date) => shopHour(shop, date, shop.resettime);

/** The date of a report, at the hour at which its day began. */
export const dateOf = ({ shopdata }: ReportShop, { startdate }: { startdate: Stamp }) => localDate(shopClock(shopdata, toDate(startdate)));

/** This device's business day is also the shop's. Zones of different names may show the same time, all year or for a part of it. */
export function hasShopHours(shop: ReportShop, date: Date) {
  const { start, end } = businessDayOn(date, shop.resettime);
  return Number(keyOf(shop, date)) === Number(start) && Number(keyOf(shop, addDays(date, 1))) === Number(end);
}
