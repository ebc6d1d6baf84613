// Money that was taken for orders which another till was then paid for, or has cancelled. Nobody would open them again.
import {
  type BillDocket,
  billPath,
  cashinoutPath,
  checksPath,
  collectionPath,
  docIn,
  isPaid,
  isVoided,
  moneyText,
  type Order,
  orderPath,
  ordersPath,
  OrderState,
  sumOf,
  type Tender,
  tenderPath,
  tendersPath,
} from '#records';
import { keptOf } from '#records/bills';
import { isOff, workedOut } from '#records/tenders';
import { serverTime } from '../documents';
import type { Job, Resources, Trigger } from '../function';

const isOver = ({ orderinfo, detail }: Order) => !!orderinfo?.paid || detail?.state === OrderState.cancelled || isVoided(detail?.shopkey);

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
  },
};

/** It may also arrive late, from a till that had no connection. */
export const leaveMoney: Trigger<Tender> = {
  collection: tendersPath('{shopkey}'),
  created: ({ id, params }, resources) => settle(params.shopkey, id, resources),
  async changed({ id, params, after }, resources) {
    if (after.bill === null) await settle(params.shopkey, id, resources);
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

async function settle(shopkey: string, id: string, { documents }: Resources) {
  await documents.transaction(async transaction => {
    const path = tenderPath(shopkey, id);
    const tender = await transaction.get(path);
    if (tender?.bill !== null) return;
    if (isOff(tender)) {
      // The drawer must not count only the way out of cash that is on no bill.
      for (const { record } of Object.values(tender.refunds ?? {}))
        if (record.cashinoutRef) transaction.delete(docIn(cashinoutPath(shopkey), record.cashinoutRef));
      return transaction.update(path, { bill: '' });
    }
    const orders = (await Promise.all(tender.orders.map(order => transaction.get(orderPath(order))))).flatMap(order => order ?? []);
    // One that is paid first is placed later.
    if (!orders.length || !orders.every(isOver)) return;
    const data = billAlone({ ...tender, id }, orders[0]);
    // Gift cards are charged with their bill, and get back by themselves what no bill has needed.
    const taken = data.flatMap(({ paid = [] }) => paid).filter(({ type }) => type !== 'GiftCard' && type !== 'Voucher');
    const left = sumOf(taken, keptOf);
    if (!left) return transaction.update(path, { bill: '' });

    const ordernoArr = orders.flatMap(({ orderinfo }) => orderinfo.orderno ?? []);
    const numbers = `#${ordernoArr.join(', #')}`;
    const message = orders.some(isPaid)
      ? `${moneyText(left)} was taken for ${numbers} that is not on the bill, because it was paid on another device. If the guests have paid twice, please give it back.`
      : `${moneyText(left)} was taken for ${numbers}, which another device has cancelled. Please check that the guests have got it back.`;
    transaction.set(billPath(`left-${id}`), {
      shopkey,
      data,
      tbldata: [docketOf(orders[0])],
      orderkeyArr: tender.orders,
      ordernoArr,
      stateArr: orders.map(({ detail }) => detail.state),
      // Its money lies in the drawer of the day on which it was taken.
      createdDate: tender.takenAt,
    });
    transaction.update(path, { bill: `left-${id}` });
    transaction.set(docIn(checksPath(shopkey), id), { message, createdDate: serverTime() });
  });
}

/** Without lines: they are on the bill that has paid them. */
const docketOf = ({ detail, ...order }: Order): BillDocket => ({ ...order, detail: { ...detail, item: [] }, orderkeyArr: [] });

const billAlone = (tender: Tender & { id: string }, order: Order) =>
  workedOut({ lines: [], bills: [{ item: [], subtotal: 0, total: 0 }] }, [tender], docketOf(order), {
    nodiscount: [],
    nosurcharge: [],
    allExempt: false,
  });
