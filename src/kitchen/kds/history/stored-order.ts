import { type Docket, docketOf } from '#pos/orders/display';
import { orderPath } from '#records';
import { tellFailure } from '#ui';
import type { KdsPage } from '../kds.page';

/** The order as it is stored now, or without a connection as the device knows it. Says so when there is neither. */
export async function storedOrder({ db, messages }: KdsPage, orderkey: string): Promise<Docket | undefined> {
  try {
    const order = await db.current(orderPath(orderkey));
    if (order) return docketOf(orderkey, order);
    tellFailure(messages, 'The order was not restored.', { code: 'not-found' });
  } catch (error) {
    tellFailure(messages, 'The order was not restored.', error);
  }
  return undefined;
}
