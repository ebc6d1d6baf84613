import type { Writes } from '#platform';
import { cashinoutPath, docIn, type SubBill } from '#records';
import { cashOutsGone } from '#records/bills';

/**
 * A cash refund leaves a record in the cash list, so that the drawer adds up. It goes with the payment that was refunded:
 * when the bill is voided or deleted, or ends with its order.
 */
export function dropCashOuts(writes: Writes, shopkey: string, before: SubBill[] = [], after: SubBill[] = []) {
  for (const id of cashOutsGone(before, after)) writes.delete(docIn(cashinoutPath(shopkey), id));
}
