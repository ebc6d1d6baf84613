import { type PaidEntry, referenceOf, type RefundRecord, type SubBill } from '../bill';
import { isSettled, keptOf, overpaidOn, ROUNDING_CENTS, withPaidCheck, withTotals } from '../bills';
import { inCents, roundToCent, sumOf } from '../money';
import type { OrderInfo } from '../order';
import { paymentsOf } from './parts';

/** The tip that came with a payment. */
export function tipOf(paid: PaidEntry[], index: number): PaidEntry | undefined {
  const [entry, next] = paid.slice(index);
  return next?.tip && !entry.tip && next.type === entry.type && referenceOf(next) === referenceOf(entry) ? next : undefined;
}

/** What can still be given back of one entry. A Tyro terminal keeps the surcharge that it added by itself. */
export const refundableOf = (entry: PaidEntry) =>
  entry.fullRefunded ? 0 : Math.max(roundToCent(keptOf(entry) - (entry.tip ? 0 : Number(entry.payResponse?.surchargeAmount) || 0)), 0);

/** What an entry lacks, because its tip took in change that exceeds it. */
const lackOf = (entry: PaidEntry) => (entry.fullRefunded ? 0 : Math.min(keptOf(entry), 0));

export function fullRefundOf(paid: PaidEntry[], index: number) {
  const [entry, tip] = [paid[index], tipOf(paid, index)];
  return roundToCent(refundableOf(entry) + (tip ? refundableOf(tip) + lackOf(entry) : 0));
}

/** The payments that staff choose from; a tip that came with one is a part of it. */
export const refundChoices = (paid: PaidEntry[]) =>
  paid.flatMap((entry, index) => {
    if (entry.tip && entry.payResponse) return [];
    const tip = tipOf(paid, index);
    const amount = tip ? `$${roundToCent(entry.received + tip.received)} inc Tip` : `$${entry.received}`;
    return {
      text: `${entry.type}${entry.tip ? ' Tip' : ''} (${amount})${entry.refunded ? ` -$${entry.refunded} refunded` : ''}`,
      value: index,
    };
  });

export const refundKeysOn = (bills: SubBill[]) =>
  paymentsOf(bills).flatMap(({ refundRecord = [] }) => refundRecord.flatMap(({ refundKey }) => refundKey ?? []));

const joined = (reasons: (string | null | undefined)[]) => reasons.filter(Boolean).join(',');

export interface Refund {
  amount: number;
  /** What of it was too much when it was given back. */
  surplus?: number;
  record: RefundRecord;
  reason: string | null;
}

/** One of which only the functions' books tell, where it has this name. */
export function foundRefund({ type, payResponse }: PaidEntry, refundKey: string, amount: number): RefundRecord {
  const { eftPOSType, cardType, elidedPan } = payResponse ?? {};
  return { result: 'APPROVED', transactionAmount: amount, payType: type, eftPOSType, cardType, elidedPan, refundKey };
}

/** The key of a refund's record while nobody knows whether the money has gone back. Once it is booked under its own, that one holds. */
export const unsureKey = (refundKey = '') => `unsure-${refundKey}`;

export const unsureRefundsOf = ({ refundRecord = [] }: PaidEntry) =>
  refundRecord.filter(
    ({ refundKey, result }) => result === 'UNKNOWN' && !refundRecord.some(other => unsureKey(other.refundKey) === refundKey),
  );

/** It stands on the payment, and counts for nothing. */
export const withUnsureRefund = (bill: SubBill, index: number, record: RefundRecord): SubBill => ({
  ...bill,
  paid: bill.paid?.map((entry, at) => (at === index ? { ...entry, refundRecord: [record, ...(entry.refundRecord ?? [])] } : entry)),
});

/** The sub-bill with a refund booked on one of its entries. What is beyond the entry itself was its tip. */
export function withRefund(bill: SubBill, index: number, refund: Refund): SubBill {
  const { paid = [] } = bill;
  const [entry, tip] = [paid[index], tipOf(paid, index)];
  const own = Math.min(refund.amount, refundableOf(entry));
  const isFull = inCents(own) === inCents(refundableOf(entry));
  const others = withoutTender(bill, index);
  const othersPayAll = isSettled(others);
  // A tip pays nothing, so none of it was too much.
  const over = entry.tip ? 0 : overpaidOn(bill);
  // Coins seldom match what was paid too much.
  const isRounded = entry.type === 'Cash' && !!over && own !== over && Math.abs(inCents(own - over)) <= ROUNDING_CENTS;
  const isTooMuch = !entry.tip && isFull && othersPayAll;
  const surplus = isTooMuch || isRounded ? own : Math.min(own, Math.max(over, refund.surplus ?? 0));

  const refunded = refundedEntry(entry, refund, { own, surplus, isFull });
  const refundedTip = tip && isFull ? { ...tip, fullRefunded: true, refunded: roundToCent(tip.received + lackOf(entry)) } : tip;
  return withPaidCheck(
    withTotals({
      ...bill,
      ...(isRounded && { rounding: roundToCent(over - own) }),
      // Where the others pay for all, a card fee goes back with its payment.
      ...(!keptOf(refunded) && othersPayAll && { adjusttotal: others.adjusttotal }),
      paid: paid.map(other => (other === entry ? refunded : (other === tip && refundedTip) || other)),
    }),
  );
}

/** `own` is what of the refund was the entry's, and `surplus` what of that had been paid too much. */
function refundedEntry(
  entry: PaidEntry,
  { amount, record, reason }: Refund,
  { own, surplus, isFull }: { own: number; surplus: number; isFull: boolean },
): PaidEntry {
  const booked = { ...record, appliedrefund: true, ...(reason && { reason }) };
  // The tip is counted in, unless that would hide something that was kept.
  const refunded = roundToCent((entry.refunded ?? 0) + (inCents(own) === inCents(keptOf(entry)) ? amount : own));
  return {
    ...entry,
    refunded,
    ...(surplus && { refundedSurplus: roundToCent((entry.refundedSurplus ?? 0) + surplus) }),
    refundResponse: booked,
    refundRecord: [booked, ...(entry.refundRecord ?? [])],
    ...(isFull && { fullRefunded: true }),
    ...(reason && { refundReason: joined([entry.refundReason, reason]) }),
    ...(record.cashinoutRef && { cashinoutRef: record.cashinoutRef }),
    ...(entry.type === 'GiftCard' && { refund: true }),
    ...(entry.payResponse?.eftPOSType && { payResponse: { ...entry.payResponse, refundAmount: refunded } }),
  };
}

/** What of a refund is too much on the sub-bill as it is now. */
export function surplusOf(bill: SubBill, index: number, refund: Refund) {
  const [before, after] = [bill, withRefund(bill, index, refund)].map(({ paid }) => paid![index].refundedSurplus ?? 0);
  return roundToCent(after - before);
}

/** The sub-bill as if a payment had never been made: its tip, card fee, rounding and refunds go with it. */
export function withoutTender(bill: SubBill, index: number): SubBill {
  const { paid = [], rounding, ...rest } = bill;
  const [entry, tip] = [paid[index], tipOf(paid, index)];
  const others = paid.filter(other => other !== entry && other !== tip);
  return withPaidCheck(
    withTotals({
      ...rest,
      ...(others.length > 0 && { paid: others }),
      ...(rounding !== undefined && !entry.rounding && { rounding }),
      ...(rest.adjusttotal && { adjusttotal: rest.adjusttotal.filter(({ key }) => !key || !entry.adjustkey?.includes(key)) }),
    }),
  );
}

export function withoutTenders(bill: SubBill, areOff: (entry: PaidEntry) => boolean): SubBill {
  const index = bill.paid?.findIndex(areOff) ?? -1;
  return index < 0 ? bill : withoutTenders(withoutTender(bill, index), areOff);
}

type RefundFields = Pick<OrderInfo, 'refundamount' | 'refundcount' | 'refundreason' | 'refunded'>;

/** Written in place of figures that the orders may have already. */
export const NO_REFUNDS: RefundFields = { refundcount: 0, refundamount: 0, refundreason: '', refunded: false };

/** What the orders of these sub-bills tell of refunds. Money that was given back beyond the bill was no part of them. */
export function refundFigures(info: RefundFields, bills: SubBill[]): RefundFields {
  const entries = paymentsOf(bills);
  const refundcount = sumOf(
    entries,
    ({ refundRecord, refunded, tip }) => refundRecord?.filter(({ result }) => result !== 'UNKNOWN').length ?? Number(!!refunded && !tip),
  );
  if (!refundcount && info.refundcount == null) return {};
  const tipsBack = sumOf(entries, entry => (entry.tip && entry.refunded) || 0);
  const refundamount = roundToCent(sumOf(bills, bill => bill.refundedFromTotal ?? 0) + tipsBack);
  const refunded = refundamount > 0 && inCents(sumOf(bills, bill => bill.total)) <= ROUNDING_CENTS;
  const refundreason = joined(entries.map(entry => entry.refundReason));
  return { refundcount, refundamount, refundreason, ...((refunded || info.refunded) && { refunded }) };
}
