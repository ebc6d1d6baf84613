import { HOUR_MS, type PaidEntry, type SubBill, toDate } from '#records';
import { billOfTender, paymentsOf, tendersOn } from '#records/tenders';
import type { FreeTenders } from './free-tenders';

/** A bill that was left open for longer was forgotten, and keeps no guest from their card. */
const UNFINISHED_FOR_MS = 12 * HOUR_MS;

/**
 * The payments on other unfinished bills. Gift cards and vouchers are charged only when a bill is completed, and a guest may have paid their part
 * with one and left while the others of that table still sit.
 */
export function promisedElsewhere(free: FreeTenders, own: SubBill[]): PaidEntry[] {
  const known = tendersOn(own);
  const others = free.all.filter(({ id, takenAt }) => !known.has(id) && Date.now() - Number(toDate(takenAt)) < UNFINISHED_FOR_MS);
  return paymentsOf(others.map(billOfTender));
}
