/*
 * Picks the notices for a cart from its order type, its terms and, for a delivery, the total of
 * its lines.
 */
import { type CartEntry, moneyText, type OrderType } from '#records';
import { DELIVERY_MINIMUM, FREE_DELIVERY_FROM, linesTotal, takesOrderType } from '#records/sale';

/** What the bar under the cart's title says. A market has no such bar. */
export function noticesOf(entry: CartEntry, type: OrderType): string[] {
  if (entry.market || type === 'pickup') return [];
  if (type === 'dinein') return takesOrderType(entry, type) ? [] : ['Dining order feature is deactivated.'];

  // A total of 8 earns both notices, 10 only the second, 30 neither.
  const total = linesTotal(entry.item);
  const notices = [
    total < DELIVERY_MINIMUM && `Delivery order should be over $${DELIVERY_MINIMUM} at least.`,
    total < FREE_DELIVERY_FROM && `If you order ${moneyText(FREE_DELIVERY_FROM - total)} more, you will get free delivery.`,
  ];
  // A condition that fails leaves false, which becomes an empty list and vanishes.
  return notices.flatMap(notice => notice || []);
}
