import { checksPath, docIn, HOUR_MS, tenderPath, toDate } from '#records';
import { billOfTender, type TakenTender, unplacedText } from '#records/tenders';
import type { Transaction } from '../../documents';
import type { Resources } from '../../function';
import { tellStaff } from './checks';
import { takenOn } from './reading';

/** An order is placed as soon as it is paid, unless its till goes down. */
const PLACED_WITHIN_MS = HOUR_MS;
/** Once. Of an order that was to be placed when it was paid, staff are told. Its till may still do that, so the money stays free for a day. */
export function noteUnplaced(transaction: Transaction, shopkey: string, tender: TakenTender, now: Date, isTold: boolean) {
  const { id, takenAt, unplaced } = tender;
  if (unplaced || Number(now) - Number(toDate(takenAt)) < PLACED_WITHIN_MS) return;
  transaction.update(tenderPath(shopkey, id), { unplaced: now });
  const taken = takenOn(billOfTender(tender));
  if (taken && isTold) tellStaff(transaction, shopkey, `unplaced-${id}`, unplacedText(taken));
}

/** The order was placed after all, or its till has given the money back. */
export async function dropUnplaced(shopkey: string, { id, unplaced, bill }: TakenTender, { documents }: Resources) {
  if (unplaced && bill != null) await documents.delete(docIn(checksPath(shopkey), `unplaced-${id}`));
}
