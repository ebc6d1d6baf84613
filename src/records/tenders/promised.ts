import type { PaidEntry } from '../bill';
import { HOUR_MS } from '../durations';
import { toDate } from '../stamp';
import { paymentsOf } from './parts';
import { billOfTender, type TakenTender } from './worked-out';

/** A bill that was left open for longer was forgotten, and keeps no guest from their card. */
const UNFINISHED_FOR_MS = 12 * HOUR_MS;

/**
 * The payments of free tenders whose bills may yet be completed. Gift cards and vouchers are charged only then, and a guest may have paid their
 * part with one and left while the others of that table still sit.
 */
export const promisedBy = (free: TakenTender[], now: Date): PaidEntry[] =>
  paymentsOf(free.filter(({ takenAt }) => Math.abs(now.getTime() - Number(toDate(takenAt))) < UNFINISHED_FOR_MS).map(billOfTender));
