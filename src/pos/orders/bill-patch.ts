import type { Database } from '#platform';
import { type Bill, type BillDocket, billPath } from '#records';
import { billsOfOrders, ordersOn } from '#records/bills';

/**
 * Makes the bills of an order follow it, to another table for instance. Only their docket is written, so a payment that is
 * stored meanwhile stays. Without a connection it waits for one. A bill that only holds money for the order is that of others.
 */
export async function changeBillDockets(
  db: Database,
  shopkey: string,
  orderkey: string,
  change: (docket: BillDocket, bill: Bill) => BillDocket,
) {
  await db.delivered();
  const bills = await db.list(billsOfOrders(shopkey, [orderkey]));
  for (const { id } of bills)
    await db.transaction(async transaction => {
      const bill = await transaction.get(billPath(id));
      const [docket, ...others] = bill?.tbldata ?? [];
      if (bill && docket && ordersOn(bill).includes(orderkey))
        transaction.update(billPath(id), { tbldata: [change(docket, bill), ...others] });
    });
}
