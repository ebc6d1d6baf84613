// What a bill and its orders have in common: the lines as they were ordered.
import type { CounterPrice, OrderLine } from '../cart';
import { isEqual } from '../copy';
import { activeLines } from '../lines';
import { inCents } from '../money';

/** Extra charges, and the plates that were counted on the pay page, are on no order. Plates that staff order are lines like any other. */
export const isCounterLine = (line: OrderLine) => !!line.addlcharge || isCountedPlate(line);

/** Older ones lack the mark, but have an empty list of options, where an ordered plate has none. */
const isCountedPlate = ({ plateitem, counted, extra }: OrderLine) => !!plateitem && (counted ?? extra?.length === 0);

/** Equal for lines of which one unit can stand for another. A price that is entered at the counter makes no difference. */
export function unitKey(line: OrderLine): string {
  const item = line.printSeparateItem ? [line.menukey, line.menuname] : line.menukey || line.menuname;
  const price = line.requirePrice ? line.requirePriceKey : inCents(Number(line.menuprice) || 0);
  const options = (line.extra ?? []).flatMap(option => (option?.name || option?.price ? [option.name, Number(option.price) || 0] : []));
  return JSON.stringify([item, price, options, line.randomkey]);
}

/** The same dishes in the same numbers for the same money, however they are summed or sorted. */
export const isSameOrder = (one: readonly OrderLine[], other: readonly OrderLine[]) => isEqual(tally(one), tally(other));

function tally(lines: readonly OrderLine[]) {
  const sums: Record<string, { units: number; cents: number }> = {};
  for (const line of activeLines(lines).filter(line => !isCounterLine(line))) {
    const sum = (sums[unitKey(line)] ??= { units: 0, cents: 0 });
    sum.units += Number(line.quantity) || 0;
    if (!line.requirePrice) sum.cents += inCents(Number(line.total) || 0);
  }
  return sums;
}

export const counterPricesOf = (lines: readonly OrderLine[]): CounterPrice[] =>
  lines
    .filter(line => line.requirePriceKey && line.totalWas != null)
    .map(({ requirePriceKey, menukey, menuprice, quantity, total }) => ({ requirePriceKey, menukey, menuprice, quantity, total }));

/** The lines with the prices that were entered for them; the same list when there are none to take. */
export function withCounterPrices(lines: OrderLine[], prices: readonly CounterPrice[]): OrderLine[] {
  // A guest's device makes up the key, and could give it to two dishes.
  const keyOf = ({ requirePriceKey, menukey }: CounterPrice) => JSON.stringify([requirePriceKey, menukey]);
  const sources = new Map(prices.map(price => [keyOf(price), price]));
  const sourceOf = (line: OrderLine) => sources.get(keyOf(line));
  if (!lines.some(sourceOf)) return lines;
  return lines.map(line => {
    const source = sourceOf(line);
    if (!source) return line;
    const { menuprice, quantity, total } = source;
    // A bill sums the lines that an order holds apart.
    const own = quantity === line.quantity ? total : inCents((total * line.quantity) / quantity) / 100;
    return { ...line, menuprice, total: own, totalWas: line.totalWas ?? line.total };
  });
}
