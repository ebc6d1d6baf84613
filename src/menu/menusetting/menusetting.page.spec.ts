/*
 * Runs the overview page against a test project: it waits for the grid, changes a price in the
 * database, and then checks that leaving the page ends its live query.
 */
import { describe, expect, it } from 'vitest';
import { deviceOn, menuItem, projectWith, shop, user } from '#testing';
import { MenusettingPage } from './menusetting.page';

describe('the menu overview', () => {
  it("lists the items in the shop's order of categories, follows changes, and lets go when it is left", async () => {
    // The blank in this slug is deliberate: the pie must still land under Mains.
    const newOrderedCate = [
      { name: 'Mains', slug: 'Ma ins' },
      { name: 'Hot Drinks', slug: 'hotdrinks' },
    ];
    const project = await projectWith({
      'list/cafe1': shop({ uid: 'owner', members: ['owner'], newOrderedCate }),
      'user/owner': user({ shopkey: 'cafe1' }),
      'list/cafe1/menu/latte': menuItem(),
      'list/cafe1/menu/pie': menuItem({ category: 'Mains', price_pickup: 12 }),
      'list/cafe1/menu/stray': menuItem({ category: 'Unlisted' }),
    });
    const page = (await deviceOn(project, { uid: 'owner', session: true })).make(MenusettingPage);
    // Sums up each section as its name and takeaway prices. The stray item's category is not in
    // the shop's list, so it must appear in no section.
    const grid = () => page.sections?.map(({ name, items }) => `${name}: ${items.map(({ data }) => data.price_pickup).join()}`);
    await page.ngOnInit();
    await expect.poll(grid).toEqual(['Mains: 12', 'Hot Drinks: 4.5']);
    await project.db.update('list/cafe1/menu/latte', { price_pickup: 5 });
    await expect.poll(grid).toEqual(['Mains: 12', 'Hot Drinks: 5']);

    const menuQueries = () => project.liveQueries.filter(({ description }) => description.includes('menu'));
    // Counted while the page is open, so that the empty list after ngOnDestroy proves a release.
    expect(menuQueries()).toHaveLength(1);
    page.ngOnDestroy();
    await expect.poll(menuQueries).toEqual([]);
  });
});
