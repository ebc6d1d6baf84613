import { type Bill, type Changes, isPaid, type Order, type OrderInfo, orderPath, plainShopkey, shopPath, withZone } from '#records';
import { isGone, ordersOn, refundFields } from '#records/bills';
import { NO_REFUNDS } from '#records/tenders';
import { deleteField, type Transaction } from '../../documents';
import { openAtTable, partysStart } from '../party/seating';
import { isPaidBy, ordersOf } from './reading';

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

interface ChangedBill {
  id: string;
  bill: Bill;
  /** With what was given back. */
  orderinfo: Partial<OrderInfo>;
  /** It had been paid, and is no longer. */
  isShort: boolean;
}

/** The orders on the bill that no other has paid. */
export async function ordersAfter({ id, bill, orderinfo, isShort }: ChangedBill, transaction: Transaction, now: Date) {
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
  const seated = await transaction.list(openAtTable(shopkey, Number(table), partysStart(shop, now)));
  return seated.every(({ id }) => own.includes(id)) ? { 'detail.tableno': table, 'detail.tablenowas': null } : {};
}
