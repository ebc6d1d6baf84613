/*
 * Follows the branch popover from the greeting of a shop page to the move to another branch. The
 * tests vary what the phone has stored and which code was scanned, and then look at what popped
 * up, in which order.
 */
import { expect, it } from 'vitest';
import { DeviceStorage } from '#platform';
import { shop } from '#testing/records';
import { cafe, phoneOn, visit } from '../shop/shop.fixture';
import { FRANCHISE_CLICKS } from './franchise-clicks';
import { FranchiselistPage } from './franchiselist.page';

/**
 * The name holds a slash and angle brackets, to show that it survives both the message and the
 * address.
 */
const franchise = () =>
  cafe({ franchiseAlert: true, franchiseList: [{ shopkey: 'north' }], notice: 'Hello', notice_autopopup: true }, undefined, {
    'list/north': shop({ name: 'Fish/Chips <North>' }),
  });

/**
 * Has no `shopname`, so a later click has to supply it.
 */
const clickedAgo = (minutes: number) => ({ franchiseClicked: [{ shopkey: 'cafe1', dateNumber: Date.now() - minutes * 60_000 }] });

// Six minutes is just past the five for which a click counts; a table's guest gets the notice
// alone.
it.each([
  { who: 'a new takeaway customer', stored: {}, qrkey: 'tw', sees: ['popover', 'modal'] },
  { who: 'who chose this branch 6 minutes ago', stored: clickedAgo(6), qrkey: 'tw', sees: ['popover', 'modal'] },
  { who: "a table's guest", stored: {}, qrkey: 't5', sees: ['modal'] },
])('$who is greeted by $sees', async ({ stored, qrkey, sees }) => {
  const device = await phoneOn(await franchise(), { stored });
  await visit(device, { qrkey });
  await expect.poll(() => device.person.seen.map(({ kind }) => kind), { timeout: 10_000 }).toEqual(sees);
});

it('after "Start Order" neither branches nor notice come up again', async () => {
  // An hour-old click would not silence the greeting, so the silence below comes from `save`.
  const device = await phoneOn(await franchise(), { stored: clickedAgo(60) });
  await device.make(FranchiselistPage, { shopkey: 'cafe1', title: 'Test Cafe' }).save();
  expect(await device.get(DeviceStorage).get(FRANCHISE_CLICKS)).toMatchObject([{ shopkey: 'cafe1', shopname: 'Test Cafe' }]);

  const page = await visit(device);
  await page.franchise.greet();
  expect(device.person.seen).toEqual([]);
});

it('names the other branches and moves to one after asking', async () => {
  const device = await phoneOn(await franchise());
  // There is no shop record for `closed`, which is how a removed branch looks.
  const franchiseList = [{ shopkey: 'north' }, { shopkey: 'closed' }];
  const popover = device.make(FranchiselistPage, { title: 'Test Cafe', franchiseList });
  await popover.getFranchiseInfo();
  // The opener's own array is checked, as the popover writes into its entries.
  expect(franchiseList).toMatchObject([
    { name: 'Fish/Chips <North>', isGone: false },
    { isGone: true, loading: false },
  ]);

  void popover.moveShop(franchiseList[0]);
  await device.person.tap('Sure');
  expect(device.person.alerts).toEqual(['Now you are on\nTest Cafe\nAre you sure you want to move to \nFish/Chips <North>?']);
  // An encoded slash keeps the name within one segment of the path.
  expect(device.navigation.visited).toEqual(['/home/list/shop/north/Fish%2FChips%20%3CNorth%3E']);
});
