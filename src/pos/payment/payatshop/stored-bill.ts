// A bill that is in the database already: opened again, completed by itself, or placed half paid.
import { keepWatchingDoc, serverTime } from '#platform';
import { type Bill, billPath, deepCopy } from '#records';
import { listsOf, refundFields, withPaidCheck } from '#records/bills';
import { tellFailure } from '#ui';
import type { PayatshopPage } from './payatshop.page';
import { haveSamePayments, paymentsOf } from './rules/restore';

export interface StoredBill extends Pick<Bill, 'data' | 'tbldata'> {
  /** Its orders have been marked as paid. */
  isCompleted: boolean;
}

export function noteStored(page: PayatshopPage, { data, tbldata }: Pick<Bill, 'data' | 'tbldata'>, isCompleted: boolean) {
  page.storedBill = { data, tbldata: deepCopy(tbldata), isCompleted };
}

/** Money has been taken or given back that the stored bill does not know of. A bill that was only reset has none. */
export function hasUnstoredPayments({ storedBill, splitbill, previousbillid }: PayatshopPage) {
  return !!storedBill && !haveSamePayments(splitbill, storedBill.data) && (!previousbillid || paymentsOf(splitbill).length > 0);
}

/** A refund on another till shows here at once, so that nothing is given back twice. */
export function followStoredBill(page: PayatshopPage) {
  noteStored(page, { data: page.splitbill, tbldata: page.tbldata }, page.allpaid || page.onlinepay);
  const next = (bill: Bill | undefined, { pending }: { pending: boolean }) => {
    const { storedBill, splitbill } = page;
    const isBusy = page.onCheckout || page.saving_tempbill || page.previousbillid || hasUnstoredPayments(page);
    if (!bill?.data?.length || pending || isBusy || haveSamePayments(bill.data, splitbill)) return;
    page.splitbill = bill.data.map(withPaidCheck);
    page.splitselected = Math.min(page.splitselected, bill.data.length);
    page.docket.orderinfo = deepCopy(bill.tbldata[0].orderinfo);
    noteStored(page, { data: page.splitbill, tbldata: page.tbldata }, !!storedBill?.isCompleted);
  };
  page.held.open('stored bill', () => keepWatchingDoc(page.db, billPath(page.billKey), { next }));
}

/** Writes the sub-bills as they are now, and the refunds to the orders. Staff are told when it answers false. */
export async function amend(page: PayatshopPage): Promise<boolean> {
  const { orderHelper, splitbill: data, absorbedBills } = page;
  const before = page.storedBill!;
  const tbldata = deepCopy(page.tbldata);
  const lists = listsOf(tbldata[0]);
  page.saving_tempbill = true;
  try {
    // An unfinished bill grows by the orders that the table has placed since.
    const changes = { data, tbldata, updatedDate: serverTime(), ...(!page.paidbefore && lists) };
    await orderHelper.updateBill(page.billKey, changes, writes => absorbedBills.forEach(id => writes.delete(billPath(id))));
    page.absorbedBills = [];
    await orderHelper.updateEachOrderPayInfo(lists.orderkeyArr, refundFields(tbldata[0].orderinfo, before.tbldata[0].orderinfo));
    noteStored(page, { data, tbldata }, before.isCompleted);
    return true;
  } catch (error) {
    tellFailure(page.messages, 'The bill was not saved.', error);
    return false;
  } finally {
    page.saving_tempbill = false;
  }
}
