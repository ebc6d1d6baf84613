/*
 * Tries what the access tables leave out: live queries that lose their right while they run, and
 * tokens that must not be accepted at all. Each test has a town of its own.
 */
import { collection, getCountFromServer, query, where } from 'firebase/firestore';
import { expect, it } from 'vitest';
import { follow } from '../../firestore/sdk.fixture';
import { hoursAgo, type TokenFor, townSeenBy } from './town.fixture';

const ofShop = where('detail.shopkey', '==', 'cafe');

// The shop's uid still names the owner, so that row also sets holderRemoved.
it.each([
  ['staff', { members: ['owner'] }],
  ['owner', { members: ['staff'], holderRemoved: true }],
] as const)("ends the live queries of %s when taken off the shop's members, and no others", async (who, removal) => {
  const { db, stored } = await townSeenBy(who);
  const [orders, menu] = [follow(query(collection(db, 'order'), ofShop)), follow(collection(db, 'list/cafe/menu'))];
  await expect.poll(() => [orders.ids, menu.ids]).toEqual([['a'], ['latte']]);

  stored.update('list/cafe', removal);
  await expect.poll(() => orders.failure).toBe('permission-denied');
  // The dish is added after the orders have failed, so its arrival proves that the menu's query
  // still runs.
  stored.set('list/cafe/menu/mocha', { name: 'Mocha' });
  await expect.poll(() => menu.ids).toEqual(['latte', 'mocha']);
});

// ID tokens last an hour, so one issued two hours ago has expired.
it.each<[string, TokenFor]>([
  ['has expired', (accounts, project, uid) => accounts.idToken(project, uid, { now: hoursAgo(2).getTime() })],
  ['is of another project', (accounts, _project, uid) => accounts.idToken('support', uid)],
  [
    "bears the signature of somebody else's",
    (accounts, project, uid) => {
      const [header, claims] = accounts.idToken(project, uid).split('.');
      // The admin's header and claims get the signature from the customer's token.
      return [header, claims, accounts.idToken(project, 'customer').split('.')[2]].join('.');
    },
  ],
])("an administrator's token that %s is refused", async (_why, tokenFor) => {
  const { db } = await townSeenBy('admin', { tokenFor });
  await expect(getCountFromServer(collection(db, 'order'))).rejects.toMatchObject({ code: 'unauthenticated' });
});
