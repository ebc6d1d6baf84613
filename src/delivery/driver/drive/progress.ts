// A job's way from accepting to the door. Without a connection the steps are queued; the access rules turn away any that
// would undo a cancellation.
import { keepWatchingDoc, Timestamp } from '#platform';
import { type Changes, deliveryPath, DeliveryStatus, type Order, orderPath, OrderState, showsAsPaid } from '#records';
import { pointOf, pointText } from '#records/geo';
import { tellFailure, tellIfQueued } from '#ui';
import type { DriverPage } from '../driver.page';
import { customerPlace, type Job, legsOf, shopPlace, tripOf } from '../job';
import { arrivalEstimate, stepAt } from '../steps';
import { ordercancelled } from './endings';

const FIRST_REMINDER_MS = 1000;
const NEXT_REMINDER_MS = 5000;
/** About every half minute. */
const TICKS_TO_NEW_DIRECTIONS = 6;

/** Follows the job's order to the end. */
export function getcooktime(page: DriverPage, job: Job) {
  page.heldForJob.open('order', () =>
    keepWatchingDoc(page.db, orderPath(job.order.orderkey), {
      next: order => {
        page.order = order;
        if (order?.detail.state === OrderState.awaitingDriver) remindShop(page, job, FIRST_REMINDER_MS);
        else page.heldForJob.release('reminder');
        if (order?.detail.state === OrderState.cancelled) void closeCancelled(page, job);
        else calcEstimatetime(page);
      },
    }),
  );
}

/** Goes on until the order is seen to have reached its shop. */
function remindShop(page: DriverPage, job: Job, ms: number) {
  page.heldForJob.after('reminder', ms, () => {
    remindShop(page, job, NEXT_REMINDER_MS);
    if (page.db.offline) return;
    page.functions
      .get('/newOrderwithAccept', { ok: job.order.orderkey, sk: job.shop?.shopkey }, { relay: true })
      .catch(error => console.warn('The shop has not got the order yet.', error));
  });
}

/** Mostly the shop has closed the job already, and the write is refused. */
async function closeCancelled(page: DriverPage, job: Job) {
  if (page.ended.has(job.id)) return;
  await Promise.all([ordercancelled(page, job), storeQuietly(page, job, { status: DeliveryStatus.cancelled })]);
}

/** For what the driver did not ask for, and need not hear of when the job has moved on meanwhile. */
const storeQuietly = (page: DriverPage, job: Job, changes: Changes<Job>) =>
  page.db.batch(
    writes => writes.update(deliveryPath(job.id), changes),
    async () => console.warn('A job was not updated.', changes),
  );

/** At every tick: moves the job on by where the driver is. */
export async function updateStatus(page: DriverPage) {
  const { item: job, position, deliverystatus: step } = page;
  if (!job || !position) return;
  const next = stepAt(position, step, job);
  if (next === DeliveryStatus.atShop) page.reachedShop = true;
  else if (next) void storeQuietly(page, job, { status: next });

  const isDue = page.count % TICKS_TO_NEW_DIRECTIONS === 0;
  const isOutdated = isDue && (!job.travel || (step === DeliveryStatus.onTheWay && ++page.distanceupdate % 3 !== 0));
  if (isOutdated || next === DeliveryStatus.onTheWay) void checktraveltime(page);
  if ((next ?? step) === DeliveryStatus.arriving) await announce(page, job);
}

/** Tried again at the next tick; the customer gets one notice however often it is asked for. */
async function announce(page: DriverPage, { customer, shop }: Job) {
  if (page.announced || page.db.offline || !customer?.uid) return;
  page.announced = true;
  try {
    await page.functions.get('/arrivesoon', { uid: customer.uid, sn: shop?.name }, { relay: true });
  } catch (error) {
    console.warn('The customer has not heard that the driver is near.', error);
    page.announced = false;
  }
}

export async function checktraveltime(page: DriverPage) {
  const { item: job, position } = page;
  if (!job || !position || page.db.offline) return;
  try {
    const trip = tripOf(job, position, job.status >= DeliveryStatus.pickedUp);
    const travel = await page.heldForJob.latest('travel', page.maps.directions(trip));
    page.item &&= { ...page.item, travel };
    calcEstimatetime(page);
  } catch (error) {
    console.warn('The travel times stay as they are.', error);
  }
}

/** One that could only be queued would be out of date when it arrives. */
export function calcEstimatetime(page: DriverPage) {
  const job = page.item;
  const estimate = job && arrivalEstimate(job, page.deliverystatus, page.order?.detail, new Date(Date.now() + page.clockOffset));
  if (!estimate) return;
  page.estimatetime = estimate;
  if (!page.db.offline) void storeQuietly(page, job, { estimatetime: Timestamp.fromDate(estimate) });
}

export async function pickedup(page: DriverPage) {
  const { item: job, order } = page;
  if (!job || !order || job.status !== DeliveryStatus.accepted) return;
  const leavesBoard = showsAsPaid(order.orderinfo) && !order.detail.processdone;
  const done: Changes<Order> = { 'detail.state': OrderState.done, 'detail.processdone': leavesBoard || undefined };
  try {
    const outcome = await page.db.batch(
      writes => {
        writes.update(orderPath(job.order.orderkey), done);
        writes.update(deliveryPath(job.id), { status: DeliveryStatus.pickedUp });
      },
      undefined,
      `the pick-up of order #${job.order.orderno}`,
    );
    tellIfQueued(page.messages, outcome);
    calcEstimatetime(page);
  } catch (error) {
    tellFailure(page.messages, 'The pick-up was not stored.', error);
  }
}

/** Slides the panel aside, and draws the way from here if there is one. */
export async function showRoute(page: DriverPage, title: 'Restaurant' | 'Customer') {
  const { item: job, position } = page;
  page.mapview = true;
  if (!job || !position) return;
  const trip = { origin: pointText(position), destination: title === 'Restaurant' ? shopPlace(job) : customerPlace(job) };
  try {
    const travel = await page.heldForJob.latest('route', page.maps.directions(trip));
    const [leg] = legsOf({ travel });
    page.shownRoute = leg && { title, end: pointOf(leg.end_location), path: travel.routes[0].path.map(pointOf) };
  } catch (error) {
    tellFailure(page.messages, 'The route did not load.', error);
  }
}
