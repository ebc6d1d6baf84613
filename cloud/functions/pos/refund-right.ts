import { mayRefund } from '#records';
import { isAdministrator, standingAt } from '../access';
import type { Context } from '../function';

/**
 * Whether the caller may refund what was paid in the app. Undefined while the shop has not settled that: then staff may on a bill, but not
 * on an order.
 */
export async function refundRight(context: Context, shopkey: string): Promise<boolean | undefined> {
  if (await isAdministrator(context)) return true;
  const { isMember, role, permission } = await standingAt(context, shopkey);
  return isMember ? mayRefund(role, permission) || permission?.refundable : undefined;
}
