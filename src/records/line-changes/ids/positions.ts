import type { OrderLine } from '../../cart';
import type { OrderFields } from '../../confirm';
import { lineKey, type Order } from '../../order';
import { withLineIds } from './line-ids';

/**
 * The maps that go by a line's position. `isShared`: units that are separated from a line have its entry too. `ofCooking`: a line that is
 * cooked again begins without one.
 */
export const lineMaps = [
  { path: 'itemstate', of: (order: Order) => (order.itemstate ??= {}), key: lineKey, isShared: true, ofCooking: true },
  { path: 'itemsplit', of: (order: Order) => (order.itemsplit ??= {}), key: lineKey, isShared: false, ofCooking: true },
  { path: 'itemPrintState', of: (order: Order) => (order.itemPrintState ??= {}), key: lineKey, isShared: true, ofCooking: true },
  { path: 'detail.itemprepare', of: (order: Order) => (order.detail.itemprepare ??= {}), key: String, isShared: true, ofCooking: false },
];

/** Paths such as "itemstate.item_3", made for the lines `seen`, for the same lines where they stand `now`. Those of removed lines are left out. */
export function atPresentPositions(changes: OrderFields, seen: readonly OrderLine[], now: readonly OrderLine[]): OrderFields {
  const presentIds = withLineIds(now).map(({ lineId }) => lineId);
  const moved: Record<string, unknown> = { ...changes };
  const entries = withLineIds(seen).flatMap(({ lineId }, was) =>
    lineMaps.map(({ path, key }) => ({ path, key, from: `${path}.${key(was)}`, position: presentIds.indexOf(lineId) })),
  );
  for (const { from } of entries) delete moved[from];
  for (const { path, key, from, position } of entries)
    if (from in changes && position >= 0) moved[`${path}.${key(position)}`] = changes[from as keyof OrderFields];
  return moved as OrderFields;
}
