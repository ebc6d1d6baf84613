// Money that was taken for orders which another till was then paid for, or has cancelled. Nobody would open them again.
import {
  type Bill,
  type BillDocket,
  billPath,
  cashinoutPath,
  checksPath,
  collectionPath,
  docIn,
  isPaid,
  isVoided,
  type Order,
  orderPath,
  ordersPath,
  OrderState,
  plainShopkey,
  sumOf,
  type Tender,
  tenderPath,
  tendersPath,
} from '#records';
import { billsOfOrders, keptOf, subBillsOf } from '#records/bills';
import {
  billOfTender,
  caughtUp,
  givenBackTwiceText,
  haveSamePayments,
  isOff,
  leftText,
  named,
  paymentsOf,
  type TakenTender,
} from '#records/tenders';
import { type Search, serverTime, type Transaction } from '../documents';
import type { Job, Resources, Trigger } from '../function';
import { isReal, MOST } from './billed-money';

export const isOver = ({ orderinfo, detail }: Order) =>
  (!!orderinfo && isPaid({ orderinfo })) || detail?.state === OrderState.cancelled || isVoided(detail?.shopkey);

/** An order that was paid before it was placed names no bill. */
const isPaidBy =
  (billKey: string) =>
  ({ orderinfo }: Order) =>
    orderinfo.paid === 'paid' && (orderinfo.billKey ?? billKey) === billKey;

/** An order that was paid, cancelled or voided may leave some behind. */
export const leaveOrder: Trigger<Order> = {
  collection: ordersPath,
  async changed({ id, before, after }, resources) {
    if (isOver(before) || !isOver(after)) return;
    const { shopkey } = before.detail;
    const free = await resources.documents.list({
      collection: tendersPath(shopkey),
      where: [
        ['bill', '==', null],
        ['orders', 'array-contains', id],
      ],
    });
    for (const tender of free) await settle(shopkey, tender.id, resources);
    await copyToPlaced(shopkey, [id], resources);
  },
};

/** It may also arrive late, from a till that had no connection. */
export const leaveMoney: Trigger<Tender> = {
  collection: tendersPath('{shopkey}'),
  async created({ id, params, after }, resources) {
    await settle(params.shopkey, id, resources);
    await copyToPlaced(params.shopkey, after.orders, resources);
  },
  async changed({ id, params, before, after }, resources) {
    await checkRefunds(params.shopkey, before, { ...after, id }, resources);
    if (after.bill !== null) return;
    await settle(params.shopkey, id, resources);
    await copyToPlaced(params.shopkey, after.orders, resources);
  },
};

/** Repeats what a hosted project has missed: its triggers run without a second try. */
export const settleLeftMoney: Job = {
  schedule: { everyMinutes: 30 },
  async run(resources) {
    const free = await resources.documents.listGroup({ collection: collectionPath<Tender>('tenders'), where: [['bill', '==', null]] });
    for (const { path } of free) {
      const [, shopkey, , id] = path.split('/');
      await settle(shopkey, id, resources).catch((error: unknown) => console.error(`The payment ${path} was not looked at.`, error));
    }
  },
};

/** Known refunds go with a payment that is taken off. */
function givenBeyond(tender: Tender) {
  const { entries, refunds = {}, off } = tender;
  const given = Object.entries(refunds).filter(([key]) => !isOff(tender) || !off!.knew.includes(key));
  return Math.max(sumOf(given, ([, { amount }]) => amount) - (isOff(tender) ? 0 : sumOf(entries, ({ received }) => received)), 0);
}

/** Two tills may have given back the same money. */
async function checkRefunds(shopkey: string, before: Tender, after: TakenTender, { documents }: Resources) {
  const twice = givenBeyond(after);
  if (twice <= givenBeyond(before)) return;
  const orders = await Promise.all(after.orders.map(order => documents.get(orderPath(order))));
  const ordernoArr = orders.flatMap(order => order?.orderinfo.orderno ?? []);
  await documents.set(docIn(checksPath(shopkey), after.id), { message: givenBackTwiceText(twice, ordernoArr), createdDate: serverTime() });
}

/** Whoever works for a shop can write any order's id on its payments and bills. */
async function ordersOf(shopkey: string, orderkeys: string[], transaction: Transaction) {
  const orders = await Promise.all(orderkeys.map(order => transaction.get(orderPath(order))));
  return orders.flatMap(order => (order && plainShopkey(order.detail.shopkey) === shopkey ? order : []));
}

async function settle(shopkey: string, id: string, { documents }: Resources) {
  const { orders = [] } = (await documents.get(tenderPath(shopkey, id))) ?? {};
  const found = orders.length ? await documents.list(billsOfOrders(shopkey, orders)) : [];
  await documents.transaction(async transaction => {
    const path = tenderPath(shopkey, id);
    const tender = await transaction.get(path);
    if (tender?.bill !== null) return;
    const close = () => {
      // The drawer must not count only the way out of cash that is on no bill.
      for (const { record } of Object.values(tender.refunds ?? {}))
        if (record.cashinoutRef) transaction.delete(docIn(cashinoutPath(shopkey), record.cashinoutRef));
      transaction.update(path, { bill: '' });
    };
    if (isOff(tender)) return close();
    const orders = await ordersOf(shopkey, tender.orders, transaction);
    // A till may have gone down between the two writes.
    const isOnIt = (bill: { data: Bill }) => paymentsOf(subBillsOf([bill])).some(entry => entry.tender === id);
    const own = found.find(bill => !bill.data.queued && orders.some(isPaidBy(bill.id)) && isOnIt(bill));
    if (own) return transaction.update(path, { bill: own.id });
    // One that is paid first is placed later.
    if (!orders.length || !orders.every(isOver)) return;
    const part = billOfTender({ ...tender, id });
    // Gift cards are charged with their bill, and get back by themselves what no bill has needed.
    const taken = part.paid?.filter(({ type }) => type !== 'GiftCard' && type !== 'Voucher');
    const left = sumOf(taken, keptOf);
    if (!left) return close();

    const ordernoArr = orders.flatMap(({ orderinfo }) => orderinfo.orderno ?? []);
    transaction.set(billPath(`left-${id}`), {
      shopkey,
      data: [part],
      tbldata: [docketOf(orders[0])],
      orderkeyArr: tender.orders,
      ordernoArr,
      stateArr: orders.map(({ detail }) => detail.state),
      // Its money lies in the drawer of the day on which it was taken.
      createdDate: tender.takenAt,
    });
    transaction.update(path, { bill: `left-${id}` });
    transaction.set(docIn(checksPath(shopkey), id), {
      message: leftText(left, ordernoArr, orders.some(isPaid)),
      createdDate: serverTime(),
    });
  });
}

/** Without lines: they are on the bill that has paid them. */
const docketOf = ({ detail, ...order }: Order): BillDocket => ({ ...order, detail: { ...detail, item: [] }, orderkeyArr: [] });

/** The bill of an order that was placed half paid pays nothing. It shows its orders' free money, and goes when another has paid them. */
async function copyToPlaced(shopkey: string, orderkeys: string[], { documents }: Resources) {
  for (const { id } of await documents.list(billsOfOrders(shopkey, orderkeys)))
    await documents.transaction(async transaction => {
      const bill = await transaction.get(billPath(id));
      if (!bill?.data || bill.onlinepay || bill.queued || !isReal(bill.data)) return;
      const orderkeyArr = bill.orderkeyArr.slice(0, 30);
      const orders = await ordersOf(shopkey, orderkeyArr, transaction);
      const where: Search<Tender>['where'] = [['orders', 'array-contains-any', orderkeyArr]];
      const found = await transaction.list({ collection: tendersPath(shopkey), where, limit: MOST });
      if (orders.some(isPaidBy(id)) || found.some(({ data }) => data.bill === id)) return;
      const before = named(id, bill.data);
      const free = found.flatMap(tender => (tender.data.bill === null ? { ...tender.data, id: tender.id } : []));
      const data = caughtUp(before, free);
      // On an older one, payments may have no documents of their own yet.
      const isCounted = paymentsOf(before).every(({ tender }) => found.some(other => other.id === tender));
      const isOpen = !orders.every(isOver);
      if (isOpen && !haveSamePayments(before, data)) transaction.update(billPath(id), { data });
      if (!isOpen && isCounted && orders.some(isPaid)) transaction.delete(billPath(id));
    });
}
