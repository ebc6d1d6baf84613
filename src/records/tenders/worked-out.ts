import type { BillDocket, PaidEntry, SubBill } from '../bill';
import { dueOn, isSettled, keptOf, overpaidOn, ROUNDING_CENTS, withPaidCheck, withTotals } from '../bills';
import { inCents, roundToCent, sumOf } from '../money';
import { type Stamp, toDate } from '../stamp';
import type { Tender, TenderRefund } from '../tender';
import { type Exemptions, isChargedFee } from './percentages';
import { fullRefundOf, tipOf, withoutTender, withRefund } from './refund';
import { type EarlierBill, rebuiltBill, restoredBill, withPaymentsOf } from './restore';

export type TakenTender = Tender & { id: string };

/** What the server has yet to date comes last. */
const timeOf = (at: Stamp | null) => (at ? Number(toDate(at)) : Infinity);

const refundsOf = ({ refunds = {} }: Tender) =>
  Object.entries(refunds)
    .map(([key, refund]): TenderRefund & { key: string } => ({ ...refund, key }))
    .toSorted((one, other) => timeOf(one.at) - timeOf(other.at));

/** Of a refund and a reversal that missed each other, the one that arrived first holds. */
export const isOff = (tender: Tender) =>
  !!tender.off && refundsOf(tender).every(({ key, at }) => tender.off!.knew.includes(key) || timeOf(at) > timeOf(tender.off!.at));

/** Its entries as they stand on a bill, before refunds. */
export function entriesOf({ id, entries, change = {}, tips = {} }: TakenTender): PaidEntry[] {
  const left = sumOf(Object.values(tips), amount => amount);
  const given = sumOf(Object.values(change), amount => amount) - left;
  return entries.map((entry, at) => {
    if (at || !(given || left)) return { ...entry, tender: id };
    const { change: before = 0, ...rest } = entry;
    const now = roundToCent(before + given);
    return { ...rest, received: roundToCent(entry.received - left), ...(now && { change: now }), tender: id };
  });
}

function withTaken(bill: SubBill, tenders: TakenTender[]): SubBill {
  const parts = tenders.map((tender): SubBill => ({
    item: [],
    subtotal: 0,
    total: 0,
    paid: entriesOf(tender),
    adjusttotal: tender.fees,
    rounding: sumOf(tender.entries, entry => entry.rounding ?? 0),
  }));
  return withPaidCheck(withPaymentsOf(parts, bill));
}

/** Its lines, prices and splits. Of its payments, only those stay that have no document of their own. */
function bare(bill: SubBill): SubBill {
  const { paid, paidonbill: _paid, paydone: _done, tiptotal: _tips, rounding: _rounding, ...priced } = bill;
  const older = paid?.filter(entry => !entry.tender);
  const taken = { ...bill, paid: paid?.filter(entry => entry.tender) };
  const rounding = sumOf(older, entry => entry.rounding ?? 0);
  return withTotals({
    ...priced,
    ...(older?.length && { paid: older }),
    ...(rounding && { rounding }),
    ...(bill.adjusttotal && { adjusttotal: bill.adjusttotal.filter(adjust => !isChargedFee(taken, adjust)) }),
  });
}

const idsOn = ({ paid = [] }: SubBill) => new Set(paid.flatMap(({ tender }) => tender ?? []));

/** With payments that were taken and refunds that were made since. A payment from a till that did not know of the latest split goes where money is owed. */
function withNews(parts: SubBill[], tenders: TakenTender[]): SubBill[] {
  let bills = parts;
  for (const tender of tenders.filter(({ id }) => !parts.some(bill => idsOn(bill).has(id)))) {
    const own = bills.findIndex(({ key }) => !!key && key === tender.part);
    const open = bills.findIndex(bill => !isSettled(bill));
    const at = own >= 0 ? own : Math.max(open, 0);
    bills = bills.with(at, withTaken(bills[at], [tender]));
  }
  const refunds = tenders.flatMap(tender => refundsOf(tender).map(refund => ({ ...refund, id: tender.id })));
  for (const { id, key, amount, record } of refunds.toSorted((one, other) => timeOf(one.at) - timeOf(other.at))) {
    const { at, index } = placeOf(bills, id);
    const { paid = [] } = bills[at];
    // Two tills may have given it back without knowing of each other.
    const left = paid[index].refundRecord?.some(({ refundKey }) => refundKey === key) ? 0 : Math.min(amount, fullRefundOf(paid, index));
    const refund = { amount: left, record: { ...record, refundKey: key }, reason: record.reason ?? null };
    if (left) bills = bills.with(at, withRefund(bills[at], index, refund));
  }
  return bills;
}

/** The sub-bills with all that was taken and given back. A tender stays on its part. */
export function withMoney(parts: SubBill[], tenders: TakenTender[]): SubBill[] {
  const taken = tenders.filter(tender => !isOff(tender)).toSorted((one, other) => timeOf(one.takenAt) - timeOf(other.takenAt));
  const bills = parts.map(bill =>
    withTaken(
      bare(bill),
      [...idsOn(bill)].flatMap(id => taken.find(tender => tender.id === id) ?? []),
    ),
  );
  return withNews(bills, taken);
}

/** Where a tender stands, and its first entry there. */
export function placeOf(bills: SubBill[], id: string | undefined) {
  const at = bills.findIndex(bill => !!id && idsOn(bill).has(id));
  return { at, index: bills[at]?.paid!.findIndex(({ tender }) => tender === id) ?? -1 };
}

/** The sub-bills of a stored bill, with what has become of these payments since it was written. */
export function caughtUp(stored: SubBill[], tenders: TakenTender[]): SubBill[] {
  let bills = stored;
  const gone = tenders.filter(tender => {
    const { at, index } = placeOf(bills, tender.id);
    // Another till's refund was faster than the reversal.
    const refunds = bills[at]?.paid![index].refundRecord ?? [];
    const isGone = isOff(tender) && refunds.every(({ refundKey }) => !refundKey || tender.off!.knew.includes(refundKey));
    if (isGone && at >= 0) bills = bills.with(at, withoutTender(bills[at], index));
    return isGone;
  });
  return withNews(
    bills,
    tenders.filter(tender => !gone.includes(tender)),
  );
}

/** Older bills do not name their payments' tenders. They get ids of their places, the same on every till. */
export const named = (billKey: string, bills: SubBill[]): SubBill[] =>
  bills.map((bill, part) => {
    const idAt = (paid: PaidEntry[], at: number) => `${billKey}-${part}-${at && tipOf(paid, at - 1) ? at - 1 : at}`;
    return { ...bill, paid: bill.paid?.map((entry, at, paid) => ({ ...entry, tender: entry.tender ?? idAt(paid, at) })) };
  });

/** A tender that stands alone. */
export const billOfTender = (tender: TakenTender) => withMoney([{ item: [], subtotal: 0, total: 0 }], [tender])[0];

export const keptOn = (tender: TakenTender) => sumOf(billOfTender(tender).paid, keptOf);

/** The sub-bills of a docket: what staff have made of its prices and splits, with the money, and with what has been ordered since. */
export function workedOut(earlier: EarlierBill, tenders: TakenTender[], docket: BillDocket, exemptions: Exemptions): SubBill[] {
  const known = new Set(earlier.bills.flatMap(bill => [...idsOn(bill)]));
  const bills = withMoney(earlier.bills, tenders);
  const restored = restoredBill({ ...earlier, bills }, docket, exemptions);
  // Nobody is asked for what another guest has paid.
  const hasNews = bills.some(bill => [...idsOn(bill)].some(id => !known.has(id)));
  const isUneven = hasNews && restored.some(overpaidOn) && restored.some(part => inCents(dueOn(part)) > ROUNDING_CENTS);
  return isUneven ? rebuiltBill({ ...earlier, bills }, docket, exemptions, () => false) : restored;
}
