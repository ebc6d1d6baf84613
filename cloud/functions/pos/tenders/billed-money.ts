import { billPath, plainShopkey, tenderPath } from '#records';
import { cashOutsGone, isSettled } from '#records/bills';
import { caughtUp, haveSamePayments, named, refundFigures } from '#records/tenders';
import { deleteField, serverTime } from '../../documents';
import type { Resources } from '../../function';
import { tellStaff } from '../../tell-staff';
import { ordersAfter } from './billed-orders';
import { messageOn } from './checks';
import { isTooLarge, tendersOf } from './reading';

/**
 * What becomes of a payment after its bill was stored stands on the payment. The bill follows, and with it the orders: they show what was
 * given back, and are to be paid again when a reversal has left them short. With `hasChanged`, a till has written payments on the bill itself.
 */
export async function followPayments(shopkey: string, billKey: string, { documents, now }: Resources, hasChanged = false) {
  await documents.transaction(async transaction => {
    const bill = await transaction.get(billPath(billKey));
    const tenders = await tendersOf(transaction, shopkey, ['bill', '==', billKey]);
    // The bill was deleted with its order.
    if (!bill) return tenders.forEach(({ id }) => transaction.update(tenderPath(shopkey, id), { bill: null }));
    if (plainShopkey(bill.shopkey) !== shopkey || isTooLarge(bill.data, tenders)) return;
    const before = named(billKey, bill.data ?? []);
    const data = caughtUp(before, tenders);
    const isNews = !haveSamePayments(before, data);

    // An old bill may lack its docket.
    const [docket] = bill.tbldata ?? [];
    const orderinfo = { ...docket?.orderinfo, ...refundFigures(docket?.orderinfo ?? {}, data) };
    const isShort = before.every(isSettled) && !data.every(isSettled);
    const orders = isNews || hasChanged ? await ordersAfter({ id: billKey, bill, orderinfo, isShort }, transaction, now) : [];
    const isOwed = !bill.onlinepay && orders.some(order => order.isOwed) && !orders.some(order => order.staysPaid);

    for (const { id, news } of tenders) {
      // What is left on the bill counts for its orders.
      const changes = { ...(news && { news: deleteField() }), ...(isOwed && { bill: null }) };
      if (news || isOwed) transaction.update(tenderPath(shopkey, id), changes);
    }
    for (const { path, changes } of orders) if (Object.keys(changes).length) transaction.update(path, changes);
    if (!isNews) return;
    transaction.update(billPath(billKey), {
      data,
      ...(docket && { tbldata: [{ ...docket, orderinfo }] }),
      updatedDate: serverTime(),
      // The access rules refuse a void by a till that has not seen this change.
      revision: { id: documents.newId() },
    });
    // The drawer must not count only the way out of cash that is on no bill.
    for (const cashOut of cashOutsGone(shopkey, before, data)) transaction.delete(cashOut);
    const message = messageOn(billKey, bill.ordernoArr, tenders, before, data);
    if (message) tellStaff(transaction, shopkey, billKey, message);
  });
}
