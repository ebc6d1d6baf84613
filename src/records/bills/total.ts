import type { BillAdjust, SubBill } from '../bill';
import type { OrderLine } from '../cart';
import { inCents, roundToCent, sumOf } from '../money';
import { netOf, ROUNDING_CENTS } from './paid';

/** A line as the bill counts it: with its own discounts and charges. */
export const lineValue = (line: OrderLine) =>
  line.canceled ? 0 : roundToCent((Number(line.total) || 0) + sumOf(line.adjust, one => one.amount));

export const subtotalOf = (lines: OrderLine[]) => sumOf(lines, lineValue);

/** What an adjustment adds to this sub-bill, not rounded: a share bears only its part of an inherited one. */
export const adjustShare = (adjust: BillAdjust, { splitby }: Pick<SubBill, 'splitby'>) =>
  adjust.inherit === 'yes' ? adjust.amount / (splitby || 1) : adjust.amount;

/** What a sub-bill came to before refunds. */
function chargedOn(bill: SubBill) {
  const ownPart = (subtotalOf(bill.item) - (bill.carryout ?? 0)) / (bill.splitby || 1);
  const adjusted = (bill.adjusttotal ?? []).reduce((sum, adjust) => sum + adjustShare(adjust, bill), ownPart);
  // A share of half a cent counts as one, and a discount takes it whole. That leaves nothing, not a cent for the guest.
  const isHalfACentOver = inCents(2 * adjusted) === -1;
  return isHalfACentOver ? 0 : roundToCent(adjusted);
}

/** What a sub-bill costs, without tips and cash rounding. No other function works this out. */
export function totalOf(bill: SubBill): number {
  const charged = chargedOn(bill);
  const [taken, kept] = [sumOf(bill.paid, entry => netOf({ ...entry, refunded: entry.refundedSurplus })), sumOf(bill.paid, netOf)];
  if (inCents(taken - charged) <= ROUNDING_CENTS) return roundToCent(charged - (taken - kept));
  // Too much was taken, as when two tills took the rest. Giving that back leaves the total as it is.
  return inCents(charged - kept) > ROUNDING_CENTS ? kept : charged;
}

/** The sub-bill with its totals brought up to date. Its adjustments keep their amounts. */
export function withTotals(bill: SubBill): SubBill {
  const total = totalOf(bill);
  const refundedFromTotal = roundToCent(chargedOn(bill) - total) || undefined;
  return { ...bill, subtotal: subtotalOf(bill.item), total, refundedFromTotal };
}

/** What the guest parts with: the total with cash rounding and tips. */
export const grandTotalOf = (bill: SubBill) => roundToCent(bill.total + (bill.rounding ?? 0) + (bill.tiptotal ?? 0));
