// How the pay page words a bill.
import { type BillAdjust, inCents, joinWords, type PaidEntry, type RefundRecord, type SubBill } from '#records';
import { grandTotalOf, ROUNDING_CENTS } from '#records/bills';
import { type Exemptions, unsureRefundsOf } from '#records/tenders';
import { price, rateText, signed } from '#ui/amounts';

/** A tab has little room: "$.50". */
export const compact = (dollars: number) => price(dollars).replace('$0.', '$.');

/** "*" stands by discounts and "^" by surcharges that leave some of the sub-bill's lines out, and by the lines that they do count. */
export function marksOf({ item }: SubBill, { nodiscount, nosurcharge }: Exemptions) {
  const holds = (categories: string[]) => item.some(line => categories.includes(line.category ?? ''));
  const [hasNodiscount, hasNosurcharge] = [nodiscount, nosurcharge].map(holds);
  return { discount: hasNodiscount ? '*' : '', surcharge: hasNosurcharge ? '^' : '' };
}

export interface SumRow {
  label: string;
  amount: string;
  style?: 'total' | 'bold' | 'under' | 'unbooked';
  /** In small type after the label. */
  note?: string;
  /** The tender that the row stands for, by its place in `paid`. */
  tender?: number;
  /** The tender whose change the row shows. */
  changeOf?: PaidEntry;
}

function adjustLabel(adjust: BillAdjust, marks: ReturnType<typeof marksOf>) {
  const { title, name, amount, inherit } = adjust;
  if (inherit !== 'yes' && title === 'tip') return joinWords('Tip', name && name !== 'tip' && `(${name})`);
  if (inherit !== 'yes' && name === 'Processing fee') return 'Online payment fee';
  const detail = joinWords(name, rateText(adjust));
  if (name === 'Refund') return detail;
  const isCharge = amount > 0 || (amount === 0 && title === 'addlcharge');
  return isCharge ? joinWords('Surcharge', marks.surcharge, `(${detail})`) : joinWords('Discount', marks.discount, `(${detail})`);
}

/** From the subtotal to what is to be paid. */
export function totalRows(bill: SubBill, exemptions: Exemptions): SumRow[] {
  const { subtotal, total, adjusttotal, carryout, splitby, rounding, refundedFromTotal } = bill;
  const marks = marksOf(bill, exemptions);
  const adjustments = (inherited: boolean) =>
    (adjusttotal ?? [])
      .filter(({ inherit }) => (inherit === 'yes') === inherited)
      .map(adjust => ({ label: adjustLabel(adjust, marks), amount: signed(adjust.amount) }));
  const beforeRefunds: SumRow = { label: 'Total', amount: price(total + (refundedFromTotal ?? 0)), style: 'total' };
  return [
    { label: 'Sub total', amount: price(subtotal) },
    ...adjustments(true),
    ...(carryout ? [{ label: 'Pay at other bill', amount: price(-carryout) }] : []),
    ...(splitby ? [{ label: 'Split', amount: `÷ ${splitby}` }] : []),
    ...adjustments(false),
    ...(adjusttotal || carryout || splitby ? [beforeRefunds] : []),
    ...(rounding ? [{ label: 'Rounding', amount: signed(rounding) }] : []),
  ];
}

const lastDigits = (elidedPan?: string | null) => elidedPan && `xxxx${elidedPan.slice(-4)}`;

function tenderRow({ type, received, barcodeNumber, percentage, cardSurcharge, payResponse }: PaidEntry, tender: number): SumRow {
  const card = type === 'Card' && payResponse?.result === 'APPROVED' && payResponse;
  const label = joinWords(
    type,
    !!cardSurcharge && `+ ${cardSurcharge}% Card surcharge`,
    card && `(${lastDigits(card.elidedPan) || card.cardType || 'No card info'})`,
  );
  return { label, note: joinWords(barcodeNumber, !!percentage && `(${percentage}%)`), amount: price(received), tender };
}

const refundRow = (refund: RefundRecord, { received }: PaidEntry, allpaid: boolean): SumRow => ({
  label: `${refund.appliedrefund ? 'Refunded' : 'Reversed'} to ${lastDigits(refund.elidedPan) || refund.payType || 'the card'}`,
  amount: refund.transactionAmount ? price(-Math.min(Number(refund.transactionAmount), received)) : '',
  style: allpaid || refund.appliedrefund ? 'under' : 'unbooked',
});

const unsureRow = ({ transactionAmount }: RefundRecord): SumRow => ({
  label: 'Refund not certain',
  amount: price(-Number(transactionAmount)),
  style: 'unbooked',
});

/** The tenders with their refunds and change, then the tips. */
export function paymentRows({ paid = [], paidonbill = 0, tiptotal = 0 }: SubBill, allpaid: boolean): SumRow[] {
  const tenders: SumRow[] = [];
  const tips: SumRow[] = [];
  paid.forEach((entry, tender) => {
    const { tip, type, received, change, refundRecord = [], refunded, fullRefunded, payResponse } = entry;
    if (tip) {
      tips.push({ label: `Tip (${type})`, amount: price(received), tender });
      const label = `Refunded : ref ${payResponse ? 'above' : 'below'}`;
      if (fullRefunded && refunded) tips.push({ label, amount: price(-refunded), style: 'under' });
      return;
    }
    const refunds = refundRecord.filter(({ result }) => result === 'APPROVED');
    tenders.push(
      tenderRow(entry, tender),
      ...refunds.map(refund => refundRow(refund, entry, allpaid)),
      ...unsureRefundsOf(entry).map(unsureRow),
    );
    if (change) tenders.push({ label: 'Change', amount: price(change), style: 'under', changeOf: entry });
  });
  const sum: SumRow = { label: 'Paid Total', amount: price(paidonbill + tiptotal), style: 'bold' };
  return [...tenders, ...tips, ...(paid.length > 1 ? [sum] : [])];
}

/** How a paid sub-bill has ended. Of one that was refunded whole, the cash rounding is left. */
export function outcomeOf(bill: SubBill) {
  const refunded = bill.refundedFromTotal ?? 0;
  const isRefunded = !!refunded && inCents(bill.total) <= ROUNDING_CENTS;
  return { isRefunded, amount: isRefunded ? refunded : grandTotalOf(bill) };
}
