import type { OrderLine } from '../../cart';

export type KnownLine = OrderLine & { lineId: string };

/**
 * Copies of a stored order's lines, each with the id by which it is found again after another device has changed the list.
 * A line without one is named by its position: no line moves before all have been stored with their ids.
 */
export function withLineIds(lines: readonly OrderLine[]): KnownLine[] {
  const taken = new Set<string>();
  return lines.map((line, position) => {
    let lineId = line.lineId || `at${position}`;
    while (taken.has(lineId)) lineId += '+';
    taken.add(lineId);
    return { ...line, lineId };
  });
}

/** The ids of some of an order's lines: `lineIdsOf(order.detail.item, line => line.checked)`. */
export const lineIdsOf = (lines: readonly OrderLine[], isMeant: (line: OrderLine, position: number) => unknown) =>
  withLineIds(lines)
    .filter((_, position) => isMeant(lines[position], position))
    .map(line => line.lineId);
