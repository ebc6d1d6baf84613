// Bills that were completed without a connection. Their orders refuse to be paid by them when another device has changed or paid them meanwhile.
import {
  type Bill,
  billPath,
  billsPath,
  checksPath,
  docIn,
  inCents,
  isPaid,
  isVoided,
  type Order,
  orderPath,
  sumOf,
  tenderPath,
} from '#records';
import { BillOutdated, checkPayable, keptOf, listsOf, type Payment, paymentFields } from '#records/bills';
import { isOff, keptOn, latePaymentText, paymentsOf } from '#records/tenders';
import { deleteField, serverTime } from '../documents';
import type { Job, Resources, Trigger } from '../function';
import { isOver } from './left-money';

export const settleQueuedBill: Trigger<Bill> = {
  collection: billsPath,
  created: async ({ id, after }, resources) => after.queued && settle(id, resources),
};

/** Repeats what a hosted project has missed: its triggers run without a second try. */
export const settleQueuedBills: Job = {
  schedule: { everyMinutes: 30 },
  async run(resources) {
    const queued = await resources.documents.list({ collection: billsPath, where: [['queued.clears', 'in', [true, false]]] });
    for (const { id } of queued)
      await settle(id, resources).catch((error: unknown) => console.error(`The bill ${id} was not looked at.`, error));
  },
};

/** It pays its orders if the till's own marks have arrived, or still can. Else it goes: its money is free, and counts for what is open. */
function settle(id: string, { documents }: Resources) {
  return documents.transaction(async transaction => {
    const bill = await transaction.get(billPath(id));
    if (!bill?.queued) return;
    if (isVoided(bill.shopkey)) return transaction.update(billPath(id), { queued: deleteField() });
    const payment = { billKey: id, clears: bill.queued.clears, data: bill.data, tbldata: bill.tbldata };
    const { orderkeyArr, ordernoArr } = listsOf(bill.tbldata[0]);
    const read = await Promise.all(orderkeyArr.map(key => transaction.get(orderPath(key))));
    // Whoever works for a shop can write any order's id on its bills.
    const orders = read.map(order => (order?.detail.shopkey === bill.shopkey ? order : undefined));
    const entries = paymentsOf(bill.data).filter(({ tender }) => tender);
    const ids = [...new Set(entries.flatMap(({ tender }) => tender ?? []))];
    const found = await Promise.all(ids.map(tender => transaction.get(tenderPath(bill.shopkey, tender))));
    const tenders = found.flatMap((tender, at) => (tender && [null, id].includes(tender.bill) ? { ...tender, id: ids[at] } : []));
    const kept = sumOf(tenders, tender => (isOff(tender) ? 0 : keptOn(tender)));
    const missing = sumOf(entries, keptOf) - kept;

    const tell = (message: string) => transaction.set(docIn(checksPath(bill.shopkey), id), { message, createdDate: serverTime() });
    const isMarked = orders.every(order => !order || (isPaid(order) && order.orderinfo.billKey === id));
    const refusal = isMarked ? undefined : refusalOf(payment, orders, missing);
    if (refusal) {
      transaction.delete(billPath(id));
      // What nobody will check out any more is told with its money.
      if (!orders.every(order => !order || isOver(order))) tell(latePaymentText(sumOf(entries, keptOf), ordernoArr, refusal));
      return;
    }
    if (!isMarked) {
      for (const [at, order] of orders.entries())
        if (order) transaction.update(orderPath(orderkeyArr[at]), paymentFields(payment, order, bill.createdDate));
      for (const tender of tenders) transaction.update(tenderPath(bill.shopkey, tender.id), { bill: id });
    }
    transaction.update(billPath(id), { queued: deleteField() });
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
