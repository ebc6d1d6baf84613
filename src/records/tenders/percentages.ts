import type { BillAdjust, SubBill } from '../bill';
import { adjustShare, lineValue, subtotalOf, totalOf, withTotals } from '../bills';
import type { OrderLine } from '../cart';
import { isOfCategory, type MenuCategory } from '../menu-category';
import { roundToCent, sumOf } from '../money';
import { formerNames } from '../renamed';

/** Which lines a percentage on a whole sub-bill leaves out, by every name that their categories have had. */
export interface Exemptions {
  nodiscount: string[];
  nosurcharge: string[];
  /** Nothing on the docket bears surcharges, and so the order's own is taken of everything. */
  allExempt: boolean;
}

export function exemptionsOf(categories: MenuCategory[], docketLines: OrderLine[]): Exemptions {
  const names = categories.flatMap(category => [category.name, ...formerNames(category)]);
  const marked = (mark: 'nodiscount' | 'nosurcharge') => {
    const exempt = categories.filter(category => category[mark]).map(({ name }) => name);
    return names.filter(category => isOfCategory({ category }, exempt, categories));
  };
  const nosurcharge = marked('nosurcharge');
  return { nodiscount: marked('nodiscount'), nosurcharge, allExempt: !subtotalOf(outside(nosurcharge, docketLines)) };
}

const outside = (categories: string[], lines: OrderLine[]) => lines.filter(line => !categories.includes(line.category ?? ''));

type Terms = Omit<BillAdjust, 'amount'>;

/** What the terms come to on `base`, with their sign. A discount never takes more than `left`. */
export function amountOf({ title, type, rate }: Terms, base: number, left = base) {
  const size = roundToCent(Math.abs(Number(rate) || 0) * (type === '%' ? Math.max(base, 0) / 100 : 1));
  return title === 'discount' ? roundToCent(-Math.min(size, Math.max(left, 0))) : size;
}

/** Where dockets were ordered at different surcharges, each line bears that of its own. */
const bears = ({ surcharge }: OrderLine, { auto, ownLines, rate }: Terms) =>
  !auto || (surcharge === undefined ? !ownLines : surcharge === Number(rate));

export const withLineAdjust = (line: OrderLine, terms: Terms): OrderLine => ({
  ...line,
  adjust: [...(line.adjust ?? []), { ...terms, amount: amountOf(terms, lineValue(line)) }],
});

/** The terms of a whole sub-bill, on each of its lines that bears them. */
export const onLines = (bill: SubBill, terms: Terms[], { nodiscount, nosurcharge }: Exemptions): SubBill => ({
  ...bill,
  item: bill.item.map(line =>
    terms
      .filter(({ title }) => outside(title === 'discount' ? nodiscount : nosurcharge, [line]).length)
      .reduce<OrderLine>(withLineAdjust, line),
  ),
});

/** What guests leave on a dish costs no more on a Sunday. */
const tipsOn = (lines: OrderLine[]) => sumOf(lines, ({ adjust }) => sumOf(adjust, ({ title, amount }) => (title === 'tip' ? amount : 0)));

/** What the terms come to when they follow the adjustments that the sub-bill has. */
export function amountOn(bill: SubBill, terms: Terms, exemptions: Exemptions) {
  const total = totalOf(bill);
  const exempt = terms.title === 'discount' ? exemptions.nodiscount : terms.auto && exemptions.allExempt ? [] : exemptions.nosurcharge;
  const bearing = outside(exempt, bill.item).filter(line => bears(line, terms));
  const tips = terms.auto ? tipsOn(bearing) : 0;
  if (bearing.length === bill.item.length && !tips) return amountOf(terms, total);

  // A share lists all the lines of the bill that was split, and owes only a part of each.
  const subtotal = subtotalOf(bill.item);
  const part = subtotal ? (subtotal - (bill.carryout ?? 0)) / subtotal / (bill.splitby || 1) : 0;
  const precedes = ({ title }: BillAdjust) => !terms.auto && title === (terms.title === 'discount' ? 'discount' : 'addlcharge');
  const alike = (bill.adjusttotal ?? []).filter(precedes);
  const base = alike.reduce((sum, adjust) => sum + adjustShare(adjust, bill), (subtotalOf(bearing) - tips) * part);
  return amountOf(terms, base, total);
}

export const withAdjust = (bill: SubBill, adjust: BillAdjust) =>
  withTotals({ ...bill, adjusttotal: [...(bill.adjusttotal ?? []), adjust] });

export const isChargedFee = (bill: SubBill, { key }: BillAdjust) => !!key && !!bill.paid?.some(entry => entry.adjustkey?.includes(key));

/** The sub-bill after its lines have changed: its adjustments are taken again, in their order. Card fees that were charged stay. */
export function repriced(bill: SubBill, exemptions: Exemptions, keeps?: (adjust: BillAdjust) => unknown): SubBill {
  if (!bill.adjusttotal) return withTotals(bill);
  let taken: SubBill = { ...bill, adjusttotal: [], paid: undefined };
  for (const adjust of bill.adjusttotal) {
    const stays = adjust.inherit === 'yes' || isChargedFee(bill, adjust) || !!keeps?.(adjust);
    taken = withAdjust(taken, stays ? adjust : { ...adjust, amount: amountOn(taken, adjust, exemptions) });
  }
  return withTotals({ ...bill, adjusttotal: taken.adjusttotal });
}

function surchargeAt(rate: number): BillAdjust {
  return { title: 'addlcharge', name: 'Surcharge', rate, type: '%', amount: 0, inherit: '', auto: true };
}

/** A sub-bill of these lines and nothing else but the order's own surcharge, in percent, and those of lines that have another. */
export function newSubBill(lines: OrderLine[], surcharge: number | null | undefined, exemptions: Exemptions): SubBill {
  const own = Number(surcharge) || 0;
  const others = new Set(lines.flatMap(line => (line.surcharge !== own && line.surcharge) || []));
  const adjusttotal = [...(own ? [surchargeAt(own)] : []), ...[...others].map(rate => ({ ...surchargeAt(rate), ownLines: true }))];
  return repriced({ item: lines, subtotal: 0, total: 0, ...(adjusttotal.length && { adjusttotal }) }, exemptions);
}

/** A surcharge that came with the order has no key. */
export const isSameTerm = (one: BillAdjust, other: BillAdjust) =>
  one.key === other.key && one.name === other.name && (!one.auto || Number(one.rate) === Number(other.rate));

/** What is left of the whole once the shares have borne their part of its lines and of its adjustments. */
export function lessShares(whole: SubBill, shares: SubBill[]): SubBill {
  const added = (amountOf: (share: SubBill) => number) => shares.reduce((sum, share) => sum + amountOf(share), 0);
  const borne = (adjust: BillAdjust) =>
    added(share => {
      const same = share.adjusttotal?.find(own => own.inherit === 'yes' && isSameTerm(own, adjust));
      return same ? adjustShare(same, share) : 0;
    });
  return withTotals({
    ...whole,
    carryout: roundToCent(added(share => (subtotalOf(share.item) - (share.carryout ?? 0)) / (share.splitby || 1))),
    ...(whole.adjusttotal && {
      adjusttotal: whole.adjusttotal.map(adjust => ({ ...adjust, inherit: 'yes', amount: roundToCent(adjust.amount - borne(adjust)) })),
    }),
  });
}
