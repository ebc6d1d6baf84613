import { type Database, isUnreachable, unlessSilent } from '#platform';
import { type Docket, docketOf } from '#pos/orders';
import { orderPath } from '#records';
import type { OrderFields } from '#records/confirm';
import type { Move } from './move-rules';

export interface Moved {
  /** As it stood before the move; missing when it has been deleted. */
  order?: Docket;
  /** What was written; missing when the move no longer applied. */
  fields?: OrderFields;
}

/**
 * Decides on the order as it is stored, so that of two devices that press the same button one moves it, and none undoes a
 * cancellation. Without the server it decides on `docket` and queues the write. Fails when the write is refused.
 */
export async function storeMove(db: Database, docket: Docket, move: Move): Promise<Moved> {
  const onServer = db.offline || docket.pending ? undefined : await moveOnServer(db, docket.orderkey, move);
  if (onServer) return onServer;
  const fields = move(docket);
  if (fields) await db.update(orderPath(docket.orderkey), fields);
  return { order: docket, fields };
}

/** Nothing when the server is away or silent. */
async function moveOnServer(db: Database, orderkey: string, move: Move): Promise<Moved | undefined> {
  let isAwaited = true;
  const inTransaction = () =>
    db.transaction(async transaction => {
      const stored = await transaction.get(orderPath(orderkey));
      const order = stored && docketOf(orderkey, stored);
      const fields = order && isAwaited ? move(order) : undefined;
      if (fields) transaction.update(orderPath(orderkey), fields);
      return { order, fields };
    });
  try {
    // A transaction does not see this device's queued writes.
    return await unlessSilent(db.delivered().then(inTransaction));
  } catch (error) {
    if (isUnreachable(error)) return undefined;
    throw error;
  } finally {
    isAwaited = false;
  }
}
