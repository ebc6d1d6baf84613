import { expect, it } from 'vitest';
import type { ShoplistEntry, UserProfile } from '#records';
import { deviceOn, projectWith, user } from '#testing';
import { UsertypeComponent } from './usertype.component';

const entry = (shopname: string, index?: number): ShoplistEntry => ({ shopkey: shopname, shopname, role: 'staff', index });
const four = ['Zebra', 'apple', 'The Coffee Club', 'Curry Leaf'].map(entry);

async function openSwitcher(shoplist = four) {
  const project = await projectWith({ 'user/kit': user({ shoplist }) });
  const device = await deviceOn(project, { uid: 'kit', session: true });
  const switcher = device.make(UsertypeComponent, { shoplist });
  switcher.ngOnInit();
  return {
    project,
    switcher,
    person: device.person,
    names: () => switcher.shoplist.map(shop => shop.shopname).filter(name => switcher.findMatchedShopname(name)),
    stored: async () => (await project.db.get<UserProfile>('user/kit'))?.shoplist,
  };
}

it('filters by a key, whatever the keyboard, until it is pressed again', async () => {
  const { switcher, names } = await openSwitcher([...four, { shopkey: 'nameless' }]);
  const afterKey = (keyCode: number, key: string) => {
    switcher.handleKeyPress({ keyCode, key });
    return names();
  };
  expect(switcher.quickList).toEqual(['z', 'a', 't', 'c']);
  expect(afterKey(67, 'ㅊ')).toEqual(['The Coffee Club', 'Curry Leaf']);
  expect(afterKey(84, 't')).toEqual(['The Coffee Club']);
  expect(afterKey(16, 'Shift')).toEqual(['The Coffee Club']);
  expect(afterKey(84, 'T')).toHaveLength(5);
});

it("sorts by name and back into the user's own order, entries without a place last", async () => {
  const { switcher, names } = await openSwitcher([entry('Mango'), ...four]);
  switcher.sortingfunc();
  expect(names()).toEqual(['Curry Leaf', 'Mango', 'The Coffee Club', 'Zebra', 'apple']);
  switcher.toggleReorderMode();
  expect(names()).toEqual(['Zebra', 'apple', 'The Coffee Club', 'Curry Leaf', 'Mango']);
});

it('saves a new order without undoing what an owner has changed meanwhile', async () => {
  const { project, switcher, stored } = await openSwitcher();
  switcher.toggleReorderMode();
  switcher.doReorder({ detail: { from: 2, to: 0, complete: () => undefined } });
  const barred = { ...four[0], role: 'manager', permission: { disablePOSAccess: true } };
  await project.db.update('user/kit', { shoplist: [entry('Newcomer'), barred, four[1], four[2]] });
  await switcher.saveorder();

  expect(await stored()).toEqual([entry('The Coffee Club', 0), { ...barred, index: 1 }, entry('apple', 2), entry('Newcomer', 3)]);
  expect(switcher.reorderMode).toBe(false);
});

it('stays in reorder mode when the save is refused', async () => {
  const { project, switcher, person } = await openSwitcher();
  project.refuse('write', 'user');
  switcher.toggleReorderMode();
  await switcher.saveorder();
  expect([switcher.reorderMode, person.toasts]).toEqual([true, ['The list could not be saved. The server refused the change.']]);
});

it('removes a shop under each of its roles, and nothing else', async () => {
  const { project, switcher, person, stored } = await openSwitcher();
  await project.db.update('user/kit', { shoplist: [entry('Newcomer'), ...four, { ...four[1], role: 'owner' }] });
  await Promise.all([switcher.removeShop(1), person.tap('Remove')]);
  expect((await stored())?.map(shop => shop.shopname)).toEqual(['Newcomer', 'Zebra', 'The Coffee Club', 'Curry Leaf']);
  expect([person.toasts, person.closings]).toEqual([['apple has been removed.'], [{ data: { shop: null } }]]);
});
