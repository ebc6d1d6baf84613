import { billPath, cashinoutPath, docIn, isPaid, type Tender, tenderPath } from '#records';
import { isOver } from '#records/bills';
import { billOfTender, isOff, leftText, placeOf } from '#records/tenders';
import type { Transaction } from '../../documents';
import type { Resources } from '../../function';
import { tellStaff } from '../../tell-staff';
import { docketOf, showForgotten } from './forgotten-money';
import { billsOf, isPaidBy, leftKey, notAhead, ordersOf, takenOn } from './reading';

/**
 * Free money counts for its orders while one of them is open. Once other tills were paid for all of them, or have cancelled them, nobody
 * would open them again: then it gets a bill of its own, and staff are told.
 */
export async function settleFreeMoney(shopkey: string, id: string, { documents, now }: Resources, occasion?: 'order deleted' | 'job') {
  await documents.transaction(async transaction => {
    const path = tenderPath(shopkey, id);
    const tender = await transaction.get(path);
    if (tender?.bill !== null) return;
    const orders = (await ordersOf(transaction, shopkey, tender.orders)).flatMap(order => order ?? []);
    if (isOff(tender) || (!orders.length && occasion === 'order deleted')) return close(transaction, shopkey, id, tender);
    // A till may have gone down before it wrote on the payment which bill has it.
    const bills = orders.some(isOver) ? await billsOf(transaction, shopkey, tender.orders) : [];
    const own = bills.find(
      ({ id: key, data: bill }) => !bill.queued && orders.some(order => isPaidBy(order, key, bill)) && placeOf(bill.data ?? [], id).at >= 0,
    );
    if (own) return transaction.update(path, { bill: own.id });
    if (!orders.length || !orders.every(isOver)) {
      if (occasion === 'job' || tender.forgotten) await showForgotten(transaction, shopkey, { ...tender, id }, orders, now);
      return;
    }

    const part = billOfTender({ ...tender, id });
    const left = takenOn(part);
    // The way out of cash may arrive only after this, and then needs its way in.
    const hasCashOut = Object.values(tender.refunds ?? {}).some(({ record }) => record.cashinoutRef);
    if (!left && !hasCashOut) return close(transaction, shopkey, id, tender);
    const ordernoArr = orders.flatMap(({ orderinfo }) => orderinfo.orderno ?? []);
    const billKey = leftKey(shopkey, id);
    transaction.set(billPath(billKey), {
      shopkey,
      data: [part],
      tbldata: [docketOf(orders[0], shopkey)],
      orderkeyArr: tender.orders,
      ordernoArr,
      stateArr: orders.map(({ detail }) => detail.state),
      // Its money lies in the drawer of the day on which it was taken.
      createdDate: notAhead(tender.takenAt, now),
    });
    transaction.update(path, { bill: billKey });
    if (left) tellStaff(transaction, shopkey, id, leftText(left, ordernoArr, orders.some(isPaid)));
  });
}

/** It counts for no bill. The drawer must not count only the way out of its cash. */
function close(transaction: Transaction, shopkey: string, id: string, { refunds = {} }: Tender) {
  for (const { record } of Object.values(refunds))
    if (record.cashinoutRef) transaction.delete(docIn(cashinoutPath(shopkey), record.cashinoutRef));
  transaction.update(tenderPath(shopkey, id), { bill: '' });
}
