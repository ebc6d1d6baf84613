import { describe, expect, it } from 'vitest';
import { menuItem, shop } from '#testing/records';
import { developerAt, pictures } from './developer.fixture';
import { MenuCopyService } from './menu-copy.service';

async function openCopies() {
  const shoplist = [
    { shopkey: 'cafe1', shopname: 'Test Cafe' },
    { shopkey: 'annex', shopname: 'Annex' },
  ];
  const world = await developerAt(
    {
      'list/cafe1': shop(),
      'list/annex': shop(),
      'list/cafe1/menu/latte': menuItem(),
      'list/cafe1/menu/mocha': menuItem({ name: 'Mocha' }),
      'list/cafe1/menu/pie': menuItem({ name: 'Pie', category: 'Mains' }),
    },
    { shoplist },
  );
  const into = async (shopname: string, copying: Promise<void>, ...more: string[]) => {
    await world.person.tick(shopname);
    for (const button of ['Copy', ...more]) await world.person.tap(button);
    await copying;
  };
  return { ...world, into, copies: world.device.get(MenuCopyService) };
}

describe('copying menu items', () => {
  it("gives another shop the item with its pictures' addresses, but without their paths or a screen's marks", async () => {
    const { copies, into, person, menuOf } = await openCopies();
    const item = { ...menuItem(pictures), id: 'latte', finalPrice_dinein: 4 };
    await into('Test Cafe', copies.copyto(item, 'cafe1'));
    await into('Annex', copies.copyto(item, 'cafe1'));
    const [img, imgthumb] = [{ url: '/files/a' }, { url: '/files/a-small' }];
    expect(await menuOf('annex')).toEqual([menuItem({ img, imgthumb, imglist: [img], imgthumblist: [imgthumb] })]);
    expect([person.toasts, item.img?.path]).toEqual([['Please select another shop', 'Copied to annex'], 'menu/a']);
  });

  it('doubles a category in its own shop, and claims no success when that is refused', async () => {
    const { copies, into, person, project, menuOf } = await openCopies();
    const allow = project.refuse('write', 'list/cafe1/menu');
    await into('Test Cafe', copies.copytocategory('Hot Drinks', 'cafe1'), 'Proceed');
    allow();
    await into('Test Cafe', copies.copytocategory('Hot Drinks', 'cafe1'), 'Proceed');
    const names = (await menuOf('cafe1')).map(({ name }) => name.replace(/ [\dA-Z]{4}$/, ' ****')).sort();
    expect(names).toEqual(['Latte', 'Latte ****', 'Mocha', 'Mocha ****', 'Pie']);
    expect(person.toasts).toEqual([expect.stringContaining('Nothing was copied'), 'Copied to cafe1 2 menus']);
  });
});
