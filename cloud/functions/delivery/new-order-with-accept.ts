import {
  DAY_MS,
  deliveriesPath,
  type DeliveryJob,
  deliveryPath,
  DeliveryStatus,
  type Order,
  orderPath,
  orderRefundPath,
  orderRefundsPath,
  OrderState,
  shopPath,
  toDate,
  withZone,
} from '#records';
import { runningJobsOf } from '#records/delivery-log';
import { runningDay } from '#records/waitlist';
import { denied } from '../../errors';
import { requireSignIn, uidOf } from '../access';
import { ring } from '../app/new-order-notice';
import { type Documents, increment, serverTime, type Transaction } from '../documents';
import { type CloudFunction, type Resources, type Trigger, trySpend } from '../function';

/** The driver's phone asks for the order `ok` to be handed to its shop, until it sees that done. */
export const newOrderwithAccept: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const orderkey = input.id('ok');
    const driver = (await context.documents.get(deliveryPath(orderkey)))?.delivery;
    if (!driver || driver.uid !== uidOf(context)) throw denied('This is not your delivery.');
    await handToShop(orderkey, context);
    return { done: true };
  },
};

/** The phone may go dark in the moment of accepting, and the shop must start cooking all the same. */
export const jobAccepted: Trigger<DeliveryJob> = {
  collection: deliveriesPath,
  async changed({ id, before, after }, resources) {
    if (before.status !== DeliveryStatus.open || after.status !== DeliveryStatus.accepted || !after.delivery) return;
    // The access rules go by that.
    await resources.documents.update(deliveryPath(id), { [`takenBy.${after.delivery.uid}`]: increment(1) });
    await handToShop(id, resources);
  },
};

/** Deliveries of one driver at once: shops cook as soon as they are accepted. Whoever gives each one up never has many, so they count by the hour too. */
const MOST_JOBS = 5;

/** Only an order that still waits for its driver becomes new: not one that is cancelled, nor one that is cooking. */
async function handToShop(orderkey: string, resources: Resources) {
  const { documents, limits } = resources;
  const driver = (await documents.get(deliveryPath(orderkey)))?.delivery?.uid;
  if (!driver) return;
  const isOneTooMany =
    (await documents.list({ ...runningJobsOf(driver), limit: MOST_JOBS + 1 })).length > MOST_JOBS ||
    !(await trySpend(limits, 'accepted deliveries', undefined, driver, 0));
  if (isOneTooMany) return offerAgain(orderkey, driver, documents);

  const handed = await documents.transaction(async transaction => {
    const [order, job] = await Promise.all([transaction.get(orderPath(orderkey)), transaction.get(deliveryPath(orderkey))]);
    if (!order || !job?.delivery) return undefined;
    const { name = null, contact = null } = order.orderinfo;
    const isWaiting = order.detail.state === OrderState.awaitingDriver;
    if (isWaiting) await moveToRunningDay(transaction, orderkey, order, resources.now);
    transaction.update(deliveryPath(orderkey), { 'customer.name': name, 'customer.contact': contact });
    if (!isWaiting) return undefined;
    transaction.update(orderPath(orderkey), { 'detail.state': OrderState.new });
    return order;
  });
  if (!handed) return;
  await trySpend(limits, 'accepted deliveries', undefined, driver);
  await ring(orderkey, handed, resources);
}

/** Boards and kitchens show the orders of the running day: nobody would cook what has waited for its driver past the end of its own. */
async function moveToRunningDay(transaction: Transaction, orderkey: string, { orderinfo, detail }: Order, now: Date) {
  // No search takes a day: this one's shop has been paid for it, and would be again.
  if (now.getTime() - Number(toDate(orderinfo.orderdate)) > DAY_MS) return;
  const shop = await transaction.get(shopPath(detail.shopkey));
  if (!shop || !(Number(toDate(orderinfo.orderdate)) < Number(runningDay(withZone(shop), now).start))) return;
  // Payouts find a refund by the date of its order.
  const refunds = await transaction.list({
    collection: orderRefundsPath,
    where: [
      ['order.detail.shopkey', '==', detail.shopkey],
      ['createdDate', '>=', orderinfo.orderdate],
    ],
  });
  for (const { id, data } of refunds)
    if (data.orderkey === orderkey) transaction.update(orderRefundPath(id), { 'order.orderinfo.orderdate': serverTime() });
  transaction.update(orderPath(orderkey), { 'orderinfo.orderdate': serverTime() });
}

const offerAgain = (orderkey: string, driver: string, documents: Documents) =>
  documents.transaction(async transaction => {
    const job = await transaction.get(deliveryPath(orderkey));
    const isNew = job?.status === DeliveryStatus.accepted && job.delivery?.uid === driver;
    const isWaiting = (await transaction.get(orderPath(orderkey)))?.detail.state === OrderState.awaitingDriver;
    if (isNew && isWaiting) transaction.update(deliveryPath(orderkey), { status: DeliveryStatus.open, delivery: null });
  });
