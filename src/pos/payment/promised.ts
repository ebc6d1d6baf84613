import type { PaidEntry, SubBill } from '#records';
import { promisedBy, tendersOn } from '#records/tenders';
import type { FreeTenders } from './free-tenders';

/** What gift cards and vouchers are yet to pay on the shop's other unfinished bills. */
export function promisedElsewhere(free: FreeTenders, own: SubBill[]): PaidEntry[] {
  const known = tendersOn(own);
  return promisedBy(
    free.all.filter(({ id }) => !known.has(id)),
    new Date(),
  );
}
