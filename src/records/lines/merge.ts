import type { OrderLine, OrderLineExtra } from '../cart';
import { deepCopy, isEqual } from '../copy';
import { inCents, roundToCent } from '../money';
import { activeLines, comboOf, lineTotal, MAX_QUANTITY } from './cart-line';

/** Older lines keep the title of a set in which nothing was chosen. */
const comparable = (option: OrderLineExtra | null) => (option?.name || option?.price ? option : null);

/** The same item with the same options at the same price; notes are not compared. A cancelled line or part of a combo equals no other. */
function isSameDish(one: OrderLine, other: OrderLine): boolean {
  const isSameItem = one.menukey ? one.menukey === other.menukey : !!one.quickmenu && !!other.quickmenu && one.menuname === other.menuname;
  return (
    isSameItem &&
    [one, other].every(line => !line.canceled && !line.sepKey && !line.printSeparateItem) &&
    inCents(one.menuprice) === inCents(other.menuprice) &&
    one.selectedPlate?.price === other.selectedPlate?.price &&
    isEqual(one.extra?.map(comparable), other.extra?.map(comparable))
  );
}

/** Whether a line of a cart can take a new one: the same dish with the same note. */
export function canTake(line: OrderLine, added: OrderLine): boolean {
  // An edit leaves an empty list on a line whose options were all split off, and no `sepKey`.
  const mayHaveSplitLines = line.extra?.length === 0;
  return (
    isSameDish(line, added) &&
    !mayHaveSplitLines &&
    line.totalWas === undefined &&
    (line.comment || null) === (added.comment || null) &&
    line.quantity + added.quantity <= MAX_QUANTITY
  );
}

/** Quantity and total of a cart's line with more or fewer units. The total is rounded once, as if they had been added together. */
export const withQuantity = ({ menuprice, extra }: OrderLine, quantity: number) => ({
  quantity,
  total: lineTotal(menuprice, extra ?? [], quantity),
});

/**
 * Copies of ordered lines, as a bill or a table's summary lists them: equal ones summed, cancelled ones left out.
 * Notes keep apart only lines with options. A price that is settled at the counter belongs to its own line.
 */
export function mergedLines(lines: readonly OrderLine[]): OrderLine[] {
  const merged: OrderLine[] = [];
  const single: OrderLine[] = [];
  for (const line of activeLines(lines)) {
    const isSingle = comboOf(lines, line).length === 1;
    const equal = isSingle && single.find(present => isBilledWith(present, line));
    if (equal) {
      equal.quantity += line.quantity;
      equal.total = roundToCent(equal.total + line.total);
    } else {
      const copy = deepCopy(line);
      merged.push(copy);
      if (isSingle) single.push(copy);
    }
  }
  return merged;
}

const isBilledWith = (one: OrderLine, other: OrderLine) =>
  isSameDish(one, other) &&
  one.requirePriceKey === other.requirePriceKey &&
  one.surcharge === other.surcharge &&
  (!one.extra || (one.comment || '') === (other.comment || ''));
