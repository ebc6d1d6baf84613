import { type DetailEntry, isEqual, type SalesFigures } from '#records';

export type DetailKind = 'discount' | 'refund' | 'surcharge';

/** The entries behind one of the three amounts: those of whole bills, then those of lines. */
export const detailsOf = (figures: SalesFigures, kind: DetailKind): DetailEntry[] => [
  ...figures[`bill${kind}List`],
  ...figures[`item${kind}List`],
];

/** The names that at least two entries carry. */
export function frequentNames(entries: DetailEntry[]): string[] {
  const categoryCount = new Map<string, number>();
  for (const { name } of entries) if (name) categoryCount.set(name, (categoryCount.get(name) ?? 0) + 1);
  return [...categoryCount].flatMap(([name, count]) => (count > 1 ? [name] : []));
}

/** Entries of one bill that stand next to each other. */
export function groupsOf(entries: DetailEntry[]): DetailEntry[][] {
  const groups: DetailEntry[][] = [];
  for (const entry of entries) {
    const group = groups.at(-1);
    if (group && group[0].ordertype === entry.ordertype && isEqual(group[0].orderkeyArr, entry.orderkeyArr)) group.push(entry);
    else groups.push([entry]);
  }
  return groups;
}
