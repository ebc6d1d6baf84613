import { type Database, serverTime, Turns, type Writes } from '#platform';
import { type Decided, deciding, type Docket, docketOf } from '#pos/orders';
import { orderPath } from '#records';
import type { OrderFields } from '#records/confirm';
import type { Move } from './move-rules';

export type Moved = Decided<Docket>;

/**
 * Decides on the order as it is stored, so that of two devices that press the same button one moves it, and none undoes a
 * cancellation. Without the server it decides on `docket` and queues the write. Fails when the write is refused.
 */
export const storeMove = async (db: Database, docket: Docket, move: Move): Promise<Moved> => (await storeMoves(db, [docket], move))[0];

/** The same for several orders, in one commit. */
export async function storeMoves(db: Database, dockets: Docket[], move: Move): Promise<Moved[]> {
  const onServer = dockets.some(docket => docket.pending) ? undefined : await db.transactionNow(decide(dockets, move));
  if (onServer) return onServer;
  const moved = dockets.map(order => ({ order, fields: move(order) }));
  const queue = (writes: Writes) => {
    for (const { order, fields } of moved) if (fields) writes.update(orderPath(order.orderkey), { ...fields, ...assumedBy(fields, order) });
  };
  const decideAgain = () => refusedMoves.take('all', () => db.transaction(decide(dockets, move)));
  if (moved.some(({ fields }) => fields)) await db.batch(queue, decideAgain);
  return moved;
}

/** Moves that were turned away are decided again in the order in which staff made them. */
const refusedMoves = new Turns();

/** What a queued move takes for granted. The access rules turn it away when that no longer holds on its arrival. */
function assumedBy(fields: OrderFields, { detail, lineShifts = 0, itemstate = {} }: Docket): OrderFields {
  const marksLines = Object.keys(fields).some(path => path.startsWith('itemstate.'));
  const start = {
    ...('detail.state' in fields && { from: detail.state ?? null }),
    ...('detail.tableno' in fields && { table: detail.tableno ?? null }),
    ...(marksLines && { itemstate }),
  };
  return {
    ...(Object.keys(start).length > 0 && { queuedMove: { ...start, time: serverTime() } }),
    ...(marksLines && { lineShifts }),
  };
}

const decide = (dockets: Docket[], move: Move) =>
  deciding(
    dockets.map(({ orderkey }) => orderkey),
    (order, orderkey) => docketOf(orderkey, order),
    move,
  );
