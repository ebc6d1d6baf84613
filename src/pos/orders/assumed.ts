import { serverTime } from '#platform';
import type { Order } from '#records';
import type { OrderFields } from '#records/confirm';

/** What a change takes for granted that may wait for a connection. The access rules turn it away when that no longer holds on its arrival. */
export function assumedBy(
  changes: OrderFields,
  { detail, lineShifts = 0, itemstate = {} }: Pick<Order, 'detail' | 'lineShifts' | 'itemstate'>,
) {
  const marksLines = Object.keys(changes).some(path => path.startsWith('itemstate.'));
  const start = {
    ...('detail.state' in changes && { from: detail.state ?? null }),
    ...('detail.tableno' in changes && { table: detail.tableno ?? null }),
    ...(marksLines && { itemstate }),
  };
  return {
    ...(Object.keys(start).length > 0 && { queuedMove: { ...start, time: serverTime() } }),
    ...(marksLines && { lineShifts }),
  } satisfies OrderFields;
}
