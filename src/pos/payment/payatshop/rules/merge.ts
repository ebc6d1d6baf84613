// Two tills have changed the payments of one stored bill.
import { inCents, type PaidEntry, referenceOf, type SubBill, sumOf } from '#records';
import { type BillContent, listsOf, withPaidCheck } from '#records/bills';
import {
  fullRefundOf,
  haveSamePayments,
  NO_REFUNDS,
  paymentsOf,
  type Refund,
  refundFigures,
  refundKeysOn,
  withoutTenders,
  withPaymentsOf,
  withRefund,
} from '#records/tenders';

/** The payments on `bills` that are not on `others`, whatever has been refunded of them since. */
export function paymentsBeyond(others: SubBill[], bills: SubBill[]) {
  const names = paymentsOf(others).map(nameOf);
  return paymentsOf(bills).filter(entry => !names.includes(nameOf(entry)));
}

export interface MergedBill extends BillContent {
  /** This till's refunds of money that the other has given back too. */
  unbooked: Refund[];
}

/** Stays the same through a tender's refunds. */
export const nameOf = (entry: PaidEntry) =>
  [entry.type, entry.received, !!entry.tip, referenceOf(entry) ?? entry.paidLogId ?? entry.id].join();

/** Another one once a discount has made change of the tender. */
export const nameWithChange = (entry: PaidEntry) => `${nameOf(entry)},${entry.change ?? 0}`;

/**
 * `own` was made of `base`, but the database holds `stored`. Where those two differ, the stored bill holds, and takes this till's
 * new tenders, and its new refunds as far as their payments cover them. A bill that takes its place holds itself, and takes those
 * of the stored one.
 */
export function mergedBill(base: BillContent, own: BillContent, stored: BillContent, takesPlace = false): MergedBill {
  if (haveSamePayments(base.data, stored.data) || haveSamePayments(own.data, stored.data)) return { ...own, unbooked: [] };
  return takesPlace ? withChanges(base, stored, own) : withChanges(base, own, stored);
}

/**
 * A bill that was paid at another till gives way only to one of all its orders; once it is completed there, only to one of more, which
 * are paid too.
 */
export function takesPlaceOf(stored: BillContent, own: BillContent, isCompletedElsewhere: boolean) {
  const isPaid = ({ data }: BillContent) => data.every(bill => bill.paydone);
  if (!isPaid(stored)) return true;
  const [orderkeys, others] = [own, stored].map(({ tbldata }) => listsOf(tbldata[0]).orderkeyArr);
  const isOfMore = orderkeys.length > others.length && isPaid(own);
  return others.every(orderkey => orderkeys.includes(orderkey)) && (!isCompletedElsewhere || isOfMore);
}

/** The `stored` bill with what has been changed from `base` to `own`. */
function withChanges(base: BillContent, own: BillContent, stored: BillContent): MergedBill {
  const known = [...base.data, ...stored.data];
  const [names, refundKeys] = [paymentsOf(known).map(nameOf), refundKeysOn(known)];
  const isNew = (entry: PaidEntry) => !names.includes(nameOf(entry));
  const left = paymentsOf(own.data).map(nameOf);
  const reversed = paymentsOf(base.data).flatMap(entry => (left.includes(nameOf(entry)) ? [] : [nameOf(entry)]));
  const kept = stored.data.map(bill => withoutReversed(bill, reversed));
  // What was paid on a bill that was split in another way goes to the first part that is still owed.
  const open = kept.find(bill => !bill.paydone) ?? kept[0];
  const tendered = own.data.map(part => withOnly(part, isNew));
  let data = kept.map((bill, at) => {
    const others = own.data.length === kept.length ? [tendered[at]] : bill === open ? tendered : [];
    return withPaidCheck(withPaymentsOf(others, bill));
  });

  const [docket] = stored.tbldata;
  const orderinfo = { ...docket.orderinfo };
  const unbooked: Refund[] = [];
  for (const entry of paymentsOf(own.data))
    for (const record of entry.refundRecord?.toReversed() ?? []) {
      if (!record.refundKey || refundKeys.includes(record.refundKey)) continue;
      const refund = { amount: Number(record.transactionAmount), record, reason: record.reason ?? null };
      // A new tender has brought its refunds along.
      const booked = isNew(entry) ? data : withRefundOf(data, nameOf(entry), refund);
      if (!booked) unbooked.push(refund);
      data = booked ?? data;
    }
  Object.assign(orderinfo, refundFigures(orderinfo, data));
  // This till has counted its refund on the orders already. An older bill's docket may lack the lists of its orders.
  return {
    data,
    tbldata: [{ ...own.tbldata[0], ...docket, orderinfo: unbooked.length ? { ...NO_REFUNDS, ...orderinfo } : orderinfo }],
    unbooked,
  };
}

/** What the other till has refunded meanwhile stays: its money was given back there. */
const withoutReversed = (bill: SubBill, reversed: string[]) =>
  withoutTenders(bill, entry => !entry.refunded && reversed.includes(nameOf(entry)));

function withOnly(bill: SubBill, stays: (entry: PaidEntry) => boolean): SubBill {
  const paid = bill.paid?.filter(stays);
  return { ...bill, paid, rounding: sumOf(paid, entry => entry.rounding ?? 0) };
}

/** Nothing when too little is left of the tender. */
function withRefundOf(bills: SubBill[], name: string, refund: Refund) {
  for (const [at, { paid = [] }] of bills.entries()) {
    const index = paid.findIndex((entry, index) => nameOf(entry) === name && inCents(fullRefundOf(paid, index)) >= inCents(refund.amount));
    if (index >= 0) return bills.with(at, withRefund(bills[at], index, refund));
  }
  return undefined;
}
