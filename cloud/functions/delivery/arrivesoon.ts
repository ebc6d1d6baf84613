import { docPath } from '#records';
import { runningJobsOf } from '#records/delivery-log';
import { denied } from '../../errors';
import { requireSignIn, uidOf } from '../access';
import type { CloudFunction } from '../function';

const announcedPath = (orderkey: string) => docPath<{ driver: string }>('server/delivery/announced', orderkey);

/** Tells the customer `uid` that the caller is nearly there, once for each delivery. The shop's name is the job's own. */
export const arrivesoon: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const { documents, push } = context;
    const [customer, driver] = [input.id('uid'), uidOf(context) ?? ''];
    const running = await documents.list(runningJobsOf(driver));
    const [job] = running.filter(({ data }) => data.customer?.uid === customer).sort((a, b) => b.data.status - a.data.status);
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
