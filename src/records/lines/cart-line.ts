import { extraPrice, type OrderLine, type OrderLineExtra } from '../cart';
import { randomKey } from '../keys';
import type { MenuItem, PlateItem } from '../menu-item';
import { roundToCent } from '../money';
import { plateOf } from '../price';

export const MAX_QUANTITY = 999;
/** The guests that a table is priced for while nobody has counted them. */
export const DEFAULT_PAX = 2;

/** One menu item as somebody has chosen it. */
export interface ChosenItem {
  menukey: string;
  menu: MenuItem;
  /** The unit price without options. */
  menuprice: number;
  extra: readonly OrderLineExtra[];
  quantity: number;
  comment?: string | null;
  /** The guests at the table; matters only for an item with `optionsByPax`. */
  pax?: number | null;
  /** The shop's `plateitemList`. */
  plates?: readonly PlateItem[];
}

export const extraCost = (extra: readonly OrderLineExtra[]) => roundToCent(extra.reduce((sum, record) => sum + extraPrice(record), 0));

export const lineTotal = (menuprice: number, extra: readonly OrderLineExtra[], quantity: number) =>
  roundToCent((menuprice + extraCost(extra)) * quantity);

/** The item's own line, then a line for each option that prints under a category of its own. */
export function linesFor({ menukey, menu, menuprice, extra, quantity, comment, pax, plates }: ChosenItem): [OrderLine, ...OrderLine[]] {
  const guests = pax || DEFAULT_PAX;
  const byPax = menu.optionsByPax?.find(option => option.paxArr?.includes(guests));
  const kept = [...extra.filter(record => !record.printCategory), ...(byPax ? [{ ...byPax, pax: guests }] : [])];
  const plate = plateOf(menu, plates);
  const line: OrderLine = {
    menukey,
    menuname: menu.name,
    name_kitchen: menu.name_kitchen || null,
    exp_print: menu.exp_print || null,
    exp_kds: menu.exp_kds || null,
    menuprice,
    requirePrice: !!menu.requirePrice,
    hallprepare: !!menu.hallprepare,
    hallpreparetext: menu.hallpreparetext || null,
    minimumOrder: menu.minimumOrder || null,
    requireSpecificOrder: menu.requireSpecificOrder || null,
    cartNoticeText: menu.cartNoticeText || null,
    total: lineTotal(menuprice, kept, quantity),
    category: menu.category,
    extra: extra.length || byPax ? kept : null,
    quantity,
    comment: comment?.trim() ? comment : null,
    imgthumb: menu.imgthumb?.url || null,
    ...(menu.mustHallScreen && { mustHallScreen: menu.mustHallScreen }),
    ...(menu.requirePrice && { requirePriceKey: randomKey() }),
    ...(plate && { selectedPlateIdx: menu.selectedPlateIdx, selectedPlate: plate }),
    ...(menu.gstfree && { gstfree: true }),
    ...(byPax && { optionsByPax: menu.optionsByPax, appliedPax: guests }),
  };
  const splitOff = extra.filter(record => record.printCategory).map(record => ({ ...splitOffLine(line, record), nosum: true }));
  return [line, ...splitOff];
}

export function splitOffLine({ menukey, quantity }: Pick<OrderLine, 'menukey' | 'quantity'>, record: OrderLineExtra): OrderLine {
  return {
    menukey,
    printSeparateItem: true,
    menuname: record.name ?? '',
    name_kitchen: null,
    exp_print: record.exp_print ?? null,
    exp_kds: record.exp_kds ?? null,
    menuprice: extraPrice(record),
    requirePrice: false,
    hallprepare: false,
    hallpreparetext: null,
    minimumOrder: null,
    requireSpecificOrder: null,
    total: roundToCent(extraPrice(record) * quantity),
    category: record.printCategory ?? '',
    extra: [],
    quantity,
    comment: null,
    imgthumb: null,
  };
}

/** The options split off from a line. They stand directly after it, which holds also where an edit has left them without `sepKey`. */
export function splitLinesOf(lines: readonly OrderLine[], line: OrderLine): OrderLine[] {
  const at = lines.indexOf(line);
  if (at < 0 || line.printSeparateItem) return [];
  const after = lines.slice(at + 1);
  const end = after.findIndex(next => !next.printSeparateItem || next.menukey !== line.menukey);
  return end < 0 ? after : after.slice(0, end);
}

/** Four digits of the clock, or the next that none of the lines has. */
export function freeSepKey(lines: readonly OrderLine[], now: Date): string {
  for (let digits = Number(String(now.getTime()).slice(7, 11)); ; digits++) {
    const key = String(digits).padStart(4, '0');
    if (!lines.some(line => line.sepKey === key)) return key;
  }
}

/** How many units the lines order; a split-off option is part of its item. */
export const unitCount = (lines: readonly OrderLine[]) =>
  lines.reduce((units, line) => units + (line.printSeparateItem ? 0 : (line.quantity ?? 1)), 0);
