import { billPath, isPaid, type PaidEntry } from '#records';
import { isOver } from '#records/bills';
import { caughtUp, haveSamePayments, named, paymentsOf, withoutTenders } from '#records/tenders';
import type { Resources } from '../../function';
import { billsOf, isPaidBy, isTooLarge, ordersOf, tendersOf } from './reading';

/** The bill of an order that was placed half paid pays nothing. It shows its orders' free money, and goes when another has paid them. */
export async function showFreeMoney(shopkey: string, orderkeys: string[], { documents }: Resources) {
  for (const { id } of await billsOf(documents, shopkey, orderkeys))
    await documents.transaction(async transaction => {
      const bill = await transaction.get(billPath(id));
      if (!bill?.data || bill.onlinepay || bill.queued) return;
      const orderkeyArr = bill.orderkeyArr.slice(0, 30);
      const orders = (await ordersOf(transaction, shopkey, orderkeyArr)).flatMap(order => order ?? []);
      const tenders = await tendersOf(transaction, shopkey, ['orders', 'array-contains-any', orderkeyArr]);
      if (isTooLarge(bill.data, tenders) || orders.some(order => isPaidBy(order, id, bill)) || tenders.some(tender => tender.bill === id))
        return;

      const before = named(id, bill.data);
      if (!orders.every(isOver)) {
        const free = tenders.filter(tender => tender.bill === null);
        // What is forgotten has a bill of its own, and the drawer would count it twice.
        const isForgotten = ({ tender }: PaidEntry) => free.some(({ id, forgotten }) => !!forgotten && id === tender);
        const data = caughtUp(
          before.map(part => withoutTenders(part, isForgotten)),
          free.filter(({ forgotten }) => !forgotten),
        );
        if (!haveSamePayments(before, data)) transaction.update(billPath(id), { data });
        return;
      }
      // On an older one, payments may have no documents of their own yet.
      const areCounted = paymentsOf(before).every(entry => tenders.some(tender => tender.id === entry.tender));
      if (areCounted && orders.some(isPaid)) transaction.delete(billPath(id));
    });
}
