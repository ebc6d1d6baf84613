// The money on a bill. One that is unfinished is made anew of its tenders whenever these change (`workedOut`). A stored one stays as the guests
// have seen it, and takes in only what has become of its payments since (`caughtUp`).
import type { BillDocket, PaidEntry, SubBill, TenderType } from '../bill';
import { dueOn, isSettled, overpaidOn, ROUNDING_CENTS, withPaidCheck } from '../bills';
import { inCents, roundToCent, sumOf } from '../money';
import { type Stamp, toDate } from '../stamp';
import type { Tender } from '../tender';
import { paymentsOf, tendersOn } from './parts';
import type { Exemptions } from './percentages';
import { fullRefundOf, tipOf, withoutTenders, withRefund } from './refund';
import { type EarlierBill, rebuiltBill, restoredBill, withPaymentsOf } from './restore';

export type TakenTender = Tender & { id: string };

const NOTHING: SubBill = { item: [], subtotal: 0, total: 0 };

/** What the server has yet to date comes last. */
const timeOf = (at: Stamp | null) => (at ? Number(toDate(at)) : Infinity);

/** Of a refund and a reversal that missed each other, the one that arrived first holds. */
export const isOff = ({ off, refunds = {} }: Tender) =>
  !!off && Object.entries(refunds).every(([key, { at }]) => off.knew.includes(key) || timeOf(at) > timeOf(off.at));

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
  const paid = tenders.flatMap(entriesOf);
  const adjusttotal = tenders.flatMap(({ fees = [] }) => fees);
  const taken: SubBill = { ...NOTHING, paid, adjusttotal, rounding: sumOf(paid, entry => entry.rounding ?? 0) };
  return withPaidCheck(withPaymentsOf([taken], bill));
}

/** With payments that were taken and refunds that were made since. A payment from a till that did not know of the latest split goes where money is owed. */
function withNews(parts: SubBill[], tenders: TakenTender[]): SubBill[] {
  let bills = parts;
  const known = tendersOn(parts);
  for (const tender of tenders.filter(({ id }) => !known.has(id))) {
    const own = bills.findIndex(({ key }) => !!key && key === tender.part);
    const open = bills.findIndex(bill => !isSettled(bill));
    const at = own >= 0 ? own : Math.max(open, 0);
    bills = bills.with(at, withTaken(bills[at], [tender]));
  }
  const refunds = tenders.flatMap(({ id, refunds = {} }) => Object.entries(refunds).map(([key, refund]) => ({ ...refund, id, key })));
  for (const { id, key, amount, surplus, record } of refunds.toSorted((one, other) => timeOf(one.at) - timeOf(other.at))) {
    const { at, index } = placeOf(bills, id);
    const { paid = [] } = bills[at];
    // Two tills may have given it back without knowing of each other.
    const left = paid[index].refundRecord?.some(({ refundKey }) => refundKey === key) ? 0 : Math.min(amount, fullRefundOf(paid, index));
    const refund = { amount: left, surplus, record: { ...record, refundKey: key }, reason: record.reason ?? null };
    if (left) bills = bills.with(at, withRefund(bills[at], index, refund));
  }
  return bills;
}

/** The sub-bills with all that was taken and given back. A tender stays on its part. */
function withMoney(parts: SubBill[], tenders: TakenTender[]): SubBill[] {
  const taken = tenders.filter(tender => !isOff(tender)).toSorted((one, other) => timeOf(one.takenAt) - timeOf(other.takenAt));
  const bills = parts.map(bill => {
    const own = [...tendersOn([bill])].flatMap(id => taken.find(tender => tender.id === id) ?? []);
    // An older payment has no document of its own, and stays as it is.
    const rest = withoutTenders(bill, ({ tender }) => !!tender);
    return withTaken(rest, own);
  });
  return withNews(bills, taken);
}

/** Where a tender stands, and its first entry there. */
export function placeOf(bills: SubBill[], id: string | undefined) {
  const isIts = ({ tender }: PaidEntry) => !!id && tender === id;
  const at = bills.findIndex(bill => bill.paid?.some(isIts));
  return { at, index: bills[at]?.paid!.findIndex(isIts) ?? -1 };
}

/** The guests have left change as a tip that the bill shows as given back. The tip is a tender of its own. */
const withChangeLeft = (bill: SubBill, tenders: TakenTender[]): SubBill => ({
  ...bill,
  paid: bill.paid?.map(entry => {
    const tender = !entry.tip && entry.change && tenders.find(({ id, tips }) => id === entry.tender && tips);
    if (!tender) return entry;
    const { change = 0, ...rest } = entry;
    const left = Math.min(roundToCent(entry.received - entriesOf(tender)[0].received), change);
    const given = roundToCent(change - left);
    return left > 0 ? { ...rest, received: roundToCent(entry.received - left), ...(given && { change: given }) } : entry;
  }),
});

/** The sub-bills of a stored bill, with what has become of these payments since it was written. */
export function caughtUp(stored: SubBill[], tenders: TakenTender[]): SubBill[] {
  const refundsOf = (id: string) => paymentsOf(stored).flatMap(({ tender, refundRecord = [] }) => (tender === id ? refundRecord : []));
  // Another till's refund may have been faster than the reversal.
  const isGone = (tender: TakenTender) =>
    isOff(tender) && refundsOf(tender.id).every(({ refundKey }) => !refundKey || tender.off!.knew.includes(refundKey));
  const gone = tenders.filter(isGone).map(({ id }) => id);
  const rest = stored.map(bill => withoutTenders(bill, ({ tender }) => !!tender && gone.includes(tender)));
  const bills = rest.map(bill => withChangeLeft(bill, tenders));
  const others = tenders.filter(({ id }) => !gone.includes(id));
  return withNews(bills, others);
}

/** A gift card that is yet to be charged is charged under the id of its tender, so that no till does it twice. */
const withChargeId = (entry: PaidEntry): PaidEntry =>
  entry.type === 'GiftCard' && entry.status === 'unpaid' && !entry.paidLogId ? { ...entry, paidLogId: entry.tender } : entry;

const OLDER_TYPES: Partial<Record<string, TenderType>> = { cash: 'Cash', card: 'Card', giftcard: 'GiftCard' };

/**
 * Older bills may lack their lines, and have some types in small letters. They do not name their payments' tenders, which get ids of
 * their places, the same on every till.
 */
export const named = (billKey: string, bills: SubBill[]): SubBill[] =>
  bills.map((bill, part) => {
    const idAt = (paid: PaidEntry[], at: number) => `${billKey}-${part}-${at && tipOf(paid, at - 1) ? at - 1 : at}`;
    const asToday = (entry: PaidEntry, at: number, paid: PaidEntry[]) =>
      withChargeId({ ...entry, type: OLDER_TYPES[entry.type] ?? entry.type, tender: entry.tender ?? idAt(paid, at) });
    return { ...bill, item: bill.item ?? [], paid: bill.paid?.map(asToday) };
  });

/** A tender that stands alone. Its cash was rounded for the total that it was to pay. */
export function billOfTender(tender: TakenTender): SubBill {
  const { rounding: _rounding, ...bill } = withMoney([NOTHING], [tender])[0];
  return bill;
}

/** The sub-bills of a docket: what staff have made of its prices and splits, with the money, and with what has been ordered since. */
export function workedOut(earlier: EarlierBill, tenders: TakenTender[], docket: BillDocket, exemptions: Exemptions): SubBill[] {
  const known = tendersOn(earlier.bills);
  const bills = withMoney(earlier.bills, tenders);
  const restored = restoredBill({ ...earlier, bills }, docket, exemptions);
  // Nobody is asked for what another guest has paid.
  const hasNews = [...tendersOn(bills)].some(id => !known.has(id));
  const isUneven = hasNews && restored.some(overpaidOn) && restored.some(part => inCents(dueOn(part)) > ROUNDING_CENTS);
  return isUneven ? rebuiltBill({ ...earlier, bills }, docket, exemptions, () => false) : restored;
}
