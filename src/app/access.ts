import type { ActivatedRouteSnapshot, CanActivateFn } from '@angular/router';
import { hasTill, isOwner, isOwnerOrManager, isPlatformStaff, type Shop } from '#records';
import type { SessionUser } from './session/session-user';

/** The shop has closed its till to this member. */
export const isBarred = (user: Pick<SessionUser, 'shopowner' | 'shopPermission'> | null | undefined) =>
  !isOwner(user?.shopowner) && !!user?.shopPermission?.disablePOSAccess;

/** Where somebody stands in their shop: all that the rules of the tools ask about. */
export function toolRightsOf(user: SessionUser | null | undefined, shop: Shop | undefined, buttonLock: boolean) {
  const owner = isOwner(user?.shopowner);
  const permission = user?.shopPermission ?? {};
  return {
    owner,
    permission,
    developer: !!user?.developer,
    features: shop?.testfeature ?? {},
    posType: shop?.POSTYPE,
    pos: !!shop && hasTill(shop),
    barred: isBarred(user),
    locked: buttonLock && !isOwnerOrManager(user?.shopowner),
  };
}

export type ToolRights = ReturnType<typeof toolRightsOf>;

interface Rule {
  usable(rights: ToolRights): boolean | undefined;
  /** Whether the button shows the staff lock, open or closed. */
  showsLock?(rights: ToolRights): boolean;
}

const always = () => true;
const withPosType = ({ posType }: ToolRights) => !!posType;
const admitted = ({ barred }: ToolRights) => !barred;
const unlocked = ({ barred, locked }: ToolRights) => !barred && !locked;
const customerFacing: Rule = { usable: ({ pos, barred }) => pos && !barred };

/** Who may use which tool. Where a rule asks for a permission itself and not for `barred`, it holds for owners too. */
const rules = {
  orders: { usable: admitted },
  kitchen: { usable: ({ pos, permission }) => pos && !permission.disablePOSAccess },
  booking: { usable: ({ owner, barred, permission }) => owner || !(barred || permission.disableBookingAccess) },
  report: {
    usable: ({ pos, barred, locked, permission }) => pos && !barred && (permission.checkReport ?? !locked),
    showsLock: withPosType,
  },
  payout: { usable: unlocked, showsLock: withPosType },

  shopCard: { usable: admitted },
  shopInfo: { usable: unlocked, showsLock: always },
  staff: { usable: rights => rights.pos && unlocked(rights), showsLock: ({ pos }) => pos },
  roster: { usable: always },
  settings: { usable: unlocked, showsLock: always },
  notifications: { usable: always },

  customerScreen: customerFacing,
  promotions: customerFacing,
  pickupBoard: customerFacing,
  customerTablet: customerFacing,
  waitlist: { usable: ({ permission }) => !permission.disablePOSAccess && !permission.disableWaitlist },
  sms: { usable: ({ developer, features, barred }) => developer || (features.smsMarketing && !barred) },
  loyalty: { usable: ({ features }) => features.giftcard || features.voucher || features.rewards },
  expense: { usable: ({ developer, features }) => developer || features.expenseManage },
  developer: { usable: always },

  key: { usable: admitted },
} satisfies Record<string, Rule>;

export type ToolName = keyof typeof rules;

export const toolNames = Object.keys(rules) as ToolName[];

export function accessTo(tool: ToolName, rights: ToolRights): { usable: boolean; lock?: 'open' | 'closed' } {
  const rule: Rule = rules[tool];
  return { usable: !!rule.usable(rights), lock: rule.showsLock?.(rights) ? (rights.locked ? 'closed' : 'open') : undefined };
}

/** Pages go by what somebody may do, not by what their shop has: that may still be loading. */
const shopWithEverything: Shop = { POSTYPE: 'table', testfeature: { smsMarketing: true, giftcard: true, expenseManage: true } };

/**
 * What keeps somebody from a tool's page, also when they come by its address. Nothing keeps out an owner, who may still have the flags
 * of an earlier role, nor whoever works for no shop: the pages see to them.
 */
export function barrierTo(tool: ToolName, user: SessionUser | null, buttonLock: boolean): 'permission' | 'staff lock' | undefined {
  if (!user?.shopkey || isOwner(user.shopowner) || isPlatformStaff(user)) return undefined;
  const isUsable = (locked: boolean) => accessTo(tool, toolRightsOf(user, shopWithEverything, locked)).usable;
  if (isUsable(buttonLock)) return undefined;
  return isUsable(false) ? 'staff lock' : 'permission';
}

/** A guard before pages of a tool. */
export interface ToolGuard extends CanActivateFn {
  /** None for a page that is open to everybody. */
  toolOf(page: ActivatedRouteSnapshot): ToolName | undefined;
}

/** The tools to which the open page belongs, by the guards before it. */
export function toolsOpenAt(route: ActivatedRouteSnapshot | null): ToolName[] {
  if (!route) return [];
  const guards = (route.routeConfig?.canActivate ?? []) as Partial<ToolGuard>[];
  return [...guards.flatMap(guard => guard.toolOf?.(route) ?? []), ...toolsOpenAt(route.firstChild)];
}
