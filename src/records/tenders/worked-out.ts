// The money on a bill. One that is unfinished is made anew of its tenders whenever these change (`workedOut`). A stored one stays as the guests
// have seen it, and takes in only what has become of its payments since (`caughtUp`).
import type { BillDocket, PaidEntry, SubBill } from '../bill';
import { dueOn, isSettled, overpaidOn, ROUNDING_CENTS, typeToday, withPaidCheck } from '../bills';
import { inCents, roundToCent, sumOf } from '../money';
import { type Stamp, toDate } from '../stamp';
import type { Tender } from '../tender';
import { paymentsOf, tendersOn } from './parts';
import type { Exemptions } from './percentages';
import { fullRefundOf, tipOf, withoutTenders, withRefund, withUnsureRefund } from './refund';
import { type EarlierBill, rebuiltBill, restoredBill, withPaymentsOf } from './restore';

export type TakenTender = Tender & { id: string };

const NOTHING: SubBill = { item: [], subtotal: 0, total: 0 };

/** What the server has yet to date comes last. */
const timeOf = (at: Stamp | null) => (at ? Number(toDate(at)) : Infinity);

/** Of a refund and a reversal that missed each other, the one that arrived first holds. */
export const isOff = ({ off, refunds = {} }: Tender) =>
  !!off && Object.entries(refunds).every(([key, { at }]) => off.knew.includes(key) || timeOf(at) > timeOf(off.at));

function withChange({ change: _before, ...entry }: PaidEntry, received: number, change: number): PaidEntry {
  return { ...entry, received: roundToCent(received), ...(roundToCent(change) && { change: roundToCent(change) }) };
}

const total = (amounts: Record<string, number>) => sumOf(Object.values(amounts), amount => amount);

/**
 * Its entries as they stand on a bill, before refunds. Change that its guest has left as a tip was never theirs. A gift card that was given back
 * has paid just that: it is never charged for what it would owe by now.
 */
export function entriesOf({ id, entries, change = {}, tips = {}, refunds = {} }: TakenTender): PaidEntry[] {
  const [tipped, given] = [total(tips), total(change)];
  const returned = sumOf(Object.values(refunds), ({ amount }) => amount);
  return entries.map((entry, at) => {
    const isChanged = !at && (tipped || given);
    const now = isChanged ? withChange(entry, entry.received - tipped, (entry.change ?? 0) + given - tipped) : entry;
    return { ...now, tender: id, ...(entry.type === 'GiftCard' && returned && { received: returned }) };
  });
}

function withTaken(bill: SubBill, tenders: TakenTender[]): SubBill {
  const paid = tenders.flatMap(entriesOf);
  const adjusttotal = tenders.flatMap(({ fees = [] }) => fees);
  const taken: SubBill = { ...NOTHING, paid, adjusttotal, rounding: sumOf(paid, entry => entry.rounding ?? 0) };
  return withPaidCheck(withPaymentsOf([taken], bill));
}

/** A tender that no part has yet goes to the one that it was taken on. From a till that did not know of the latest split, it goes where money is owed. */
function withNewTenders(parts: SubBill[], tenders: TakenTender[]): SubBill[] {
  const known = tendersOn(parts);
  let bills = parts;
  for (const tender of tenders.filter(({ id }) => !known.has(id))) {
    const own = bills.findIndex(({ key }) => !!key && key === tender.part);
    const open = bills.findIndex(bill => !isSettled(bill));
    const at = own >= 0 ? own : Math.max(open, 0);
    bills = bills.with(at, withTaken(bills[at], [tender]));
  }
  return bills;
}

function withNewRefunds(parts: SubBill[], tenders: TakenTender[]): SubBill[] {
  const refunds = tenders.flatMap(({ id, refunds = {} }) => Object.entries(refunds).map(([key, refund]) => ({ ...refund, id, key })));
  let bills = parts;
  for (const { id, key, surplus, ...refund } of refunds.toSorted((one, other) => timeOf(one.at) - timeOf(other.at))) {
    const { at, index } = placeOf(bills, id);
    const { paid = [] } = bills[at];
    if (paid[index].refundRecord?.some(({ refundKey }) => refundKey === key)) continue;
    // Two tills may have given it back without knowing of each other.
    const amount = Math.min(refund.amount, fullRefundOf(paid, index));
    const record = { ...refund.record, refundKey: key };
    if (amount) bills = bills.with(at, withRefund(bills[at], index, { amount, surplus, record, reason: record.reason ?? null }));
    else if (record.result === 'UNKNOWN') bills = bills.with(at, withUnsureRefund(bills[at], index, record));
  }
  return bills;
}

/**
 * A gift card is charged when its bill is stored. Until then it pays what its part owes, however much that was when it was taken. `returned` is
 * what refunds that are not on the bill yet have given back of what was too much.
 */
export function withGiftcardsAsOwed(bill: SubBill, returned = 0): SubBill {
  // Cash that was rounded up is not too much. Where it was rounded down, a few cents are short already.
  const roundedUp = sumOf(bill.paid, ({ rounding = 0 }) => Math.max(rounding, 0));
  let over = roundToCent(-dueOn(bill) - returned - roundedUp);
  const asOwed = (entry: PaidEntry): PaidEntry => {
    const less = entry.type === 'GiftCard' ? Math.max(Math.min(over, entry.received), 0) : 0;
    if (!less) return entry;
    over = roundToCent(over - less);
    const received = roundToCent(entry.received - less);
    const left = entry.calcPrice != null && { calcPrice: String(roundToCent(Number(entry.calcPrice) + less)) };
    // One that was charged for a bill which was then refused gets the rest back when it is charged again.
    return { ...entry, ...left, received, status: 'unpaid' };
  };
  return over > 0 ? withPaidCheck({ ...bill, paid: bill.paid?.map(asOwed) }) : bill;
}

/** The sub-bills with all that was taken and given back. A tender stays on its part. */
function withMoney(parts: SubBill[], tenders: TakenTender[], asOwed = (bill: SubBill) => bill): SubBill[] {
  const taken = tenders.filter(tender => !isOff(tender)).toSorted((one, other) => timeOf(one.takenAt) - timeOf(other.takenAt));
  const bills = parts.map(bill => {
    const own = [...tendersOn([bill])].flatMap(id => taken.find(tender => tender.id === id) ?? []);
    // An older payment has no document of its own, and stays as it is.
    const rest = withoutTenders(bill, ({ tender }) => !!tender);
    return withTaken(rest, own);
  });
  return withNewRefunds(withNewTenders(bills, taken).map(asOwed), taken);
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
    const { received, change = 0 } = entry;
    const tipped = Math.min(roundToCent(received - entriesOf(tender)[0].received), change);
    return tipped > 0 ? withChange(entry, received - tipped, change - tipped) : entry;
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
  // A bill that has lost its parts still has its money.
  const parts = bills.length || !others.length ? bills : [NOTHING];
  return withNewRefunds(withNewTenders(parts, others), others);
}

/** A gift card that is yet to be charged is charged under the id of its tender, so that no till does it twice. */
const withChargeId = (entry: PaidEntry): PaidEntry =>
  entry.type === 'GiftCard' && entry.status === 'unpaid' && !entry.paidLogId ? { ...entry, paidLogId: entry.tender } : entry;

/**
 * Older bills may lack their lines, and have some types in small letters. They do not name their payments' tenders, which get ids of
 * their places, the same on every till.
 */
export const named = (billKey: string, bills: SubBill[]): SubBill[] =>
  bills.map((bill, part) => {
    const idAt = (paid: PaidEntry[], at: number) => `${billKey}-${part}-${at && tipOf(paid, at - 1) ? at - 1 : at}`;
    const asToday = (entry: PaidEntry, at: number, paid: PaidEntry[]) =>
      withChargeId({ ...entry, type: typeToday(entry.type), tender: entry.tender ?? idAt(paid, at) });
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
  const parts = isUneven ? rebuiltBill({ ...earlier, bills }, docket, exemptions, () => false) : restored;
  // What a refund gave back of the price depends on all that was ordered.
  return withMoney(parts, tenders, bill => {
    const refunds = tenders.flatMap(({ id, refunds = {} }) => (tendersOn([bill]).has(id) ? Object.values(refunds) : []));
    return withGiftcardsAsOwed(
      bill,
      sumOf(refunds, ({ surplus = 0 }) => surplus),
    );
  });
}
