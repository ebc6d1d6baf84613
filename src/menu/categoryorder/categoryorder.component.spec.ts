import { describe, expect, it } from 'vitest';
import type { MenuCategory, QrLink, Shop } from '#records';
import { printer, type TestProject } from '#testing';
import { renameGroup } from './groups/group-rules';
import { category, openManager } from './manager.fixture';

const names = (shop: Shop) => shop.newOrderedCate?.map(({ name }) => name);
const food = { name: 'Food', slug: 'food', color: 'danger', count: 1 };
const grouped: Shop = {
  groupCateFunc: true,
  groupfunc_client: true,
  groupCategories: [food],
  plateitemGroupCate: [food],
  newOrderedCate: [category('Hot Drinks'), category('Mains', { groupCate: [food] }), category('Sweets')],
};

describe('saving the categories', () => {
  it('writes whole records, the default limits and no happy hours', async () => {
    const newOrderedCate = [category('Hot Drinks', { visible: 1, happyhour: 'Old' }), category('Mains', { visible: false, desc: 'Big' })];
    const { manager, person, storedShop, drag } = await openManager({ shop: { newOrderedCate, happyhour: [] } });
    drag(0, 1);
    manager.timeLimits.limitClicked(manager.categories.entries[1], manager.timeLimits.limits[0]);
    await manager.save_close();

    const plain = { limit: null, groupCate: [], nodiscount: false, nosurcharge: false, desc: '' };
    const stored = await storedShop();
    expect(stored.newOrderedCate).toEqual([
      category('Mains', { ...plain, visible: false, desc: 'Big' }),
      category('Hot Drinks', { ...plain, visible: true, limit: 'Lunch Only' }),
    ]);
    expect(stored.limittime?.[1]).toMatchObject({ label: 'Dinner Only', text: 'PM 05:30~PM 7:30', day: null, daytxt: null, rate: null });
    expect(stored).toMatchObject({ happyhour: null, groupCateFunc: false, groupfunc_client: false, groupCategories: [] });
    expect(stored).not.toHaveProperty('useFlexGroupCat');
    const menus = [{ limit: 'Lunch Only' }, { limit: null }, { limit: null }];
    expect(person.closings).toMatchObject([{ role: 'save', data: { newCatelist: stored.newOrderedCate, menus, scroll: true } }]);
  });

  it('moves items and table codes with renamed and swapped names, in one batch', async () => {
    const { manager, project, person, rename, storedItem } = await openManager({
      items: { tea: { category: 'hot  drinks' } },
      documents: { 'qrlink/t3': { shopkey: 'cafe1', do: '3', displayCategory: [{ category: 'Mains', slug: 'mains' }] } },
    });
    rename(0, ' Hot Beverages ');
    rename(1, 'Sweets');
    // Still in the field when Save is tapped.
    manager.categories.entries[2].typedName = 'Mains';
    const before = project.writes.length;
    await manager.save_close();

    const items = await Promise.all(['latte', 'pie', 'tart', 'tea'].map(storedItem));
    const expected = ['Hot Beverages/hotbeverages', 'Sweets/sweets', 'Mains/mains', 'Hot Beverages/hotbeverages'];
    expect(items.map(item => `${item.category}/${item.category_slug}`)).toEqual(expected);
    expect(manager.categories.menus.map(item => `${item.category}/${item.slug}`)).toEqual(expected);
    expect((await project.db.get<QrLink>('qrlink/t3'))?.displayCategory).toEqual([{ category: 'Sweets', slug: 'sweets' }]);
    expect(project.writes.length - before).toBe(1);
    expect(person.closings).toHaveLength(1);
  });

  it('keeps everything when it is refused, and stores it once at the second try', async () => {
    const { manager, project, person, rename, storedShop, storedItem } = await openManager();
    rename(1, 'Sweets');
    rename(2, 'Mains');
    const allow = project.refuse('write', 'list/cafe1/menu/tart');
    await manager.save_close();
    expect(person.toasts).toEqual([expect.stringContaining('not saved')]);
    expect([person.closings, names(await storedShop())]).toEqual([[], ['Hot Drinks', 'Mains', 'Sweets']]);

    allow();
    await Promise.all([manager.save_close(), manager.save_close()]);
    expect(names(await storedShop())).toEqual(['Hot Drinks', 'Sweets', 'Mains']);
    expect((await storedItem('pie')).category).toBe('Sweets');
    expect(person.closings).toHaveLength(1);
  });

  it.each([
    ['slow', { delayMs: 200, times: 1 }],
    ['refused', { outcome: 'refuse', times: 1 }],
  ] as const)('leaves groups and switches alone when the first read of the shop is %s', async (_, how) => {
    const { manager, person, storedShop } = await openManager({
      shop: grouped,
      trouble: project => project.misbehave('read', 'list/cafe1', how),
    });
    await manager.save_close();
    expect(person.closings).toHaveLength(1);
    expect(await storedShop()).toMatchObject(grouped);
  });

  it('writes nothing while the shop cannot be read at all', async () => {
    const { manager, project, person } = await openManager({ shop: grouped, trouble: project => project.refuse('read', 'list/cafe1') });
    const before = project.writes.length;
    await manager.save_close();
    expect([project.writes.length - before, manager.storing.saving, person.toasts]).toEqual([
      0,
      false,
      [expect.stringContaining('not saved')],
    ]);
  });

  it('leaves out the items that have no category', async () => {
    const other = { slug: '' } as MenuCategory;
    const { manager, person, storedShop, drag } = await openManager({
      items: { odd: { category: undefined } },
      inputs: { orderedCategories: [category('Mains'), category('Hot Drinks'), category('Sweets'), other] },
    });
    drag(0, 1);
    await manager.save_close();
    expect([names(await storedShop()), person.toasts]).toEqual([['Mains', 'Hot Drinks', 'Sweets'], []]);
  });

  it('keeps in their places the categories that were not shown, unless they have no items', async () => {
    const alert = { type: 'information', title: 'Hot', message: 'Careful' } as const;
    const [drinks, sweets] = [category('Hot Drinks'), category('Sweets')];
    const { manager, project, storedShop, drag } = await openManager({
      shop: { newOrderedCate: [drinks, category('Mains', { desc: 'Big', alert, limit: 'Lunch Only' }), category('Empty'), sweets] },
      inputs: { orderedCategories: [drinks, sweets] },
    });
    await project.db.set('list/cafe1/menu/beer', { category: 'Bar' });
    await project.db.update('list/cafe1', { newOrderedCate: [...(await storedShop()).newOrderedCate!, category('Bar')] });
    drag(1, 0);
    manager.timeLimits.limiteditname(manager.timeLimits.limits[0]);
    manager.timeLimits.limits[0].typedLabel = 'Noon';
    await manager.save_close();

    const stored = await storedShop();
    expect(names(stored)).toEqual(['Sweets', 'Mains', 'Hot Drinks', 'Bar']);
    expect(stored.newOrderedCate?.[1]).toMatchObject({ desc: 'Big', alert, limit: 'Noon' });
  });

  const alert = { type: 'information', title: 'Nuts', message: 'Careful' } as const;
  const newer = {
    newOrderedCate: [category('Sweets', { alert }), category('Dinner', { limit: 'Happy' }), category('Hot Drinks')],
    limittime: [{ label: 'Happy', text: 'PM 4:00~PM 6:00', rate: 10 }],
  };
  const changeElsewhere = async ({ db }: TestProject) => {
    await db.update('list/cafe1', newer);
    await db.update('list/cafe1/menu/pie', { category: 'Dinner' });
  };

  it.each(['before it opens', 'while it is open'])('keeps what another device stores %s', async when => {
    const before = when === 'before it opens';
    const shop = { limittime: [{ ...newer.limittime[0], rate: 50 }] };
    const { manager, project, storedShop } = await openManager({ shop, meanwhile: before ? changeElsewhere : undefined });
    if (before) expect(manager.categories.entries).toMatchObject(newer.newOrderedCate);
    else await changeElsewhere(project);
    manager.categories.entries.find(({ name }) => name === 'Sweets')!.desc = 'Mine';
    await manager.save_close();
    expect(await storedShop()).toMatchObject(newer);
    expect((await storedShop()).newOrderedCate?.[0].desc).toBe('Mine');
  });

  it('keeps the time windows and groups that another device has added, and the new names of the others', async () => {
    const limits = [{ label: 'Lunch', text: 'AM 11:00~PM 2:00' }];
    const group = { name: 'Food', slug: 'food', color: 'danger', count: 0 };
    const { manager, project, storedShop } = await openManager({ shop: { limittime: limits, groupCategories: [group] } });
    await project.db.update('list/cafe1', {
      limittime: [
        { ...limits[0], key: 'Lunch', label: 'Noon' },
        { label: 'Late', text: 'PM 9:00~PM 11:00' },
      ],
      groupCategories: [group, { ...group, name: 'Bar', slug: 'bar' }],
    });
    const { timeLimits, grouping } = manager;
    timeLimits.savenewlimit();
    timeLimits.limits[0].rate = 10;
    grouping.groups[0].hide = true;
    await manager.save_close();
    const { limittime, groupCategories } = await storedShop();
    expect(limittime?.map(({ label, rate }) => `${label} ${rate}`)).toEqual(['Noon 10', 'Add New Limit null', 'Late undefined']);
    expect(groupCategories?.map(({ name, hide }) => `${name} ${hide}`)).toEqual(['Food true', 'Bar undefined']);
  });

  it.each([
    ['nobody else saves', {}, 'Happy'],
    [
      'another manager renames its happy hour',
      {
        happyhour: null,
        limittime: [{ label: 'Lunch' }, { key: 'Happy', label: 'Evening', text: 'PM 4:00~PM 6:00' }],
        newOrderedCate: [category('Hot Drinks', { limit: 'Evening' }), category('Mains', { limit: 'Evening', groupCate: [food] })],
      },
      'Evening',
    ],
  ])("moves an older shop's happy hours and groups to their new places while %s", async (_, others, label) => {
    const mains = category('Mains', { happyhour: 'Happy', groupCate: [food] });
    const { manager, project, storedShop } = await openManager({
      shop: {
        limittime: [{ label: 'Lunch' }],
        happyhour: [{ label: 'Happy', text: 'PM 4:00~PM 6:00' }],
        groupCategories: [],
        newOrderedCate: [category('Hot Drinks', { happyhour: 'Happy' }), mains],
      },
      inputs: { orderedCategories: [mains] },
    });
    await project.db.update('list/cafe1', others);
    await manager.save_close();
    const { limittime, happyhour, groupCategories, newOrderedCate } = await storedShop();
    expect([limittime?.map(limit => limit.label), happyhour]).toEqual([['Lunch', label], null]);
    expect(groupCategories).toMatchObject([food]);
    expect(newOrderedCate).toMatchObject([{ limit: label }, { limit: label, groupCate: [food] }]);
    expect(newOrderedCate?.some(each => each.happyhour)).toBe(false);
  });

  it.each(['here', 'elsewhere'])('binds a category to a window and a group that are renamed %s meanwhile', async where => {
    const window = { key: 'Happy', label: 'Happy', text: 'PM 4:00~PM 6:00' };
    const bound = [category('Hot Drinks'), category('Mains', { limit: 'Happy', groupCate: [food] })];
    const { manager, project, storedShop } = await openManager({
      shop: { limittime: [window], groupCategories: [food], newOrderedCate: [category('Hot Drinks'), category('Mains')] },
    });
    const { timeLimits, grouping, categories } = manager;
    if (where === 'here') {
      await project.db.update('list/cafe1', { newOrderedCate: bound });
      Object.assign(timeLimits.limits[0], { editmode: true, typedLabel: 'Evening' });
      renameGroup(grouping.groups[0], 'Meals', categories.entries);
    } else {
      const groupCategories = [{ ...food, key: 'food', name: 'Meals', slug: 'meals' }];
      await project.db.update('list/cafe1', { limittime: [{ ...window, label: 'Evening' }], groupCategories });
      timeLimits.limitClicked(categories.entries[1], timeLimits.limits[0]);
      grouping.toGroupCat({ detail: { checked: true } }, categories.entries[1]);
    }
    await manager.save_close();
    const { limittime, groupCategories, newOrderedCate } = await storedShop();
    expect([limittime, groupCategories]).toMatchObject([[{ label: 'Evening' }], [{ name: 'Meals', count: 1 }]]);
    expect(newOrderedCate?.[1]).toMatchObject({ limit: 'Evening', groupCate: [{ name: 'Meals', slug: 'meals' }] });
  });

  it('carries a new name to whatever names the category, and writes nothing else', async () => {
    const choices = (printCategory: string) => [
      { randomkey: 'k', name: 'Side', items: [{ name: 'None' }, { name: 'Pie', printCategory }] },
    ];
    const naming = (name: string): Shop => ({
      skipStatusCategory: `Sweets,${name}`,
      printer_setting: [printer({ exceptPrintCategory: [name, 'Sweets'] }), printer({ name: 'Bar' })],
      kitchenList: [{ name: 'Grill', shopCate: [category(name), category('Sweets')], activeCate: [category(name)] }],
    });
    const { manager, project, rename, storedShop, storedItem } = await openManager({
      shop: naming('mains'),
      items: { combo: { category: 'Sweets', options: choices('Mains'), requireSpecificOrder: 'Mains,Sweets' } },
      documents: {
        'qrlink/menu': { shopkey: 'cafe1', specificCategoryToDisplay: 'Mains' },
        'qrlink/other': { shopkey: 'cafe1', do: '2', specificCategoryToDisplay: 'Sweets' },
      },
    });
    rename(1, 'Dinner');
    await manager.save_close();
    expect(await storedShop()).toMatchObject(naming('Dinner'));
    expect((await storedShop()).newOrderedCate?.map(({ formerly }) => formerly)).toEqual([undefined, ['Mains'], undefined]);
    expect(await storedItem('combo')).toMatchObject({ options: choices('Dinner'), requireSpecificOrder: 'Dinner,Sweets' });
    expect(await project.db.get('qrlink/menu')).toMatchObject({ specificCategoryToDisplay: 'Dinner' });
    expect(project.writes.at(-1)?.paths).toEqual(['list/cafe1', 'list/cafe1/menu/combo', 'list/cafe1/menu/pie', 'qrlink/menu']);
  });

  it('refuses a name that another category has', async () => {
    const { manager, person, rename, storedItem } = await openManager();
    rename(0, 'MAINS');
    await manager.save_close();
    expect([person.closings, person.toasts]).toEqual([[], [expect.stringContaining('Two categories are named "MAINS"')]]);
    expect((await storedItem('latte')).category).toBe('Hot Drinks');
  });
});

describe('the list', () => {
  it('does not take a name of one letter, and blocks ordering or naming after the other', async () => {
    const { manager, person, rename, drag } = await openManager();
    rename(0, ' a ');
    expect(manager.categories.entries[0]).toMatchObject({ name: 'Hot Drinks', slug: 'hotdrinks', typedName: 'Hot Drinks' });
    expect(person.toasts).toEqual(['Category name should be 2 characters at least']);
    expect(manager.categories).toMatchObject({ orderingBlocked: true, namingBlocked: false });
    drag(0, 1);
    expect(manager.categories.namingBlocked).toBe(true);
  });

  it('keeps one category shown', async () => {
    const { manager, person } = await openManager();
    for (const entry of manager.categories.entries) manager.categories.toggleVision(entry);
    expect(manager.categories.entries.map(entry => entry.visible)).toEqual([false, false, true]);
    expect(person.toasts).toEqual(['at least one category should be shown']);
  });

  it.each([
    [2, true],
    [3, false],
  ])('with %i of four excluded, the header sets all to %s', async (excluded, all) => {
    const { manager } = await openManager({ shop: { newOrderedCate: ['AA', 'BB', 'CC', 'DD'].map(name => category(name)) } });
    manager.categories.entries.slice(0, excluded).forEach(entry => manager.categories.toggleDiscount(entry));
    manager.categories.toggleDiscount();
    expect(manager.categories.entries.map(entry => [entry.nodiscount, entry.nosurcharge])).toEqual(Array(4).fill([all, false]));
  });

  it('drops an alert that is closed empty, and deletes a written one only when confirmed', async () => {
    const { manager, person } = await openManager();
    const [empty, written] = manager.categories.entries;
    [empty, written].forEach(manager.categories.addAlert);
    written.alert!.title = 'Over 18?';
    [empty, written].forEach(manager.categories.toggleAlert);
    await Promise.all([manager.categories.removeAlert(written), person.tap('Cancel')]);
    expect([empty.alert, written.alert?.title]).toEqual([undefined, 'Over 18?']);
    await Promise.all([manager.categories.removeAlert(written), person.tap('Delete')]);
    expect(written.alert).toBeUndefined();
  });
});
