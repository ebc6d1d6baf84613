import type { BillAdjust, SubBill } from '../bill';
import type { OrderLine } from '../cart';
import { roundToCent, sumOf } from '../money';

/** A line as the bill counts it: with its own discounts and charges. */
export const lineValue = (line: OrderLine) =>
  line.canceled ? 0 : roundToCent((Number(line.total) || 0) + sumOf(line.adjust, one => one.amount));

export const subtotalOf = (lines: OrderLine[]) => sumOf(lines, lineValue);

/** What an adjustment adds to this sub-bill, not rounded: a share bears only its part of an inherited one. */
export const adjustShare = (adjust: BillAdjust, { splitby }: Pick<SubBill, 'splitby'>) =>
  adjust.inherit === 'yes' ? adjust.amount / (splitby || 1) : adjust.amount;

/** What a sub-bill costs, without tips and cash rounding. No other function works this out. */
export function totalOf(bill: Omit<SubBill, 'total' | 'subtotal'>): number {
  const ownPart = (subtotalOf(bill.item) - (bill.carryout ?? 0)) / (bill.splitby || 1);
  const adjusted = (bill.adjusttotal ?? []).reduce((sum, adjust) => sum + adjustShare(adjust, bill), ownPart);
  return roundToCent(roundToCent(adjusted) - (bill.refundedFromTotal ?? 0));
}

/** The sub-bill with `subtotal` and `total` brought up to date. Its adjustments keep their amounts. */
export const withTotals = (bill: SubBill): SubBill => ({ ...bill, subtotal: subtotalOf(bill.item), total: totalOf(bill) });

/** What the guest parts with: the total with cash rounding and tips. */
export const grandTotalOf = (bill: SubBill) => roundToCent(bill.total + (bill.rounding ?? 0) + (bill.tiptotal ?? 0));
