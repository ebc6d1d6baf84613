import { type Database, Turns, type Writes } from '#platform';
import { assumedBy, type Decided, deciding, type Docket, docketOf } from '#pos/orders';
import { orderPath } from '#records';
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

const decide = (dockets: Docket[], move: Move) =>
  deciding(
    dockets.map(({ orderkey }) => orderkey),
    (order, orderkey) => docketOf(orderkey, order),
    move,
  );
