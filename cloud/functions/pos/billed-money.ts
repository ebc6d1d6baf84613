// What becomes of a payment after its bill was stored stands on its tender. Bill and orders follow it.
import {
  type Bill,
  billPath,
  billsPath,
  cashinoutPath,
  type Changes,
  checksPath,
  collectionPath,
  docIn,
  isPaid,
  isVoided,
  type Order,
  orderPath,
  OrderState,
  plainShopkey,
  roundToCent,
  shopPath,
  type SubBill,
  sumOf,
  type Tender,
  tenderPath,
  tendersPath,
  withZone,
} from '#records';
import { billsOfOrders, cashOutsOf, isSettled, keptOf, ordersOn, overpaidOn, refundFields } from '#records/bills';
import {
  caughtUp,
  changedElsewhere,
  haveSamePayments,
  named,
  NO_REFUNDS,
  paymentsOf,
  placeOf,
  refundFigures,
  takenOffText,
  type TakenTender,
} from '#records/tenders';
import { runningDay } from '#records/waitlist';
import { deleteField, serverTime, type Transaction } from '../documents';
import type { Job, Resources, Trigger } from '../function';
import { openAtTable } from './end-party';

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

export const followTender: Trigger<Tender> = {
  collection: tendersPath('{shopkey}'),
  created: ({ params, after }, resources) => copyToBill(params.shopkey, after, resources),
  changed: ({ params, after }, resources) => copyToBill(params.shopkey, after, resources),
};

/** Repeats what a hosted project has missed: its triggers run without a second try. */
export const followTenders: Job = {
  schedule: { everyMinutes: 30 },
  async run(resources) {
    const changed = await resources.documents.listGroup({ collection: collectionPath<Tender>('tenders'), where: [['news', '==', true]] });
    for (const { path, data } of changed)
      await copyToBill(path.split('/')[1], data, resources).catch((error: unknown) =>
        console.error(`The bill of the payment ${path} does not follow it.`, error),
      );
  },
};

/** A till may have written it without knowing what another was paid or has given back. */
export const followBill: Trigger<Bill> = {
  collection: billsPath,
  async changed({ id, before, after }, resources) {
    if (!isReal(after.data) || !isReal(before.data) || haveSamePayments(before.data ?? [], after.data ?? [])) return;
    await copyToBill(plainShopkey(after.shopkey), { bill: id, orders: after.orderkeyArr }, resources, true);
  },
};

/** What is on a bill is far less. A stranger's own shop could have the cloud work on more for minutes. */
export const MOST = 200;

export const isReal = (data: SubBill[] | undefined, tenders: Tender[] = []) =>
  (data ?? []).length + paymentsOf(data ?? []).length + sumOf(tenders, ({ refunds = {} }) => Object.keys(refunds).length) <= MOST;

type OnBill = Pick<Tender, 'bill' | 'orders'>;

async function copyToBill(shopkey: string, { bill: billKey, orders }: OnBill, { documents, now }: Resources, hasChanged = false) {
  if (!billKey) return;
  await documents.transaction(async transaction => {
    const bill = await transaction.get(billPath(billKey));
    const found = await transaction.list({ collection: tendersPath(shopkey), where: [['bill', '==', billKey]], limit: MOST });
    const tenders = found.map(({ id, data }) => ({ ...data, id }));
    if (!bill) return moveOn(transaction, shopkey, tenders, orders);
    if (plainShopkey(bill.shopkey) !== shopkey || !isReal(bill.data, tenders)) return;
    const heard = () => {
      for (const { id, news } of tenders) if (news) transaction.update(tenderPath(shopkey, id), { news: deleteField() });
    };
    const before = named(billKey, bill.data ?? []);
    const data = caughtUp(before, tenders);
    const isNews = !haveSamePayments(before, data);
    if (!isNews && !hasChanged) return heard();

    // An old bill may lack its docket.
    const [docket] = bill.tbldata ?? [];
    const orderinfo = { ...docket?.orderinfo, ...refundFigures(docket?.orderinfo ?? {}, data) };
    const isOwedAgain = before.every(isSettled) && !data.every(isSettled);
    let [isOwed, pays] = [false, false];
    const changes = await Promise.all(
      ordersOn(bill).map(async orderkey => {
        const order = await transaction.get(orderPath(orderkey));
        if (!order || plainShopkey(order.detail.shopkey) !== shopkey || !isPaidBy(order, billKey, bill)) return {};
        // The mark "refunded" would take one that is still to be paid out of the sales.
        const refunds = refundFields(orderinfo.refunded && !order.orderinfo.paid ? NO_REFUNDS : orderinfo, order.orderinfo);
        const stands = !isVoided(order.detail.shopkey) && order.detail.state !== OrderState.cancelled;
        const isOpen = isOwedAgain && isPaid(order) && stands;
        isOwed ||= isOpen || (stands && !isPaid(order));
        pays ||= isPaid(order) && !isOpen;
        return isOpen ? { ...refunds, ...UNPAID, ...(await seatAgain(transaction, order, ordersOn(bill), now)) } : refunds;
      }),
    );

    heard();
    // What is left on it counts for its orders, which are to be paid again.
    if (isOwed && !pays && !bill.onlinepay) for (const { id } of tenders) transaction.update(tenderPath(shopkey, id), { bill: null });
    for (const [at, change] of changes.entries()) if (Object.keys(change).length) transaction.update(orderPath(ordersOn(bill)[at]), change);
    if (!isNews) return;
    transaction.update(billPath(billKey), {
      data,
      ...(docket && { tbldata: [{ ...docket, orderinfo }] }),
      updatedDate: serverTime(),
      // A void that has missed it is refused.
      revision: { id: documents.newId() },
    });
    // The drawer must not count only the way out of cash that is on no bill.
    const kept = cashOutsOf(data);
    for (const cashOut of cashOutsOf(before)) if (!kept.includes(cashOut)) transaction.delete(docIn(cashinoutPath(shopkey), cashOut));
    const message = toldOf(billKey, bill.ordernoArr, tenders, before, data);
    if (message) transaction.set(docIn(checksPath(shopkey), billKey), { message, createdDate: serverTime() });
  });
}

/** The bill has gone into that of a larger group, or with its order. */
async function moveOn(transaction: Transaction, shopkey: string, tenders: TakenTender[], orders: string[]) {
  const bills = await transaction.list(billsOfOrders(shopkey, orders));
  for (const { id } of tenders) {
    const bill = bills.find(({ data }) => placeOf(data.data ?? [], id).at >= 0);
    transaction.update(tenderPath(shopkey, id), { bill: bill?.id ?? null });
  }
}

/** An older order does not name its bill. One that was paid online names none. */
const isPaidBy = ({ orderinfo: { paid, billKey } }: Order, id: string, { onlinepay }: Bill) =>
  billKey ? billKey === id : paid !== 'app-paid' || !!onlinepay;

function toldOf(billKey: string, ordernoArr: string[], tenders: TakenTender[], before: SubBill[], data: SubBill[]) {
  // A till that did not know of the bill has given money back, and the guests were counted as having paid.
  const isUnaware = ({ off, refunds = {} }: Tender) =>
    (off && !off.knew.includes(billKey)) || Object.values(refunds).some(({ bill }) => bill !== billKey);
  const unaware = tenders.filter(isUnaware).map(({ id }) => id);
  const keptOn = (bills: SubBill[]) => sumOf(paymentsOf(bills), entry => (unaware.includes(entry.tender ?? '') ? keptOf(entry) : 0));
  const missed = roundToCent(keptOn(before) - keptOn(data));
  if (missed > 0) return takenOffText(missed, ordernoArr);
  return data.some(overpaidOn) && !before.some(overpaidOn) ? changedElsewhere(ordernoArr) : undefined;
}

/** It is back at its table unless others sit there by now. */
async function seatAgain(transaction: Transaction, { orderinfo, detail }: Order, own: string[], now: Date): Promise<Changes<Order>> {
  const { shopkey, tableno, tablenowas: table } = detail;
  if (orderinfo.pickup !== 'dinein' || tableno || !table) return {};
  const shop = withZone((await transaction.get(shopPath(shopkey))) ?? {});
  const seated = await transaction.list(openAtTable(shopkey, Number(table), runningDay(shop, now).start));
  return seated.every(({ id }) => own.includes(id)) ? { 'detail.tableno': table, 'detail.tablenowas': null } : {};
}
