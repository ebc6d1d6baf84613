import type { Writes } from '#platform';
import { cashinoutPath, docIn, type SubBill } from '#records';
import { cashOutsOf } from '#records/bills';

/**
 * A cash refund leaves a record in the cash list, so that the drawer adds up. It goes with the payment that was refunded:
 * when the bill is voided or deleted, or written anew after a reset.
 */
export function droppedCashOuts(shopkey: string, before: SubBill[] = [], after: SubBill[] = []) {
  const kept = cashOutsOf(after);
  return [...new Set(cashOutsOf(before))].filter(id => !kept.includes(id)).map(id => docIn(cashinoutPath(shopkey), id));
}

export function dropCashOuts(writes: Writes, shopkey: string, before: SubBill[] | undefined, after?: SubBill[]) {
  for (const path of droppedCashOuts(shopkey, before, after)) writes.delete(path);
}
