import { docPath } from '#records';
import { runningJobsOf } from '#records/delivery-log';
import { denied } from '../../errors';
import { type Requester, requireSignIn, uidOf } from '../access';
import type { CloudFunction } from '../function';

const announcedPath = (orderkey: string) => docPath<{ driver: string }>('server/delivery/announced', orderkey);

/**
 * The caller's running deliveries to this person. Drivers write themselves into a job, so it counts only once `newOrderwithAccept` has let them
 * through, and has added the customer's number.
 */
export async function deliveriesTo(requester: Requester, customer: string) {
  const running = await requester.documents.list(runningJobsOf(uidOf(requester) ?? ''));
  return running.filter(({ data }) => data.customer?.uid === customer && data.customer.contact !== undefined);
}

/** Tells the customer `uid` that the caller is nearly there, once for each delivery. The shop's name is the job's own. */
export const arrivesoon: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const { documents, push } = context;
    const [customer, driver] = [input.id('uid'), uidOf(context) ?? ''];
    const [job] = (await deliveriesTo(context, customer)).sort((a, b) => b.data.status - a.data.status);
    if (!job) throw denied('You are not delivering to this person.');

    const isNews = await documents.transaction(async transaction => {
      if ((await transaction.get(announcedPath(job.id)))?.driver === driver) return false;
      transaction.set(announcedPath(job.id), { driver });
      return true;
    });
    const body = `Your order from ${job.data.shop?.name || 'the restaurant'} is almost there.`;
    if (isNews) await push.send(customer, { title: 'Driver is arriving', body, sound: 'default', data: {} });
    return { sent: true };
  },
};
