/*
 * Decides which tools of a shop somebody may use and whether a button shows the staff lock.
 * `standingOf` boils user, shop and lock down to a few facts, each entry of `rules` judges those
 * facts, and `accessTo` gives the verdict for one tool. Nothing is stored, so a changed lock or
 * permission counts as soon as a new standing is made.
 */
import type { SessionUser } from '#app';
import { isOwner, isOwnerOrManager, type Shop } from '#records';

/** Where somebody stands in their shop: all that the rules of the tools ask about. */
export function standingOf(user: SessionUser | null | undefined, shop: Shop | undefined, buttonLock: boolean) {
  const owner = isOwner(user?.shopowner);
  // Without permissions nothing is barred, since the `disable` flags count only when set.
  const permission = user?.shopPermission ?? {};
  return {
    owner,
    permission,
    developer: !!user?.developer,
    features: shop?.testfeature ?? {},
    posType: shop?.POSTYPE,
    /** The shop has more than the basic till. */
    pos: !!shop?.POSTYPE && shop.POSTYPE !== 'basic',
    barred: !owner && !!permission.disablePOSAccess,
    locked: buttonLock && !isOwnerOrManager(user?.shopowner),
  };
}

export type Standing = ReturnType<typeof standingOf>;

interface Rule {
  /**
   * May be `undefined` when a feature or permission is missing; `accessTo` turns that into false.
   */
  usable(standing: Standing): boolean | undefined;
  /** Whether the button shows the staff lock, open or closed. */
  showsLock?(standing: Standing): boolean;
}

const always = () => true;
/**
 * Also true for the basic till, unlike `pos`.
 */
const withPosType = ({ posType }: Standing) => !!posType;
const admitted = ({ barred }: Standing) => !barred;
/**
 * Owners and managers are never `locked`, but a manager can still be barred.
 */
const unlocked = ({ barred, locked }: Standing) => !barred && !locked;
const customerFacing: Rule = { usable: ({ pos, barred }) => pos && !barred };

/** Who may use which tool. Where a rule asks for a permission itself and not for `barred`, it holds for owners too. */
const rules = {
  orders: { usable: admitted },
  kitchen: { usable: ({ pos, permission }) => pos && !permission.disablePOSAccess },
  booking: { usable: ({ owner, barred, permission }) => owner || !(barred || permission.disableBookingAccess) },
  report: {
    // `??` lets an explicit permission decide either way: true opens the report behind a closed
    // lock, false closes it behind an open one. Only when it is unset does the lock decide.
    usable: ({ pos, barred, locked, permission }) => pos && !barred && (permission.checkReport ?? !locked),
    showsLock: withPosType,
  },
  payout: { usable: unlocked, showsLock: withPosType },

  shopCard: { usable: admitted },
  shopInfo: { usable: unlocked, showsLock: always },
  staff: { usable: standing => standing.pos && unlocked(standing), showsLock: ({ pos }) => pos },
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

/**
 * `satisfies` checks the table without widening its keys, so a new entry in `rules` extends this
 * union by itself.
 */
export type ToolName = keyof typeof rules;

/**
 * In the order of the table, which callers that compare or show the names as a list depend on.
 */
export const toolNames = Object.keys(rules) as ToolName[];

export function accessTo(tool: ToolName, standing: Standing): { usable: boolean; lock?: 'open' | 'closed' } {
  // Typed as `Rule`, because entries without `showsLock` would otherwise not allow it to be read.
  const rule: Rule = rules[tool];
  // The two answers are independent: staff with `checkReport` and the lock on get a usable report
  // whose button still shows "closed".
  return { usable: !!rule.usable(standing), lock: rule.showsLock?.(standing) ? (standing.locked ? 'closed' : 'open') : undefined };
}
