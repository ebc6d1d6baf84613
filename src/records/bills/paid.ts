import type { PaidEntry, SubBill } from '../bill';
import { cashinoutPath } from '../cash-drawer';
import { inCents, roundToCent, sumOf } from '../money';
import { docIn } from '../paths';

/** Cash is rounded to five cents, so this many may be missing from a bill that is paid. */
export const ROUNDING_CENTS = 2;

/** What is left of a tender after change and refunds. Older bills hold some amounts as text. */
export function keptOf({ received, refunded, change }: PaidEntry) {
  const kept = roundToCent((Number(received) || 0) - (Number(refunded) || 0) - (Number(change) || 0));
  // The change itself may exceed a small tender, when that brought a cash discount.
  return refunded ? Math.max(kept, 0) : kept;
}

/** What a tender pays of the bill; a tip pays nothing. */
export const netOf = (entry: PaidEntry) => (entry.tip ? 0 : keptOf(entry));

export const paidOn = (bill: SubBill) => sumOf(bill.paid, netOf);

export const dueOn = (bill: SubBill) => roundToCent(bill.total - paidOn(bill));

/** Guests who split their bill are each rounded, which adds up where another till has it as one. */
const roundingCentsOn = ({ paid = [] }: SubBill) => ROUNDING_CENTS * Math.max(1, paid.filter(entry => entry.rounding).length);

/**
 * What has been paid beyond the total, as when it fell after a payment. Refunds make up for it; cash rounding does not count. What a voucher is
 * worth beyond the total is lost, or whoever has a dish cancelled would get cash for it.
 */
export function overpaidOn(bill: SubBill) {
  const money = sumOf(bill.paid, entry => (entry.type === 'Voucher' ? 0 : netOf(entry)));
  const over = Math.min(roundToCent(-dueOn(bill) - (bill.refundedFromTotal ?? 0)), money);
  return inCents(over) > roundingCentsOn(bill) ? over : 0;
}

const tipsOn = (bill: SubBill) => sumOf(bill.paid, entry => (entry.tip && !entry.fullRefunded ? keptOf(entry) : 0));

/** Even a sub-bill of nothing is open until somebody has tendered. */
export const isSettled = (bill: SubBill) => !!bill.paid && inCents(dueOn(bill)) <= roundingCentsOn(bill);

/** The sub-bill with `paidonbill`, `paydone` and `tiptotal` brought up to date. */
export function withPaidCheck(bill: SubBill): SubBill {
  const tiptotal = tipsOn(bill);
  const over = roundToCent(-dueOn(bill));
  const isInCoins = !!over && !!bill.paid?.some(({ type, fullRefunded }) => type === 'Cash' && !fullRefunded);
  return {
    ...bill,
    // Two tills may both have rounded, a card may have paid the cents after all, or a discount was given back in coins.
    ...((bill.rounding || isInCoins) && Math.abs(inCents(over)) <= roundingCentsOn(bill) && { rounding: over }),
    paydone: isSettled(bill),
    ...((bill.paid || bill.paidonbill) && { paidonbill: paidOn(bill) }),
    ...((tiptotal || bill.tiptotal) && { tiptotal }),
  };
}

/** The sub-bill with more tenders, checked. */
export const withTenders = (bill: SubBill, ...entries: PaidEntry[]) => withPaidCheck({ ...bill, paid: [...(bill.paid ?? []), ...entries] });

const cashOutsOn = (bills: SubBill[]) =>
  bills
    .flatMap(({ paid }) => paid ?? [])
    .flatMap(entry => [entry, ...(entry.refundRecord ?? [])])
    .flatMap(({ cashinoutRef }) => cashinoutRef ?? []);

/**
 * A cash refund leaves a record in the cash list, so that the drawer adds up. It goes with the payment that was refunded: when that is taken
 * off, or when the bill is voided or deleted, or ends with its order.
 */
export function cashOutsGone(shopkey: string, before: SubBill[] = [], after: SubBill[] = []) {
  const kept = cashOutsOn(after);
  return [...new Set(cashOutsOn(before))].filter(id => !kept.includes(id)).map(id => docIn(cashinoutPath(shopkey), id));
}

/** Money has been taken that was not given back. */
export const holdsPayments = (bills: SubBill[]) => bills.some(bill => bill.paid?.some(entry => !entry.fullRefunded));
