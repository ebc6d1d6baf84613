import { extraPrice, type OrderLine, type OrderLineExtra } from '../cart';
import { randomKey } from '../keys';
import type { MenuItem, PlateItem } from '../menu-item';
import { roundToCent } from '../money';
import { plateOf } from '../price';

export const MAX_QUANTITY = 999;
/** The guests that a table is priced for while nobody has counted them. */
export const DEFAULT_PAX = 2;

/** One menu item as somebody has chosen it. */
interface ChosenItem {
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

const extraCost = (extra: readonly OrderLineExtra[]) => roundToCent(extra.reduce((sum, record) => sum + extraPrice(record), 0));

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
  const splitOff = splitOffLines(line, extra).map(split => ({ ...split, nosum: true }));
  return [line, ...splitOff];
}

type MainLine = Pick<OrderLine, 'menukey' | 'quantity'>;

/** The lines of the options that print under a category of their own. `records` begin with one for each of the item's sets. */
export const splitOffLines = (line: MainLine, records: readonly OrderLineExtra[]): OrderLine[] =>
  records.flatMap((record, optionSetIndex) => (record.printCategory ? { ...splitOffLine(line, record), optionSetIndex } : []));

function splitOffLine({ menukey, quantity }: MainLine, record: OrderLineExtra): OrderLine {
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

/**
 * Each item's line with the options that were split off from it, wherever they stand: lines may have been sorted or separated
 * since, and two guests may have drawn one key.
 */
export function splitLinesByItem(lines: readonly OrderLine[]): Map<OrderLine, OrderLine[]> {
  const byItem = new Map(lines.filter(line => !line.printSeparateItem).map(line => [line, [] as OrderLine[]]));
  const firstWith = new Map([...byItem.keys()].reverse().map(line => [line.sepKey, line]));
  const lastWith = new Map<string | undefined, OrderLine>();
  let last: OrderLine | undefined;
  for (const line of lines) {
    if (line.printSeparateItem) {
      // An edit leaves the options without a key, directly after their line.
      const main = line.sepKey ? (lastWith.get(line.sepKey) ?? firstWith.get(line.sepKey)) : last?.menukey === line.menukey && last;
      if (main) byItem.get(main)?.push(line);
    } else {
      last = line;
      lastWith.set(line.sepKey, line);
    }
  }
  return byItem;
}

export const splitLinesOf = (lines: readonly OrderLine[], line: OrderLine): OrderLine[] => splitLinesByItem(lines).get(line) ?? [];

/** An item's line and the options split off from it, given any of them. They are removed, cancelled and separated together. */
export function comboOf(lines: readonly OrderLine[], line: OrderLine): OrderLine[] {
  const [main, splitOff] = [...splitLinesByItem(lines)].find(([item, others]) => item === line || others.includes(line)) ?? [line, []];
  return [main, ...splitOff];
}

export const activeLines = (lines: readonly OrderLine[]) => lines.filter(line => !line.canceled);

/** A copy without the marks that a screen puts on a line while staff work on it. */
export function storedLine(line: OrderLine): OrderLine {
  const fields = Object.entries(line).filter(([name, value]) => value !== undefined && name !== 'checked' && name !== 'additional');
  return Object.fromEntries(fields) as OrderLine;
}

/** Four digits of the clock, or the next that none of the lines has. */
export function freeSepKey(lines: readonly OrderLine[], now: Date): string {
  for (let digits = Number(String(now.getTime()).slice(7, 11)); ; digits++) {
    const key = String(digits).padStart(4, '0');
    if (!lines.some(line => line.sepKey === key)) return key;
  }
}

/** How many units the lines order; a split-off option is part of its item, and a cancelled line orders nothing. */
export const unitCount = (lines: readonly OrderLine[]) =>
  activeLines(lines).reduce((units, line) => units + (line.printSeparateItem ? 0 : (line.quantity ?? 1)), 0);
