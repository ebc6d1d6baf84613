import type { OrderLine } from '../cart';
import { deepCopy } from '../copy';
import { roundToCent, sumOf } from '../money';
import { comboOf } from './cart-line';

/** How many units become a line of their own; "individual" gives each its own. */
export type Division = number | 'individual';

/**
 * The lines with one of them cut into several, each part followed by its split-off options. Single units all cost the
 * same, so together they may miss the line's total by a cent or so. Its discounts and charges are shared out exactly.
 * In a stored order all parts are still the same dish, unless those that are cut off `areNew` to it.
 */
export function dividedLines(lines: readonly OrderLine[], line: OrderLine, division: Division, areNew = false): OrderLine[] {
  const combo = comboOf(lines, line);
  const { quantity, sepKey } = combo[0];
  const cutOff: number[] = division === 'individual' ? Array.from({ length: quantity - 1 }, () => 1) : [division];
  if (!cutOff.length || !cutOff.every(units => Number.isInteger(units) && units > 0 && units < quantity)) return [...lines];

  const shareOf = (amount: number, units: number) => roundToCent((amount * units) / quantity);
  const restOf = (amount: number) => roundToCent(amount - sumOf(cutOff, units => shareOf(amount, units)));
  const partOf = (member: OrderLine, units: number, amountOf: (amount: number) => number): OrderLine => ({
    ...deepCopy(member),
    quantity: (member.quantity * units) / quantity,
    total: division === 'individual' ? shareOf(member.total, 1) : amountOf(member.total),
    ...(member.adjust && { adjust: member.adjust.map(adjust => ({ ...adjust, amount: amountOf(adjust.amount) })) }),
    ...(member.selected && { selected: false }),
  });

  const taken = new Set(lines.map(other => other.sepKey));
  let key = sepKey;
  const copies = cutOff.flatMap(units => {
    while (key && taken.has(key)) key += 'a';
    taken.add(key);
    return combo.map(member => {
      const copy = partOf(member, units, amount => shareOf(amount, units));
      return { ...copy, ...(member.sepKey && { sepKey: key }), ...(areNew && { lineId: undefined }) };
    });
  });

  const staying = quantity - sumOf(cutOff, units => units);
  const last = lines.filter(other => combo.includes(other)).at(-1);
  return lines.flatMap(other => (combo.includes(other) ? [partOf(other, staying, restOf), ...(other === last ? copies : [])] : [other]));
}
