import { checksPath, DAY_MS, docIn, HOUR_MS, tenderPath, toDate } from '#records';
import { billOfTender, type TakenTender, unplacedText } from '#records/tenders';
import { deleteField, type Transaction } from '../../documents';
import type { Resources } from '../../function';
import { tellStaff } from './checks';
import { takenOn } from './reading';

/** An order is placed as soon as it is paid, unless its till goes down. */
const PLACED_WITHIN_MS = HOUR_MS;
/** A till that was switched off with the order in its queue is back by then. */
const GIVEN_UP_MS = 30 * DAY_MS;

/** Once, of an order that was to be placed when it was paid. Its till may still do that, so the money stays free for a month. */
export function tellUnplaced(transaction: Transaction, shopkey: string, tender: TakenTender, now: Date) {
  const { id, takenAt, unplaced } = tender;
  if (Number(now) - Number(toDate(unplaced ?? takenAt)) < (unplaced ? GIVEN_UP_MS : PLACED_WITHIN_MS)) return;
  transaction.update(tenderPath(shopkey, id), unplaced ? { bill: deleteField() } : { unplaced: now });
  const taken = takenOn(billOfTender(tender));
  if (taken && !unplaced) tellStaff(transaction, shopkey, `unplaced-${id}`, unplacedText(taken));
}

/** The order was placed after all, or its till has given the money back. */
export async function dropUnplaced(shopkey: string, { id, unplaced, bill }: TakenTender, { documents }: Resources) {
  if (unplaced && bill != null) await documents.delete(docIn(checksPath(shopkey), `unplaced-${id}`));
}
