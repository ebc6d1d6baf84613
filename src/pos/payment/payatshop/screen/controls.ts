// When a control of the pay page is offered.
import type { GlobalVarService } from '#app';
import { inCents, type PaidEntry } from '#records';
import type { PayatshopPage } from '../payatshop.page';
import { isShare, sharesItsLines } from '../rules/split';

type Page = PayatshopPage;

const isSplitEvenly = (page: Page) => isShare(page.splitbill[0]);

const isMarking = (page: Page) => page.showadjust || page.splitmode;

export const canMark = (page: Page) => isMarking(page) && !isSplitEvenly(page) && !sharesItsLines(page.bill);

export const offersSeparate = (page: Page) => page.splitselected === 1 && !isSplitEvenly(page);

export const canSeparate = (page: Page) => offersSeparate(page) && !page.bill.paid?.length && page.bill.item.length > 1;

export const canMoveBack = (page: Page) =>
  page.splitselected > 1 && !page.showadjust && !isSplitEvenly(page) && !sharesItsLines(page.bill) && !page.bill.paid;

/** Lines of more than one unit can be cut. */
export const canDivideLines = ({ bill, splitmode }: Page) =>
  !bill.paydone && !sharesItsLines(bill) && (splitmode || bill.item.length === 1);

const canAddLines = ({ bill }: Page) => !bill.paydone && !sharesItsLines(bill);

export const offersPlates = (page: Page) => !!page.shop.plateitem && canAddLines(page);

export const offersExtraCharge = (page: Page) => canAddLines(page) && !page.bill.adjusttotal?.length && !page.platePanelOpened;

export const canRemoveCharges = (page: Page) => page.splitbill.length === 1 && canAddLines(page) && !isMarking(page);

export const offersDrawer = (page: Page) => page.printStatus && !!page.shop.showcashdrawer;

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
export interface Finishing {
  text: string;
  runs: 'done' | 'doneAndClear' | 'placeorder' | 'backOnlyButton';
}

export type FinishingFacts = Pick<Page, 'allpaid' | 'paidbefore' | 'POSTYPE' | 'POS_options'> & {
  docket: { orderkey?: string };
  gv: Pick<GlobalVarService, 'billid' | 'directCheckout' | 'saveDocketAndBillWhenAllPaid'>;
};

export function finishingOf({ allpaid, paidbefore, POSTYPE, POS_options, docket, gv }: FinishingFacts): Finishing | undefined {
  if (!allpaid) return undefined;
  if (gv.saveDocketAndBillWhenAllPaid) return { text: 'Done & Back', runs: 'backOnlyButton' };
  const { doneAndProcessdone, finaliseCheckout } = POS_options;
  if (!gv.billid && (gv.directCheckout || (POSTYPE === 'prepay' && !docket.orderkey)))
    return { text: paidbefore ? 'Payment Update' : doneAndProcessdone ? 'Place Order & Clear' : 'Place Order', runs: 'placeorder' };
  if (POSTYPE !== 'prepay' && (doneAndProcessdone || finaliseCheckout)) return { text: 'Done & Clear', runs: 'doneAndClear' };
  return { text: 'Done', runs: 'done' };
}
