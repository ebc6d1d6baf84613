import { deliveriesPath, userPath } from '#records';
import { denied } from '../../errors';
import { actsForPlatform, belongsToShop, profileOf, type Requester, requireSignIn, worksForApprovedShop } from '../access';
import { CALLS_IN_A_DAY, FROM_ONE_SENDER, hasServed, signed } from '../app/send-noti';
import { audienceOf } from '../app/topics';
import type { CloudFunction } from '../function';

/** Tells a customer of the caller's shop, or a driver who works on one of its deliveries, how an order stands. */
export const stateChange: CloudFunction = {
  async get(input, context) {
    requireSignIn(context);
    const uid = input.id('uid');
    const message = { title: input.optionalText('title', 500) ?? '', body: input.text('body', 3000), sound: 'default', data: {} };
    const isKnown = (await actsForPlatform(context)) || (await hasServed(context, uid)) || (await drivesFor(context, uid));
    if (!isKnown || (await audienceOf(context, uid)) !== 'person') throw denied('This person has no order at your shop.');
    await context.limits.spend(`push/${uid}/${context.sender}`, FROM_ONE_SENDER);
    await context.limits.spend(`push/${uid}/${context.sender}/day`, CALLS_IN_A_DAY);
    await context.push.send(uid, { ...message, ...(await signed(message, context, uid)) });
    return { sent: true };
  },
};

async function drivesFor(requester: Requester, driver: string) {
  const shopkey = (await profileOf(requester))?.shopkey;
  if (!shopkey || !(await belongsToShop(requester, shopkey))) return false;
  // A shop can write anybody's id into its own delivery, and anybody can open a shop.
  if (!(await requester.documents.get(userPath(driver)))?.driver || !(await worksForApprovedShop(requester))) return false;
  const jobs = await requester.documents.list({
    collection: deliveriesPath,
    where: [
      ['delivery.uid', '==', driver],
      ['shop.shopkey', '==', shopkey],
    ],
    limit: 1,
  });
  return jobs.length > 0;
}
