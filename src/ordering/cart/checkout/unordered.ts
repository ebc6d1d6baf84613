import { type OrderLine, roundToCent } from '#records';

/** What a line is, whatever it costs and however many it holds. */
const dishOf = (line: OrderLine) =>
  JSON.stringify([
    line.menukey || line.menuname,
    line.sepKey || null,
    line.comment || null,
    (line.extra ?? []).map(option => option?.name),
  ]);

/** What is left of these lines once those of an order are taken away. A line that has grown since keeps what was added. */
export function unordered(lines: readonly OrderLine[], ordered: readonly OrderLine[]): OrderLine[] {
  const counts = new Map<string, number>();
  for (const line of ordered) counts.set(dishOf(line), (counts.get(dishOf(line)) ?? 0) + line.quantity);

  return lines.flatMap(line => {
    const count = counts.get(dishOf(line)) ?? 0;
    if (!count) return [line];
    counts.set(dishOf(line), Math.max(count - line.quantity, 0));
    const quantity = line.quantity - count;
    return quantity > 0 ? [{ ...line, quantity, total: roundToCent((line.total * quantity) / line.quantity) }] : [];
  });
}
