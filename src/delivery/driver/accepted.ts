import { errorCode, keepWatching } from '#platform';
import { deliveryPath, DeliveryStatus } from '#records';
import { runningJobsOf } from '#records/delivery-log';
import { askOnce } from '#ui';
import { ordercancelled } from './drive/endings';
import { calcEstimatetime, checktraveltime, getcooktime } from './drive/progress';
import type { DriverPage } from './driver.page';
import type { Job } from './job';
import { keepSearching } from './search/search';

const ESTIMATE_MS = 60_000;

/** Follows the driver's unfinished jobs, and keeps one of them in hand: at first the one that has come least far. */
export function followAccepted(page: DriverPage) {
  const uid = page.gv.user?.uid;
  if (!uid) return;
  page.held.open('accepted', () =>
    keepWatching(page.db, runningJobsOf(uid), {
      next: ({ docs }) => {
        const jobs = docs.map(({ id, data }): Job => ({ ...data, id })).sort((a, b) => a.status - b.status);
        for (const job of page.acceptedList ?? []) if (!jobs.some(({ id }) => id === job.id)) void explainLoss(page, job);
        page.acceptedList = jobs;

        const same = jobs.find(({ id }) => id === page.item?.id);
        if (same) page.item = { ...same, travel: page.item?.travel };
        else takeInHand(page, jobs.at(0));
        keepSearching(page);
      },
    }),
  );
}

/** A cancellation takes the driver off the job, and with that his right to read it. One that he has ended on another device stays readable. */
async function explainLoss(page: DriverPage, job: Job) {
  if (page.ended.has(job.id)) return;
  const isCancelled = page.db.get(deliveryPath(job.id), { serverOnly: true }).then(
    stored => stored?.status === DeliveryStatus.cancelled,
    error => errorCode(error) === 'permission-denied',
  );
  if (await page.held.latest(`loss of ${job.id}`, isCancelled)) await ordercancelled(page, job);
}

export function takeInHand(page: DriverPage, job: Job | undefined) {
  page.heldForJob.releaseAll();
  page.item = job && { ...job, travel: page.deliveryitem.find(({ id }) => id === job.id)?.travel };
  page.order = page.shownRoute = undefined;
  page.reachedShop = page.announced = page.mapview = false;
  page.distanceupdate = 0;
  page.estimatetime = job?.estimatetime?.toDate();
  if (!job) return;

  getcooktime(page, job);
  if (!page.item?.travel) void checktraveltime(page);
  page.heldForJob.every('estimate', ESTIMATE_MS, () => calcEstimatetime(page));
}

export async function selectAccetedDelivery(page: DriverPage) {
  const buttons = (page.acceptedList ?? []).map(({ id, order }) => ({ text: `#${order.orderno}`, value: id }));
  const chosen = await askOnce(page.held, 'jobs', () => page.messages.sheet({ header: 'Select delivery you accepted', buttons }));
  const job = page.acceptedList?.find(({ id }) => id === chosen);
  if (job && job.id !== page.item?.id) takeInHand(page, job);
}
