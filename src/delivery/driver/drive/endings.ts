import { deleteField, increment, serverTime, type Writes } from '#platform';
import { deliveryPath, DeliveryStatus, orderPath, OrderState, userPath } from '#records';
import { askOnce, tellFailure, tellIfQueued } from '#ui';
import type { DriverPage } from '../driver.page';
import type { Job } from '../job';

export async function sureComplete(page: DriverPage) {
  const job = page.item;
  if (!job) return;
  const ask = () => page.messages.confirm({ header: 'Are you sure this service is done?', ok: 'Yes, I am', cancel: 'No' });
  if (page.deliverystatus >= DeliveryStatus.onTheWay || (await askOnce(page.heldForJob, 'complete', ask))) await completed(page, job);
}

/** One commit, which the rules take only once: a delivery is never counted twice. */
async function completed(page: DriverPage, job: Job) {
  const { user } = page.gv;
  if (!user) return;
  page.getdriverdata();
  await end(page, job, 'The delivery was not completed.', writes => {
    writes.update(deliveryPath(job.id), { status: DeliveryStatus.delivered });
    writes.update(orderPath(job.order.orderkey), { 'detail.state': OrderState.done });
    writes.update(userPath(user.uid), {
      'deliverydata.firstdelivery': user.deliverydata?.firstdelivery ? undefined : serverTime(),
      'deliverydata.deliverycount': increment(1),
    });
  });
}

/** The next driver starts without this one's estimate and notices. */
export async function canceldelivery(page: DriverPage) {
  const job = page.item;
  const buttons = ['Give up this delivery', { text: 'Keep going', role: 'cancel' }] as const;
  if (!job || !(await askOnce(page.heldForJob, 'give up', () => page.messages.alert({ header: 'Do you want to cancel?', buttons }))))
    return;
  const afresh = { estimatetime: deleteField(), sentWaitingNoti: deleteField(), sentArrivingNoti: deleteField() };
  const isGivenUp = await end(page, job, 'The delivery is still yours.', writes =>
    writes.update(deliveryPath(job.id), { status: DeliveryStatus.open, delivery: null, ...afresh }),
  );
  if (isGivenUp) await page.nav.navigateBack('/home');
}

/** The job leaves the screen at once, and comes back when the write is refused. */
async function end(page: DriverPage, job: Job, whatFailed: string, fill: (writes: Writes) => void): Promise<boolean> {
  if (page.held.has(`ending ${job.id}`)) return false;
  page.ended.add(job.id);
  try {
    const storing = page.db.batch(fill, undefined, `the delivery of order #${job.order.orderno}`);
    tellIfQueued(page.messages, await page.held.latest(`ending ${job.id}`, storing));
    return true;
  } catch (error) {
    page.ended.delete(job.id);
    tellFailure(page.messages, whatFailed, error);
    return false;
  } finally {
    page.held.release(`ending ${job.id}`);
  }
}

/** A driver who has other jobs stays with them. */
export async function ordercancelled(page: DriverPage, { id, order }: Job) {
  if (page.ended.has(id)) return;
  page.ended.add(id);
  const hasOthers = () => page.acceptedList?.some(other => other.id !== id);
  const subHeader = hasOthers() ? `#${order.orderno}` : undefined;
  const tell = () => page.messages.alert({ header: 'This order has been cancelled', subHeader, buttons: ['Got it'] });
  if ((await askOnce(page.held, `cancelled ${id}`, tell)) && !hasOthers()) await page.nav.navigateBack('/home');
}

export async function dangerToast({ gv, messages, nav }: DriverPage) {
  const warning = messages.toast('Your service is now on', { color: 'danger', duration: 0, button: 'Back to driving' });
  gv.watchingToast = warning;
  if (await warning.closed) await nav.navigateForward('/driver;ondrive=false');
}
