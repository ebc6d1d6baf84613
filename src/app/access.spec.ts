/*
 * Checks the rules of the tools from two sides: which buttons `accessTo` closes or marks with a
 * lock, and which pages `barrierTo` keeps somebody from. Each case names only what differs from a
 * shop with every feature and a staff lock that is on. The tests go through all of `toolNames` and
 * compare the complete result, so a new tool or a changed rule shows up in every case that it
 * affects.
 */
import { expect, it } from 'vitest';
import type { Shop } from '#records';
import { accessTo, barrierTo, type ToolName, toolNames, toolRightsOf } from './access';
import type { SessionUser } from './session/session-user';

interface Case {
  who: string;
  user: Partial<SessionUser>;
  shop?: Shop;
  /**
   * Left out, it counts as false, and `rights` turns that into a staff lock that is on.
   */
  unlocked?: boolean;
  /**
   * The complete set: a tool that is closed but not listed fails the case just as one that is
   * listed but open.
   */
  closed: ToolName[];
}

/**
 * A case's `shop` is spread over this one level deep. `testfeature: {}` therefore removes all
 * features, and `POSTYPE: undefined` really clears the type, because a spread copies undefined
 * too.
 */
const everyFeature: Shop = { POSTYPE: 'table', testfeature: { smsMarketing: true, voucher: true, expenseManage: true } };
const staff = (shopPermission = {}) => ({ shopowner: 'staff' as const, shopPermission });
/**
 * They stand in the order of `rules`, because the lock test below compares arrays and not sets.
 */
const behindLock: ToolName[] = ['report', 'payout', 'shopInfo', 'staff', 'settings'];
const screens: ToolName[] = ['customerScreen', 'promotions', 'pickupBoard', 'customerTablet'];
/**
 * Their rules ask for `pos`, which a shop with the basic POS lacks just like one without any.
 */
const needPos: ToolName[] = ['kitchen', 'report', 'staff', ...screens];

const rights = ({ user, shop, unlocked }: Pick<Case, 'user' | 'shop' | 'unlocked'>) =>
  toolRightsOf({ uid: 'u', ...user }, { ...everyFeature, ...shop }, !unlocked);

// Two rows show fine points of the rules. With `checkReport: false` the report stays closed even
// when unlocked, since `??` passes over only null and undefined. A barred owner loses `kitchen`
// and `waitlist`, whose rules read `disablePOSAccess` directly, but keeps `booking`, where being
// the owner is enough.
it.each<Case>([
  { who: 'an owner', user: { shopowner: 'owner' }, closed: [] },
  { who: 'an owner of the older kind', user: { shopowner: 1 }, closed: [] },
  { who: 'a manager', user: { shopowner: 'manager' }, closed: [] },
  { who: 'staff', user: staff(), closed: behindLock },
  { who: 'staff who have unlocked', user: staff(), unlocked: true, closed: [] },
  { who: 'staff who may check sales', user: staff({ checkReport: true }), closed: ['payout', 'shopInfo', 'staff', 'settings'] },
  { who: 'staff who may not check sales', user: staff({ checkReport: false }), unlocked: true, closed: ['report'] },
  {
    who: 'staff without bookings and waitlist',
    user: staff({ disableBookingAccess: true, disableWaitlist: true }),
    unlocked: true,
    closed: ['booking', 'waitlist'],
  },
  {
    who: 'a barred manager',
    user: { shopowner: 'manager', shopPermission: { disablePOSAccess: true, checkReport: true } },
    closed: ['orders', 'kitchen', 'booking', 'shopCard', 'waitlist', 'sms', 'key', ...behindLock, ...screens],
  },
  {
    who: 'a barred owner',
    user: { shopowner: 'owner', shopPermission: { disablePOSAccess: true, disableBookingAccess: true } },
    closed: ['kitchen', 'waitlist'],
  },
  { who: 'a shop without POS', user: { shopowner: 'owner' }, shop: { POSTYPE: undefined }, closed: needPos },
  { who: 'a shop with the basic POS', user: { shopowner: 'owner' }, shop: { POSTYPE: 'basic' }, closed: needPos },
  { who: 'a shop without features', user: { shopowner: 'owner' }, shop: { testfeature: {} }, closed: ['sms', 'loyalty', 'expense'] },
  { who: 'its developer', user: { shopowner: 'owner', developer: true }, shop: { testfeature: {} }, closed: ['loyalty'] },
])('closes the right tools to $who', ({ closed, ...rest }) =>
  expect(new Set(toolNames.filter(tool => !accessTo(tool, rights(rest)).usable))).toEqual(new Set(closed)),
);

// Whether a lock is shown is separate from whether the tool is usable. With the basic POS,
// `report` still shows a lock because any POS type is enough for that, while `staff` shows none
// because it needs a till.
it.each<[Shop['POSTYPE'], ToolName[]]>([
  ['table', behindLock],
  ['basic', ['report', 'payout', 'shopInfo', 'settings']],
  [undefined, ['shopInfo', 'settings']],
])('shows the locks of a shop whose POS is %s: closed to staff, open to a manager', (POSTYPE, tools) => {
  // Tools without a lock yield undefined here, so they match neither 'open' nor 'closed'.
  const withLock = (user: Case['user'], lock: string) =>
    toolNames.filter(tool => accessTo(tool, rights({ user, shop: { POSTYPE } })).lock === lock);
  expect(withLock(staff(), 'closed')).toEqual(tools);
  // The staff lock is on here too, but it does not count for managers, so the same tools show it
  // open.
  expect(withLock({ shopowner: 'manager' }, 'open')).toEqual(tools);
});

/**
 * Being barred does not close these pages. The rules of `loyalty` and `expense` look at features,
 * and `barrierTo` assumes a shop that has them.
 */
const openAnyway: ToolName[] = ['roster', 'notifications', 'developer', 'loyalty', 'expense'];
/**
 * The barrier is 'permission' even while the lock is on, because unlocking would not open these
 * tools to a barred member.
 */
const allOthers = Object.fromEntries(toolNames.filter(tool => !openAnyway.includes(tool)).map(tool => [tool, 'permission']));
/**
 * `report` is left out, since `checkReport: true` opens it in spite of the lock. The plain staff
 * row adds it.
 */
const locked = { payout: 'staff lock', shopInfo: 'staff lock', staff: 'staff lock', settings: 'staff lock' };
/**
 * Used for the three people whom these flags must not stop: an owner, an administrator and
 * somebody without a shop.
 */
const barred = { disablePOSAccess: true, checkReport: false };

it.each<{ who: string; user: Partial<SessionUser> | null; unlocked?: boolean; closed: object }>([
  { who: 'a visitor', user: null, closed: {} },
  { who: 'a manager', user: { shopowner: 'manager' }, closed: {} },
  { who: 'staff', user: staff(), closed: { report: 'staff lock', ...locked } },
  { who: 'staff who have unlocked', user: staff(), unlocked: true, closed: {} },
  { who: 'staff who may check sales', user: staff({ checkReport: true }), closed: locked },
  { who: 'staff who may not check sales', user: staff({ checkReport: false }), unlocked: true, closed: { report: 'permission' } },
  { who: 'staff without bookings', user: staff({ disableBookingAccess: true }), unlocked: true, closed: { booking: 'permission' } },
  { who: 'barred staff', user: staff({ disablePOSAccess: true }), closed: allOthers },
  { who: 'a barred manager', user: { shopowner: 'manager', shopPermission: { disablePOSAccess: true } }, closed: allOthers },
  { who: 'an owner with the flags of an earlier role', user: { shopowner: 1, shopPermission: barred }, closed: {} },
  { who: 'a barred administrator', user: { ...staff(barred), admin: true }, closed: {} },
  { who: 'somebody who has left the shop', user: { ...staff(barred), shopkey: null }, closed: {} },
])('lets $who into the right pages by their address', ({ user, unlocked, closed }) => {
  // A visitor stays null, as `&&` stops there. Everybody else works for a shop unless the case
  // overrides `shopkey`, as the row with null does.
  const barriers = toolNames.map(tool => [tool, barrierTo(tool, user && { uid: 'u', shopkey: 'cafe', ...user }, !unlocked)]);
  expect(Object.fromEntries(barriers.filter(([, barrier]) => barrier))).toEqual(closed);
});
