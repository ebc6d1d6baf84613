import {
  DAY_MS,
  deliveriesPath,
  type DeliveryJob,
  deliveryPath,
  DeliveryStatus,
  HOUR_MS,
  isVoided,
  moneyText,
  openNow,
  type Order,
  orderPath,
  ordersPath,
  refundCheckPath,
  OrderState,
  type Shop,
  shopClock,
  shopPath,
  ShopStatus,
  type Stamp,
  toDate,
  userPath,
} from '#records';
import { deleteField, type Documents, type Reader, type Transaction } from '../documents';
import type { Job, Trigger } from '../function';
import { oneByOne } from '../one-by-one';
import { askForRefund, plainName, tellStaff } from '../tell-staff';

const { open, accepted, pickedUp, onTheWay, arriving, delivered, cancelled } = DeliveryStatus;
const HAS_FOOD: DeliveryStatus[] = [pickedUp, onTheWay, arriving];
const HAS_DRIVER = [accepted, ...HAS_FOOD];
const CALLED_OFF = { status: cancelled, delivery: null };

/** Later nobody expects the food any more, and the shop's board may have left the order's day. */
const LONGEST_SEARCH_MS = 2 * HOUR_MS;
/** Staff may stay on after closing time for a driver who is about to come. */
const LONGEST_STAY_MS = HOUR_MS / 2;
/** The driver may have accepted it late, and the kitchen may be slow. */
const LONGEST_WAY_MS = 3 * HOUR_MS;
/** After the time for which the driver has promised the food himself. */
const LONGEST_DELAY_MS = HOUR_MS;

/**
 * An order that is cancelled or voided ends its delivery. But whoever has delivered has earned the fee, and a void of what was done leaves a
 * driver alone who has the food: he brings it.
 */
const endsJob = ({ detail }: Order, status: DeliveryStatus) =>
  status !== delivered && (detail?.state === OrderState.cancelled || (isVoided(detail?.shopkey) && !HAS_FOOD.includes(status)));

/** Done may mean that the shop has brought it, and at some shops only that it is cooked. */
const askWhoBroughtIt = (transaction: Transaction, id: string, { shop }: DeliveryJob, why: string) =>
  shop && askForRefund(transaction, shop.shopkey, id, `${why} If nobody has brought it, please cancel and refund it.`);

function endSearch(transaction: Transaction, id: string, job: DeliveryJob, order: Order | undefined, isHandedOver = false) {
  transaction.update(deliveryPath(id), CALLED_OFF);
  if (!order || endsJob(order, open)) return;
  const { orderno, deliveryfee } = job.order;
  const [note, why] = isHandedOver
    ? ['Handed over without a driver.', `#${orderno} was handed over without a driver.`]
    : ['No driver has taken this delivery.', `No driver has taken the delivery of #${orderno}.`];
  // No docket shows the fee.
  const fetched = `If its guest has fetched it, please refund only the delivery fee of ${moneyText(deliveryfee)}.`;
  const mayBeFetched = order.detail?.state === OrderState.done && deliveryfee;
  transaction.update(orderPath(id), { 'orderinfo.systemcomment': note });
  askWhoBroughtIt(transaction, id, job, mayBeFetched ? `${why} ${fetched}` : why);
}

/** The number is the one that he signs in with. */
async function driverText(reader: Reader, uid: string) {
  const { name, contact } = (await reader.get(userPath(uid))) ?? {};
  const who = [plainName(name), contact].filter(Boolean).join(', ');
  return who ? `The driver (${who})` : 'The driver';
}

/**
 * Ends a delivery with its order. Here and not on the tills: one without a connection knows no jobs. What the shop hands over while it
 * still looks for a driver needs none any more, but the hall may only have carried the dishes to the counter. The search goes on when
 * that is taken back, or more is cooked, unless staff have answered the question who brought it.
 */
export const endJob: Trigger<Order> = {
  collection: ordersPath,
  async changed({ id, before, after }, { documents, now }) {
    const hasMoved = before.detail?.state !== after.detail?.state || before.detail?.shopkey !== after.detail?.shopkey;
    if (!hasMoved || after.orderinfo?.pickup !== 'delivery') return;
    const isHandedOver = before.detail?.state === OrderState.ready && after.detail?.state === OrderState.done;
    const isTakenBack = before.detail?.state === OrderState.done && after.detail?.state !== OrderState.done;
    await documents.transaction(async transaction => {
      const job = await transaction.get(deliveryPath(id));
      if (!job) return;
      if (endsJob(after, job.status)) transaction.update(deliveryPath(id), CALLED_OFF);
      else if (isHandedOver && job.status === open) endSearch(transaction, id, job, after, true);
      else if (isTakenBack && job.status === cancelled && !isOverdue({ ...job, status: open }, undefined, now)) {
        const question = refundCheckPath(after.detail.shopkey, id);
        if (!(await transaction.get(question))) return;
        transaction.update(deliveryPath(id), { status: open });
        transaction.update(orderPath(id), { 'orderinfo.systemcomment': deleteField() });
        transaction.delete(question);
      }
    });
  },
};

/** Every driver sees the open jobs, but only the one who has accepted may know who the customer is. */
const offerAgain = (id: string, documents: Documents) =>
  documents.transaction(async transaction => {
    const [job, order] = await Promise.all([transaction.get(deliveryPath(id)), transaction.get(orderPath(id))]);
    if (job?.status !== open) return order;
    transaction.update(deliveryPath(id), {
      status: order && endsJob(order, open) ? cancelled : open,
      isMissed: deleteField(),
      'customer.name': deleteField(),
      'customer.contact': deleteField(),
    });
    // A tablet would have it cooked for nobody.
    if (order?.detail.state === OrderState.new) transaction.update(orderPath(id), { 'detail.state': OrderState.awaitingDriver });
    return order;
  });

/** What the shop is told of a driver who has left. He need not have reported the pick-up, where it has marked the order as done. */
function whoHasFood({ status, order: { orderno } }: DeliveryJob, order: Order | undefined) {
  const hadFood = HAS_FOOD.includes(status);
  const isOff = order && endsJob(order, open);
  const waits = 'ask him for the food: the customer still waits for it, and has paid.';
  if (hadFood && isOff) return `has picked up #${orderno}, which is cancelled. Please ask him for the food: he gets no fee for his way.`;
  if (hadFood) return `has picked up #${orderno} and then given up its delivery. Please ${waits}`;
  if (isOff || order?.detail.state !== OrderState.done) return undefined;
  return `has given up the delivery of #${orderno}, which is done. If you have handed it to him, please ${waits}`;
}

/**
 * Looks for the next driver when one gives a delivery up, and tells one who is called off. In either case the shop hears who has its food:
 * the job no longer names him.
 */
export const driverLeft: Trigger<DeliveryJob> = {
  collection: deliveriesPath,
  async changed({ id, before, after }, { documents, push }) {
    const { delivery: driver, shop } = before;
    if (!driver || !HAS_DRIVER.includes(before.status)) return;
    // The shop may have been told that he had not reported it.
    if (after.status === delivered && before.isMissed && shop) await documents.delete(refundCheckPath(shop.shopkey, id));
    const isCancelled = after.status === cancelled;
    if (!isCancelled && after.status !== open) return;
    const text = whoHasFood(before, await offerAgain(id, documents));
    if (text && shop) await tellStaff(documents, shop.shopkey, `given-up-${id}`, `${await driverText(documents, driver.uid)} ${text}`);
    const body = `#${before.order.orderno}`;
    if (isCancelled) await push.send(driver.uid, { title: 'This order has been cancelled', body, sound: 'default', data: {} });
  },
};

/** The shop was open when the order came, or shortly before, and its staff have gone home. An older one may have no time zone, and be two hours behind. */
function hasClosed(shop: Shop | undefined, placed: Date, now: Date) {
  if (shop?.status === ShopStatus.temporarilyClosed) return true;
  const isOpen = (moment: Date) => !!shop?.timeZoneId && openNow(shop.openhours, shopClock(shop, moment)).open;
  const wasOpen = (moment: Date) => isOpen(new Date(moment.getTime() - LONGEST_STAY_MS));
  return (isOpen(placed) || wasOpen(placed)) && !wasOpen(now) && !isOpen(now);
}

/** Nobody takes it, or its driver should have reported by now. */
function isOverdue({ status, isMissed, createdDate, estimatetime }: DeliveryJob, shop: Shop | undefined, now: Date) {
  const isPast = (time: Stamp | undefined, ms: number) => !!time && toDate(time).getTime() + ms <= now.getTime();
  if (status === open) return isPast(createdDate, LONGEST_SEARCH_MS) || hasClosed(shop, toDate(createdDate), now);
  const hasFood = HAS_FOOD.includes(status);
  return !isMissed && (isPast(createdDate, LONGEST_WAY_MS) || (hasFood && isPast(estimatetime, LONGEST_DELAY_MS)));
}

/**
 * Takes deliveries that no driver has accepted in time off the drivers' screens, and tells their shops that a customer may wait for the
 * money. One that has a driver stays: he may have brought it, and his phone be flat.
 */
export const endOverdue: Job = {
  schedule: { everyMinutes: 10 },
  async run({ documents, now }) {
    const running = await documents.list({
      collection: deliveriesPath,
      where: [
        ['status', 'in', [open, ...HAS_DRIVER]],
        ['createdDate', '<=', new Date(now.getTime() - LONGEST_STAY_MS)],
        ['createdDate', '>', new Date(now.getTime() - 7 * DAY_MS)],
      ],
      orderBy: [['createdDate', 'desc']],
    });
    await oneByOne(running, async ({ id, data }) => {
      const shop = data.shop && (await documents.get(shopPath(data.shop.shopkey)));
      if (!isOverdue(data, shop, now)) return;
      await documents.transaction(async transaction => {
        const [job, order] = await Promise.all([transaction.get(deliveryPath(id)), transaction.get(orderPath(id))]);
        if (job?.status !== data.status || job.delivery?.uid !== data.delivery?.uid) return;
        if (!job.delivery) return endSearch(transaction, id, job, order);
        const driver = await driverText(transaction, job.delivery.uid);
        const step = HAS_FOOD.includes(job.status) ? 'delivery' : 'pick-up';
        transaction.update(deliveryPath(id), { isMissed: true });
        askWhoBroughtIt(transaction, id, job, `${driver} has not reported the ${step} of #${job.order.orderno}. Please ask him.`);
      });
    });
  },
};
