import { mayRefund } from '#records';
import { isAdministrator, standingAt } from '../access';
import type { Allowance, Context } from '../function';
import { RefundRefused } from './refund-in-turn';

/** Far more than any café has in an hour. A script would send back all that guests have paid in months, or cost the shop a fee for each cent. */
const REFUNDS_OF_ONE_MEMBER: Allowance = { times: 60, minutes: 60 };

/**
 * Whether the caller may refund what was paid in the app. Undefined while the shop has not settled that: then staff may on a bill, but not
 * on an order.
 */
export async function refundRight(context: Context, shopkey: string): Promise<boolean | undefined> {
  if (await isAdministrator(context)) return true;
  const { isMember, role, permission } = await standingAt(context, shopkey);
  return isMember ? mayRefund(role, permission) || permission?.refundable : undefined;
}

export async function countRefund({ limits, sender }: Context) {
  await limits.spend(`refunds/${sender}`, REFUNDS_OF_ONE_MEMBER).catch(() => {
    throw new RefundRefused('These are too many refunds for one hour. This one was not made: please try again in an hour.');
  });
}
