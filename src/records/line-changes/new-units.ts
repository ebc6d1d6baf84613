/*
 * Compares a finished dish's stored quantity with the edited lines that carry its id, and cuts off
 * the surplus so that `planLineChange` gives it no finished state.
 */
import type { OrderLine } from '../cart';
import { type KitchenWays, needsCooking, reachedState } from '../confirm';
import { comboOf, dividedLines } from '../lines';
import type { Order } from '../order';

/** Units that joined a dish which the kitchen has finished become lines of their own, or nobody would cook them. */
export function withNewUnitsApart(lines: OrderLine[], order: Order, { skipsKitchen }: KitchenWays): OrderLine[] {
  let apart = lines;
  for (const [at, { lineId, canceled, printSeparateItem, quantity }] of order.detail.item.entries()) {
    if (skipsKitchen || canceled || printSeparateItem || needsCooking(reachedState(order, at))) continue;
    let cooked = quantity;
    for (const part of lines.filter(line => line.lineId === lineId)) {
      // With 2 cooked and parts of 1 and 3, the first leaves 1, so 2 of the second are new.
      const added = part.quantity - Math.max(cooked, 0);
      if (added >= part.quantity) {
        const combo = comboOf(apart, part);
        // Without an id it takes over no old state.
        apart = apart.map(line => (combo.includes(line) ? { ...line, lineId: undefined } : line));
      } else if (added > 0) apart = dividedLines(apart, part, added, true);
      cooked -= part.quantity;
    }
  }
  return apart;
}
