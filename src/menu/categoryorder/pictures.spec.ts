import { describe, expect, it } from 'vitest';
import { pictureFile, pretendedPictures } from '#testing';
import { category, openManager } from './manager.fixture';

const picked = () => ({ files: [pictureFile('sign.jpg')], value: 'sign.jpg' });
const food = { name: 'Food', slug: 'food', count: 1 };

async function withPictures() {
  const world = await openManager({
    shop: {
      members: ['owner'],
      groupCategories: [food],
      newOrderedCate: [category('Hot Drinks'), category('Mains', { groupCate: [food] })],
    },
    providers: [pretendedPictures()],
  });
  return { ...world, fileExists: (path = '') => !!world.project.cloud.files.get(world.project.id, path.slice(1)) };
}

describe('a picture, which is stored at once,', () => {
  it('of an alert takes unsaved names to the items too, and a later Save does not rename them again', async () => {
    const { manager, rename, storedShop, storedItem } = await withPictures();
    rename(0, 'Mains');
    rename(1, 'Hot Drinks');
    manager.categories.addAlert(manager.categories.entries[0]);
    await manager.pictures.htmlupload(picked(), manager.categories.entries[0].alert!);
    expect((await storedShop()).newOrderedCate?.[0]).toMatchObject({ name: 'Mains', alert: { img: { url: expect.any(String) } } });
    expect((await storedItem('latte')).category).toBe('Mains');
    await manager.save_close();
    expect((await storedItem('latte')).category).toBe('Mains');
  });

  it("of a group takes the group's unsaved name to its members, and stores no other edit", async () => {
    const { manager, person, rename, storedShop } = await withPictures();
    rename(1, 'Dinner');
    void manager.grouping.editGroupCat();
    await person.fill('Kitchen');
    await person.tap('Add an image');
    await manager.pictures.htmlupload_groupimg(picked());
    expect(await storedShop()).toMatchObject({
      groupCategories: [{ slug: 'kitchen', imgthumb: { path: expect.stringContaining('shopstuff/') } }],
      newOrderedCate: [{ name: 'Hot Drinks' }, { name: 'Mains', groupCate: [{ slug: 'kitchen' }] }],
    });
  });

  it('keeps its files until the shop no longer shows it, and blocks nothing after a refusal', async () => {
    const { manager, person, project, storedShop, fileExists } = await withPictures();
    manager.categories.addAlert(manager.categories.entries[0]);
    const alert = manager.categories.entries[0].alert!;
    const remove = () => Promise.all([manager.pictures.removeAlertImage(alert), person.tap('Remove')]);
    await manager.pictures.htmlupload(picked(), alert);
    const path = alert.img?.path;

    const allow = project.refuse('write', 'list');
    await remove();
    await manager.pictures.htmlupload_groupimg(picked());
    expect([alert.img?.path, fileExists(path), manager.grouping.selectedGroup?.img, manager.storing.busy]).toEqual([
      path,
      true,
      undefined,
      false,
    ]);
    expect(person.toasts).toEqual([expect.stringContaining('not removed'), expect.stringContaining('not saved')]);

    allow();
    await remove();
    expect((await storedShop()).newOrderedCate?.[0].alert).toEqual({ type: 'information', title: '', message: '' });
    await expect.poll(() => person.toasts.at(-1)).toBe('The image thumbnail file has been removed.');
    expect(fileExists(path)).toBe(false);
  });
});
