import type { GlobalVarService } from '#app';
import { inCents, type PaidEntry, type PosOptions } from '#records';

/** A terminal's payment is taken off the bill only once the terminal has given it back. */
export function canReverse(entry: PaidEntry, { onlinepay, refundIgnoreFeature }: { onlinepay: boolean; refundIgnoreFeature: boolean }) {
  const { payResponse, refundResponse, refunded, received } = entry;
  if (onlinepay) return false;
  if (entry.tip) return !payResponse;
  if (!payResponse?.eftPOSType || entry.fullRefunded || (refundIgnoreFeature && payResponse.result !== 'APPROVED')) return true;
  const isAllOf = (amount?: number | string) => refunded != null && inCents(refunded) === inCents(Number(amount));
  return refundResponse?.result === 'APPROVED' && (isAllOf(payResponse.baseAmount) || isAllOf(received));
}

/** The button that ends a paid bill, and the operation behind it. */
export interface EndButton {
  text: string;
  runs: 'done' | 'doneAndClear' | 'placeorder' | 'backOnlyButton';
}

export interface FinishingFacts {
  allpaid: boolean;
  paidbefore: boolean;
  POSTYPE: GlobalVarService['POSTYPE'];
  POS_options: PosOptions;
  docket: { orderkey?: string };
  gv: Pick<GlobalVarService, 'billid' | 'directCheckout' | 'saveDocketAndBillWhenAllPaid'>;
}

export function finishingOf({ allpaid, paidbefore, POSTYPE, POS_options, docket, gv }: FinishingFacts): EndButton | undefined {
  if (!allpaid) return undefined;
  if (gv.saveDocketAndBillWhenAllPaid) return { text: 'Done & Back', runs: 'backOnlyButton' };
  const { doneAndProcessdone, finaliseCheckout } = POS_options;
  if (!gv.billid && (gv.directCheckout || (POSTYPE === 'prepay' && !docket.orderkey)))
    return { text: paidbefore ? 'Payment Update' : doneAndProcessdone ? 'Place Order & Clear' : 'Place Order', runs: 'placeorder' };
  if (POSTYPE !== 'prepay' && (doneAndProcessdone || finaliseCheckout)) return { text: 'Done & Clear', runs: 'doneAndClear' };
  return { text: 'Done', runs: 'done' };
}
