import type { Transaction } from '#platform';
import { type Order, orderPath, randomKey } from '#records';
import type { OrderFields } from '#records/confirm';

export interface Decided<O extends Order> {
  /** As it stood before; missing when it has been deleted. */
  order?: O;
  /** What was written; missing when there was nothing to do any more. */
  fields?: OrderFields;
}

/**
 * The work of a transaction that moves orders on from where they are stored. The SDK runs it again when only the answer was
 * lost. Without `moveId` this device would then think that another one has moved them, and tell neither guest nor kitchen.
 */
export function deciding<O extends Order>(
  orderkeys: string[],
  read: (order: Order, orderkey: string) => O,
  move: (order: O) => OrderFields | undefined,
): (transaction: Transaction) => Promise<Decided<O>[]> {
  const moveId = randomKey();
  let decided: Decided<O>[] = [];
  return async transaction => {
    const stored = await Promise.all(orderkeys.map(orderkey => transaction.get(orderPath(orderkey))));
    if (stored.some(order => order?.moveId === moveId)) return decided;
    decided = stored.map((data, at) => {
      const order = data && read(data, orderkeys[at]);
      return { order, fields: order && move(order) };
    });
    for (const [at, { fields }] of decided.entries()) if (fields) transaction.update(orderPath(orderkeys[at]), { ...fields, moveId });
    return decided;
  };
}
