import { mayRefund, shopPath, shopPermissionsPath, shopRolesPath } from '#records';
import { isAdministrator, isHolderOf, isMemberOf, uidOf } from '../access';
import type { Context } from '../function';

/**
 * Whether the caller may refund what was paid in the app. Undefined while the shop has not settled that: then staff may on a bill, but not
 * on an order.
 */
export async function refundRight(context: Context, shopkey: string): Promise<boolean | undefined> {
  const { documents } = context;
  const uid = uidOf(context) ?? '';
  const [isAdmin, shop, roles, permissions] = await Promise.all([
    isAdministrator(context),
    documents.get(shopPath(shopkey)),
    documents.get(shopRolesPath(shopkey)),
    documents.get(shopPermissionsPath(shopkey)),
  ]);
  if (isAdmin) return true;
  if (!isMemberOf(shop, uid)) return undefined;
  return mayRefund(isHolderOf(shop, uid) ? 'owner' : roles?.[uid], permissions?.[uid]) || permissions?.[uid]?.refundable;
}
