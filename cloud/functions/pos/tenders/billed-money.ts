import {
  type Bill,
  billPath,
  cashinoutPath,
  type Changes,
  docIn,
  isPaid,
  type Order,
  type OrderInfo,
  orderPath,
  plainShopkey,
  roundToCent,
  shopPath,
  type SubBill,
  sumOf,
  type Tender,
  tenderPath,
  withZone,
} from '#records';
import { cashOutsGone, isSettled, keptOf, ordersOn, overpaidOn, refundFields } from '#records/bills';
import {
  caughtUp,
  changedElsewhere,
  haveSamePayments,
  named,
  NO_REFUNDS,
  paymentsOf,
  refundFigures,
  takenOffText,
  type TakenTender,
  tendersOn,
  withoutTenders,
} from '#records/tenders';
import { runningDay } from '#records/waitlist';
import { deleteField, serverTime, type Transaction } from '../../documents';
import type { Resources } from '../../function';
import { openAtTable } from '../end-party';
import { tellStaff } from './checks';
import { isGone, isPaidBy, isTooLarge, ordersOf, tendersOf } from './reading';

const UNPAID: Changes<Order> = {
  'orderinfo.paid': null,
  'orderinfo.paydate': deleteField(),
  'orderinfo.billKey': deleteField(),
  'orderinfo.groupbill': deleteField(),
  'orderinfo.orderkeyArr': deleteField(),
  'orderinfo.ordernoArr': deleteField(),
  'orderinfo.stateArr': deleteField(),
  'detail.processdone': null,
};

/**
 * What becomes of a payment after its bill was stored stands on the payment. The bill follows, and with it the orders: they show what was
 * given back, and are to be paid again when a reversal has left them short. With `hasChanged`, a till has written payments on the bill itself.
 */
export async function followPayments(shopkey: string, billKey: string, { documents, now }: Resources, hasChanged = false) {
  await documents.transaction(async transaction => {
    const bill = await transaction.get(billPath(billKey));
    const tenders = await tendersOf(transaction, shopkey, ['bill', '==', billKey]);
    // It has gone with its order.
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
      // A void that has missed it is refused.
      revision: { id: documents.newId() },
    });
    // The drawer must not count only the way out of cash that is on no bill.
    for (const cashOut of cashOutsGone(before, data)) transaction.delete(docIn(cashinoutPath(shopkey), cashOut));
    const message = messageOn(billKey, bill.ordernoArr, tenders, before, data);
    if (message) tellStaff(transaction, shopkey, billKey, message);
  });
}

interface ChangedBill {
  id: string;
  bill: Bill;
  /** With what was given back. */
  orderinfo: Partial<OrderInfo>;
  /** It had been paid, and is no longer. */
  isShort: boolean;
}

/** The orders on the bill that no other has paid. */
async function ordersAfter({ id, bill, orderinfo, isShort }: ChangedBill, transaction: Transaction, now: Date) {
  const orderkeys = ordersOn(bill);
  const orders = await ordersOf(transaction, plainShopkey(bill.shopkey), orderkeys);
  const changing = orders.map(async (order, at) => {
    if (!order || (isPaid(order) && !isPaidBy(order, id, bill))) return [];
    const isOwed = !isGone(order) && (isShort || !isPaid(order));
    const staysPaid = isPaid(order) && !isOwed;
    // The mark "refunded" would take one that is still to be paid out of the sales.
    const refunds = refundFields(orderinfo.refunded && !staysPaid ? NO_REFUNDS : orderinfo, order.orderinfo);
    const reopened = isOwed && isPaid(order) && { ...UNPAID, ...(await seatAgain(transaction, order, orderkeys, now)) };
    return { path: orderPath(orderkeys[at]), isOwed, staysPaid, changes: { ...refunds, ...reopened } };
  });
  return (await Promise.all(changing)).flat();
}

/** It is back at its table unless others sit there by now. */
async function seatAgain(transaction: Transaction, { orderinfo, detail }: Order, own: string[], now: Date): Promise<Changes<Order>> {
  const { shopkey, tableno, tablenowas: table } = detail;
  if (orderinfo.pickup !== 'dinein' || tableno || !table) return {};
  const shop = withZone((await transaction.get(shopPath(shopkey))) ?? {});
  const seated = await transaction.list(openAtTable(shopkey, Number(table), runningDay(shop, now).start));
  return seated.every(({ id }) => own.includes(id)) ? { 'detail.tableno': table, 'detail.tablenowas': null } : {};
}

function messageOn(billKey: string, ordernoArr: string[], tenders: TakenTender[], before: SubBill[], data: SubBill[]) {
  // A till that did not know of the bill has given money back, and the guests were counted as having paid.
  const isUnaware = ({ off, refunds = {} }: Tender) =>
    (off && !off.knew.includes(billKey)) || Object.values(refunds).some(({ bill }) => bill !== billKey);
  const unaware = tenders.filter(isUnaware).map(({ id }) => id);
  const keptOn = (bills: SubBill[]) => sumOf(paymentsOf(bills), entry => (unaware.includes(entry.tender ?? '') ? keptOf(entry) : 0));
  const missed = roundToCent(keptOn(before) - keptOn(data));
  if (missed > 0) return takenOffText(missed, ordernoArr);
  // A till that has taken payments off for others has yet to write its prices.
  const stay = tendersOn(data);
  const wasPaid = before.every(bill => isSettled(withoutTenders(bill, ({ tender }) => !stay.has(tender!))));
  return wasPaid && data.some(overpaidOn) && !before.some(overpaidOn) ? changedElsewhere(ordernoArr) : undefined;
}
