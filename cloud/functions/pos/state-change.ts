import { deliveriesPath, userPath } from '#records';
import { denied } from '../../errors';
import { actsForPlatform, type Requester, requireSignIn, workplaceOf } from '../access';
import { hasServed, LONGEST_WAIT_MS, sendNotice } from '../app/notices';
import { audienceOf } from '../app/topics';
import type { CloudFunction, Context } from '../function';

/** Tells a customer of the caller's shop, or a driver who works on one of its deliveries, how an order stands. */
export const stateChange: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const uid = input.id('uid');
    const message = { title: input.optionalText('title', 500) ?? '', body: input.text('body', 3000), sound: 'default', data: {} };
    const isKnown = (await actsForPlatform(context)) || (await hasServed(context, uid)) || (await drivesFor(context, uid));
    if (!isKnown || (await audienceOf(context, uid)) !== 'person') throw denied('This person has no order at your shop.');
    await sendNotice(uid, message, context);
    return { sent: true };
  },
};

async function drivesFor(context: Requester & Pick<Context, 'now'>, driver: string) {
  const workplace = await workplaceOf(context);
  // A shop can write anybody's id into its own delivery.
  if (!workplace || !(await context.documents.get(userPath(driver)))?.driver) return false;
  const jobs = await context.documents.list({
    collection: deliveriesPath,
    where: [
      ['delivery.uid', '==', driver],
      ['shop.shopkey', '==', workplace.shopkey],
      ['createdDate', '>', new Date(context.now.getTime() - LONGEST_WAIT_MS)],
    ],
    orderBy: [['createdDate', 'desc']],
    limit: 1,
  });
  return jobs.length > 0;
}
