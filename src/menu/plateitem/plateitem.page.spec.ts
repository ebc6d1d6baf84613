/*
 * Tests the plates page against a test project with three plates and three linked items. The cases
 * cover a save after a move and an edit, the removal of used and unused plates, and a page opened
 * without an opener's list.
 */
import { describe, expect, it } from 'vitest';
import { type MenuItem, type PlateItem, plateOf, type Shop } from '#records';
import { deviceOn, menuItem, projectWith, shop, user } from '#testing';
import { PlateitemPage } from './plateitem.page';

const plate = (key: string, price: number): PlateItem => ({ key, name: 'Plate', price, color: 'red' });

/**
 * With an opener, the page gets the shop's key and the list itself. Without one it gets nothing
 * and has to find both through the signed-in user.
 */
async function openPlates(opener = true) {
  const plates = [plate('a', 3), plate('b', 5), plate('c', 7)];
  const project = await projectWith({
    'list/cafe1': shop({ uid: 'owner', members: ['owner'], plateitemList: plates }),
    'user/owner': user({ shopkey: 'cafe1' }),
    'list/cafe1/menu/tuna': menuItem({ selectedPlate: plates[0], selectedPlateIdx: 0, requirePrice: true }),
    'list/cafe1/menu/eel': menuItem({ selectedPlate: plates[1], selectedPlateIdx: 1 }),
    'list/cafe1/menu/lost': menuItem({ selectedPlate: plate('gone', 9), selectedPlateIdx: 2 }),
  });
  const device = await deviceOn(project, { uid: 'owner', session: !opener });
  const page = device.make(PlateitemPage, opener ? { key: 'cafe1', plateitemList: plates } : {});
  page.ngOnInit();
  return { project, page, plates, person: device.person };
}

describe('plates', () => {
  it('keep every item at its own price after a move and an edit, also when the first save is refused', async () => {
    const { project, page, plates, person } = await openPlates();
    // The move turns a, b, c into b, c, a in the same array, so `plates[0]` on the next line is
    // plate b.
    page.doReorder({ detail: { from: 0, to: 2, complete: () => undefined } });
    // Not awaited, because the form stays open until the person confirms it below.
    void page.addplate(plates[0]);
    await person.fill({ name: 'Gold', price: '5.5', color: '' });
    await person.tap('Confirm');
    // Refusing the write to one item must stop the whole batch, so the stored list still begins
    // with a.
    const allow = project.refuse('write', 'list/cafe1/menu/eel');
    await page.save();
    expect([page.saving, person.closings, (await project.db.get<Shop>('list/cafe1'))?.plateitemList?.[0].key]).toEqual([false, [], 'a']);

    allow();
    await page.save();
    const stored = (await project.db.get<Shop>('list/cafe1'))?.plateitemList;
    const items = (await project.db.list<MenuItem>({ collection: 'list/cafe1/menu' })).map(({ data }) => data);
    expect(stored?.map(({ name }) => name)).toEqual(['Gold', 'Plate', 'Plate']);
    // Eel follows b to its new price of 5.5 and tuna keeps 3. The lost item keeps its own 9,
    // although position 2 now holds plate a.
    expect(items.map(item => plateOf(item, stored)?.price)).toEqual([5.5, 9, 3]);
    expect(items[0].selectedPlate).toEqual({ key: 'b', name: 'Gold', price: 5.5, color: 'red' });
    expect(items[2]).toMatchObject({ selectedPlateIdx: 2, requirePrice: false, options: [] });
    expect([person.toasts.at(-1), person.closings.length]).toEqual(['1menu items was not matched plate', 1]);
  });

  it('are removed only when no item uses them', async () => {
    const { page, plates, person } = await openPlates();
    await page.removeplate(plates[0]);
    // Plate c goes although the lost item has position 2, because use is judged by the key, and
    // that item's key is "gone".
    await page.removeplate(plates[2]);
    expect(person.alerts).toEqual([expect.stringMatching(/^Plate menu exists\n1 item\n/)]);
    expect([plates.map(({ key }) => key), page.checkingRemoval]).toEqual([['a', 'b'], false]);
  });

  it("need only a name, and are those of the user's shop when the page is opened by its address", async () => {
    const { project, page, person } = await openPlates(false);
    await expect.poll(() => page.plateitemList).toHaveLength(3);
    void page.addplate();
    await person.tap('Confirm');
    expect(person.toasts).toContain('Please enter plate name');
    await person.fill('Blue');
    await person.tap('Confirm');
    await page.save();
    const added = (await project.db.get<Shop>('list/cafe1'))?.plateitemList?.[3];
    // The price and colour were left empty, so the new plate has the defaults.
    expect(added).toEqual({ name: 'Blue', price: 0, color: '#dfdfdf', key: expect.stringMatching(/^-?[\da-z]{1,6}$/) });
  });
});
