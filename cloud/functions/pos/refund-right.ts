import { mayRefund, SIGN_IN_TO_LEAD } from '#records';
import { isAdministrator, leadsByOwnHand, standingAt } from '../access';
import type { Allowance, Context } from '../function';
import { tellStaffDaily } from '../tell-staff';
import { RefundRefused } from './refund-in-turn';

/** Far more than any café has in an hour. A script would send back all that guests have paid in months, or cost the shop a fee for each cent. */
const REFUNDS_OF_ONE_MEMBER: Allowance = { times: 60, minutes: 60 };
/** By all members together, but for leaders who have just signed in. Or a waiter's script would go on all night. */
const REFUNDS_OF_STAFF: Allowance = { times: 40, minutes: 24 * 60, thenHourly: 5 };
const MANY = `Staff have refunded more than ${REFUNDS_OF_STAFF.times} card payments within a day. Please check that they were meant. For now, the owner and managers can refund more once they have signed in anew.`;

/**
 * Whether the caller may refund what was paid in the app. Undefined while the shop has not settled that: then staff may on a bill, but not
 * on an order.
 */
export async function refundRight(context: Context, shopkey: string): Promise<boolean | undefined> {
  if (await isAdministrator(context)) return true;
  const { isMember, role, permission } = await standingAt(context, shopkey);
  return isMember ? mayRefund(role, permission) || permission?.refundable : undefined;
}

export async function countRefund(shopkey: string, context: Context) {
  const { limits, sender } = context;
  await limits.spend(`refunds/${sender}`, REFUNDS_OF_ONE_MEMBER).catch(() => {
    throw new RefundRefused('These are too many refunds for one hour. This one was not made: please try again in an hour.');
  });
  if (await leadsByOwnHand(context, shopkey)) return;
  await limits.spend(`refunds of staff/${shopkey}`, REFUNDS_OF_STAFF).catch(async () => {
    await tellStaffDaily(shopkey, 'refunds', MANY, context);
    throw new RefundRefused(`Staff have made too many refunds today. ${SIGN_IN_TO_LEAD}`);
  });
}
