import type { OrderLine } from '../cart';
import { linesFor, MAX_QUANTITY, splitLinesByItem } from './cart-line';
import { randomKey, slugOf } from '../keys';
import { type LimitTime, windowEffect, windowsOf } from '../limit-time';
import type { MenuCategory } from '../menu-category';
import { availability, type MenuItem } from '../menu-item';
import { sumOf } from '../money';
import { openNow } from '../open-hours';
import {
  commonOptionRecord,
  isSetShown,
  lacksRequiredChoice,
  optionRecords,
  selectedChoices,
  settleChoices,
  unmarkedSets,
} from './option-choices';
import type { OrderType } from '../order-type';
import { finalPrice, hasNoPrice, quantityPrice } from '../price';
import { restoreChoices, type SearchEffort } from './restore-choices';
import { categoriesOf, isForBuffets, type Shop } from '../shop';
import type { WallClock } from '../shop-clock';

/** For all lines of an order together: a tenth of a second at most. */
const MOST_EFFORT = 100_000;

/** What prices depend on besides the item. */
export interface Pricing {
  shop: Shop;
  type: OrderType;
  now: WallClock;
  /** Whether the table's buffet is on. Where that is not known, it may be. */
  buffet?: boolean;
}

/** What one of an item costs now, without options: with its discount, or at the price that a market gives for the quantity. */
export function unitPrice(menu: MenuItem, quantity: number, pricing: Pricing): number {
  return marketPrice(menu, quantity, pricing) ?? finalPrice(menu, pricing.type, categoryNow(menu, pricing).rate);
}

/** Whether the item's category can be ordered like this at this hour, and its discount. */
function categoryNow(menu: MenuItem, { shop, type, now, buffet = true }: Pricing) {
  const category = timesOf(shop, now).categories.get(slugOf(menu.category));
  const { orderable, rate } = effectOf(category, shop, now);
  return { orderable: orderable && ((type === 'dinein' && buffet) || !isForBuffets(category, shop)), rate };
}

/** By the moment that was asked for, because each category and each line of an order asks. */
const times = new WeakMap<WallClock, { shop: Shop; categories: Map<string, MenuCategory>; windows: Map<string, LimitTime>; day: number }>();

function timesOf(shop: Shop, now: WallClock) {
  const known = times.get(now);
  if (known?.shop === shop) return known;
  // Of two with one name, the first counts.
  const categories = new Map(
    categoriesOf(shop)
      .map(category => [slugOf(category.name), category] as const)
      .reverse(),
  );
  const windows = new Map(
    windowsOf(shop)
      .map(window => [window.label, window] as const)
      .reverse(),
  );
  const found = { shop, categories, windows, day: openNow(shop.openhours, now).day };
  times.set(now, found);
  return found;
}

function effectOf(category: MenuCategory | undefined, shop: Shop, now: WallClock) {
  const { windows, day } = timesOf(shop, now);
  const label = category?.happyhour || category?.limit;
  return windowEffect(label ? windows.get(label) : undefined, now, day);
}

/** All that the hour means for a shop's prices: two moments with the same terms sell alike. */
export const termsAt = (shop: Shop, now: WallClock) =>
  JSON.stringify([now.weekday, ...categoriesOf(shop).map(category => effectOf(category, shop, now))]);

export const marketPrice = (menu: MenuItem, quantity: number, { shop, type }: Omit<Pricing, 'now'>) =>
  shop.businesstype === 'market' ? quantityPrice(menu, type, quantity) : undefined;

/**
 * Why the menu cannot vouch for a line. "unavailable": the item or a choice is off sale for this order type or at this hour, or
 * a required choice is missing; the line is priced all the same. "unknown": the item, a choice or the quantity is not the menu's, as on lines that staff type;
 * the line stays as it came.
 */
export interface LineProblem {
  line: OrderLine;
  reason: 'unavailable' | 'unknown';
}

interface PricedLines {
  lines: OrderLine[];
  problems: LineProblem[];
}

/**
 * The lines made again from the shop's menu (by `menukey`). Only the item, the names of its choices, the quantity and the
 * note are taken from a line; no amount is. Without `pax` a line keeps the guest count it was priced for.
 */
export function priceLines(
  lines: readonly OrderLine[],
  menus: ReadonlyMap<string, MenuItem | undefined>,
  pricing: Pricing & { pax?: number | null },
): PricedLines {
  const priced: PricedLines = { lines: [], problems: [] };
  const splitOff = splitLinesByItem(lines);
  const tied = new Set([...splitOff.values()].flat());
  const effort = { left: MOST_EFFORT };
  for (const line of lines.filter(line => !tied.has(line))) {
    const splitLines = splitOff.get(line) ?? [];
    const remade = remake(line, splitLines, menus.get(line.menukey ?? ''), pricing, effort);
    priced.lines.push(...(remade?.lines ?? [line, ...splitLines]));
    if (!remade?.available) priced.problems.push({ line: remade?.lines[0] ?? line, reason: remade ? 'unavailable' : 'unknown' });
  }
  return priced;
}

function remake(
  line: OrderLine,
  splitLines: OrderLine[],
  menu: MenuItem | undefined,
  pricing: Pricing & { pax?: number | null },
  effort: SearchEffort,
) {
  const { menukey, quantity, comment } = line;
  if (!menu || !menukey || line.printSeparateItem || !Number.isInteger(quantity) || quantity < 1 || quantity > MAX_QUANTITY) return;

  const sets = unmarkedSets(menu.options);
  const others = restoreChoices(sets, line, splitLines, false, effort).filter(record => !record.paxArr);
  const common = (menu.commonOptions ?? []).filter(option => others.some(record => record.randomkey === option.randomkey));
  if (common.length < others.length) return;
  settleChoices(sets, pricing.now.weekday);

  const lines = linesFor({
    menukey,
    menu,
    menuprice: unitPrice(menu, quantity, pricing),
    extra: [...optionRecords(sets, pricing.type), ...common.map(commonOptionRecord)],
    quantity,
    comment,
    pax: pricing.pax ?? line.appliedPax,
    plates: pricing.shop.plateitemList,
  });
  if (lines[0].requirePrice && line.requirePriceKey) lines[0].requirePriceKey = line.requirePriceKey;
  if (line.qrkey) lines[0].qrkey = line.qrkey;
  if (line.num) lines.forEach((made, at) => (made.num = Number(line.num) + at));
  const sepKey = line.sepKey ?? randomKey();
  if (lines.length > 1) for (const made of lines) made.sepKey = sepKey;
  const soldOut = sets.flatMap(selectedChoices).some(choice => choice.soldout);
  const complete = !sets.filter(isSetShown).some(lacksRequiredChoice);
  const onSale =
    availability(menu, pricing.type) === 'orderable' && !hasNoPrice(menu, pricing.type) && categoryNow(menu, pricing).orderable;
  // Its choices may take off more than the dish costs. The rest of the order does not pay for that.
  const paysOut = sumOf(lines, ({ total }) => total) < 0;
  return { lines, available: onSale && !soldOut && complete && !paysOut };
}
