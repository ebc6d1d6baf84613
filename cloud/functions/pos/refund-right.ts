import { mayRefund } from '#records';
import { isAdministrator, standingAt, uidOf } from '../access';
import { type Context, trySpend } from '../function';
import { RefundRefused } from './refund-in-turn';

/**
 * Whether the caller may refund what was paid in the app. Undefined while the shop has not settled that: then staff may on a bill, but not
 * on an order.
 */
export async function refundRight(context: Context, shopkey: string): Promise<boolean | undefined> {
  if (await isAdministrator(context)) return true;
  const { isMember, role, permission } = await standingAt(context, shopkey);
  return isMember ? mayRefund(role, permission) || permission?.refundable : undefined;
}

/** Of an online payment. */
export async function countRefund(shopkey: string, context: Context) {
  if (!(await trySpend(context.limits, 'refunds', shopkey, uidOf(context))))
    throw new RefundRefused('These are too many refunds for one hour. This one was not made: please try again in an hour.');
}
