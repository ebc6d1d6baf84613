/*
 * Holds the access rules against tables of people and shops. Each case names the tools that must
 * be closed, and the rest must be usable, so a rule that becomes too strict fails just as one that
 * becomes too loose. A second table checks the lock shown on a button, which is decided apart from
 * whether the tool may be used.
 */
import { expect, it } from 'vitest';
import type { SessionUser } from '#app';
import type { Shop } from '#records';
import { accessTo, toolRightsOf, type ToolName, toolNames } from './access';

interface Case {
  who: string;
  user: Partial<SessionUser>;
  shop?: Shop;
  unlocked?: boolean;
  closed: ToolName[];
}

/**
 * A case's `shop` is spread over this one level deep, so `testfeature: {}` removes all three
 * features and `POSTYPE: undefined` removes the till.
 */
const everyFeature: Shop = { POSTYPE: 'table', testfeature: { smsMarketing: true, voucher: true, expenseManage: true } };
const staff = (shopPermission = {}) => ({ shopowner: 'staff' as const, shopPermission });
/**
 * In the order of the rules, because the lock test below compares it as a list.
 */
const behindLock: ToolName[] = ['report', 'payout', 'shopInfo', 'staff', 'settings'];
const screens: ToolName[] = ['customerScreen', 'promotions', 'pickupBoard', 'customerTablet'];
const needPos: ToolName[] = ['kitchen', 'report', 'staff', ...screens];

/**
 * The lock counts as closed unless a case says `unlocked`.
 */
const rights = ({ user, shop, unlocked }: Pick<Case, 'user' | 'shop' | 'unlocked'>) =>
  toolRightsOf({ uid: 'u', ...user }, { ...everyFeature, ...shop }, !unlocked);

// The report shows the order of its conditions. `checkReport: true` opens it to staff despite the
// lock, `false` closes it even after unlocking, and for the barred manager `true` does not help. A
// barred owner loses just the kitchen and the waitlist, whose rules read the permission itself. A
// developer gets sms and expense without the features, but not loyalty.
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

// With the basic till the staff tool shows no lock, as it needs more than that till. Without any
// till the report and payout locks vanish too, which leaves the two tools that show theirs in
// every shop.
it.each<[Shop['POSTYPE'], ToolName[]]>([
  ['table', behindLock],
  ['basic', ['report', 'payout', 'shopInfo', 'settings']],
  [undefined, ['shopInfo', 'settings']],
])('shows the locks of a shop whose POS is %s: closed to staff, open to a manager', (POSTYPE, tools) => {
  // Looks at the lock alone, so a tool can be listed here although it is not usable, like the
  // report with the basic till.
  const withLock = (user: Case['user'], lock: string) =>
    toolNames.filter(tool => accessTo(tool, rights({ user, shop: { POSTYPE } })).lock === lock);
  expect(withLock(staff(), 'closed')).toEqual(tools);
  expect(withLock({ shopowner: 'manager' }, 'open')).toEqual(tools);
});
