import { type OrderLine, shownOptions } from '../cart';

/** What a cook reads of a dish. */
const wordsOf = (line: OrderLine) =>
  JSON.stringify([
    ...[line.menukey, line.menuname, line.comment || null, !!line.printSeparateItem],
    ...shownOptions(line).map(({ title, name, nameArr, qtyArr }) => [title, name, nameArr, qtyArr]),
  ]);

export const isNewsToKitchen = (was: OrderLine, now: OrderLine) => wordsOf(was) !== wordsOf(now);

function unitsByWords(lines: readonly OrderLine[]) {
  const dishes = new Map<string, OrderLine>();
  for (const line of lines) {
    const words = wordsOf(line);
    dishes.set(words, { ...line, quantity: line.quantity + (dishes.get(words)?.quantity ?? 0) });
  }
  return dishes;
}

/** A change of an order's lines, as a kitchen has it on paper. */
export interface PrintedChange {
  before: readonly OrderLine[];
  after: readonly OrderLine[];
}

/** What a kitchen has to be told whose order has refused a change that it has on paper. `now` are the order's lines as they stand instead. */
export function refusedNews({ before, after }: PrintedChange, now: readonly OrderLine[]): OrderLine[] {
  const isChanged = ({ lineId }: OrderLine) => {
    const [was, told] = [before, after].map(lines => lines.find(line => line.lineId === lineId));
    if (!was || !told) return !!(was ?? told);
    return !told.canceled && (was.quantity !== told.quantity || isNewsToKitchen(was, told));
  };
  return paperNews(after.filter(isChanged), now.filter(isChanged));
}

/**
 * What a kitchen that has the lines `before` on paper still has to be told: dishes that were changed, new units, and those that have gone.
 * Cancelled lines are printed with their cancellation.
 */
export function paperNews(before: readonly OrderLine[], after: readonly OrderLine[]): OrderLine[] {
  const isSame = (one: OrderLine) => (other: OrderLine) => !!one.lineId && one.lineId === other.lineId;
  const wanted = after.filter(line => !line.canceled);
  const printed = before.filter(line => !line.canceled && !after.find(isSame(line))?.canceled);
  const changed = wanted.filter(line => {
    const was = printed.find(isSame(line));
    return was && isNewsToKitchen(was, line);
  });
  const unchanged = (lines: OrderLine[]) => unitsByWords(lines.filter(line => !changed.some(isSame(line))));
  const [had, has] = [unchanged(printed), unchanged(wanted)];
  const beyond = (dishes: typeof had, others: typeof had, mark: Partial<OrderLine>) =>
    [...dishes].flatMap(([words, line]) => {
      const quantity = line.quantity - (others.get(words)?.quantity ?? 0);
      return quantity > 0 ? [{ ...line, ...mark, quantity }] : [];
    });
  return [
    ...changed.map(line => ({ ...line, modified: true })),
    ...beyond(has, had, { modified: undefined }),
    ...beyond(had, has, { canceled: true }),
  ];
}
