import { billPath, inCents, isPaid, isVoided, type Order, orderPath, OrderState, shopPath, sumOf, tenderPath } from '#records';
import { BillOutdated, checkPayable, isOver, keptOf, listsOf, type Payment, paymentFields, releaseFields } from '#records/bills';
import { foodScreensOf } from '#records/confirm';
import { billOfTender, latePaymentText, paymentsOf, tendersOn } from '#records/tenders';
import { deleteField } from '../../documents';
import type { Resources } from '../../function';
import { tellStaff } from '../../tell-staff';
import { isTooLarge, notAhead, ordersOf } from './reading';

/**
 * A bill that was completed without a connection. It pays its orders if the till's own marks have arrived, or still can. Else another
 * device has changed or paid them, and it goes: its money is free, and counts for what is open.
 */
export function settleQueuedBill(id: string, { documents, now }: Resources) {
  return documents.transaction(async transaction => {
    const bill = await transaction.get(billPath(id));
    if (!bill?.queued || isTooLarge(bill.data)) return;
    const { shopkey, queued, data, tbldata } = bill;
    const createdDate = notAhead(bill.createdDate, now);
    const settled = { queued: deleteField(), createdDate };
    const { orderkeyArr, ordernoArr } = listsOf(tbldata[0]);
    const orders = await ordersOf(transaction, shopkey, orderkeyArr);
    const isMarked = orders.every(order => !order || (isPaid(order) && order.orderinfo.billKey === id));
    if (isVoided(shopkey)) return transaction.update(billPath(id), settled);
    if (isMarked) {
      // Its till has marked them as it knew them. One that was served meanwhile, when it was not yet paid, still has its table.
      for (const [at, order] of orders.entries())
        if (order?.detail.state === OrderState.done && !order.detail.processdone)
          transaction.update(orderPath(orderkeyArr[at]), {
            'detail.processdone': true,
            ...(order.detail.tableno && releaseFields(order.detail)),
          });
      return transaction.update(billPath(id), settled);
    }

    const ids = [...tendersOn(data)];
    const found = await Promise.all(ids.map(tender => transaction.get(tenderPath(shopkey, tender))));
    const tenders = found.flatMap((tender, at) => (tender && [null, id].includes(tender.bill) ? { ...tender, id: ids[at] } : []));
    const taken = sumOf(paymentsOf(data), entry => (entry.tender ? keptOf(entry) : 0));
    const left = sumOf(paymentsOf(tenders.map(billOfTender)), keptOf);

    const clears = queued.clears && foodScreensOf((await transaction.get(shopPath(shopkey))) ?? {}, now);
    const payment = { billKey: id, clears, data, tbldata };
    const refusal = refusalOf(payment, orders, taken - left);
    if (refusal) {
      transaction.delete(billPath(id));
      // What nobody will check out any more is told with its money.
      if (!orders.every(order => !order || isOver(order))) tellStaff(transaction, shopkey, id, latePaymentText(taken, ordernoArr, refusal));
      return;
    }
    for (const [at, order] of orders.entries())
      if (order) transaction.update(orderPath(orderkeyArr[at]), paymentFields(payment, order, createdDate));
    for (const tender of tenders) transaction.update(tenderPath(shopkey, tender.id), { bill: id });
    transaction.update(billPath(id), settled);
  });
}

function refusalOf(payment: Payment, orders: (Order | undefined)[], missing: number) {
  try {
    checkPayable(payment, orders);
    return inCents(missing) > 0 ? new BillOutdated('changed', []).message : undefined;
  } catch (error) {
    if (error instanceof BillOutdated) return error.message;
    throw error;
  }
}
