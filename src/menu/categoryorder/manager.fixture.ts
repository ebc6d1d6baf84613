import type { Provider } from '@angular/core';
import { type MenuCategory, type MenuItem, type Shop, slugOf } from '#records';
import { deviceOn, menuItem, type Prepared, projectWith, shop, type TestProject, user } from '#testing';
import { CategoryorderComponent } from './categoryorder.component';

export const category = (name: string, fields: Partial<MenuCategory> = {}): MenuCategory => ({ name, slug: slugOf(name), ...fields });

const ITEMS: Record<string, Partial<MenuItem>> = {
  latte: { category: 'Hot Drinks' },
  pie: { category: 'Mains', price_pickup: 12.5 },
  tart: { category: 'Sweets', price_pickup: 9.99 },
};

interface Setting {
  shop?: Shop;
  /** In addition to one item in each of "Hot Drinks", "Mains" and "Sweets". */
  items?: Record<string, Partial<MenuItem>>;
  documents?: Prepared;
  inputs?: Partial<CategoryorderComponent>;
  providers?: Provider[];
  /** Runs just before the manager opens, which is then not waited for. */
  trouble?: (project: TestProject) => unknown;
  /** What another device does after the opener has read the shop. */
  meanwhile?: (project: TestProject) => Promise<unknown>;
}

/** The manager as the shop's owner has just opened it. */
export async function openManager(setting: Setting = {}) {
  const stored = shop({ uid: 'owner', newOrderedCate: ['Hot Drinks', 'Mains', 'Sweets'].map(name => category(name)), ...setting.shop });
  const items = Object.entries({ ...ITEMS, ...setting.items }).map(([id, fields]) => [id, menuItem({ name: id, ...fields })] as const);
  const project = await projectWith({
    'list/cafe1': stored,
    'user/owner': user({ shopkey: 'cafe1' }),
    ...Object.fromEntries(items.map(([id, item]) => [`list/cafe1/menu/${id}`, item])),
    ...setting.documents,
  });
  const device = await deviceOn(project, { uid: 'owner', providers: setting.providers });
  device.gv.user = { uid: 'owner', shopkey: 'cafe1' };
  const manager = device.make(CategoryorderComponent, {
    key: 'cafe1',
    orderedCategories: stored.newOrderedCate,
    limittime: stored.limittime,
    menus: items.map(([id, item]) => ({ ...item, id })),
    ...setting.inputs,
  });
  await setting.meanwhile?.(project);
  setting.trouble?.(project);
  manager.ngOnInit();
  if (!setting.trouble) await manager.opening.loaded;

  return {
    project,
    manager,
    person: device.person,
    gv: device.gv,
    storedShop: async () => (await project.db.get<Shop>('list/cafe1'))!,
    storedItem: async (id: string) => (await project.db.get<MenuItem>(`list/cafe1/menu/${id}`))!,
    rename: (at: number, name: string) => {
      manager.categories.catenameedit(manager.categories.entries[at]);
      manager.categories.entries[at].typedName = name;
      manager.categories.cateeditdone(manager.categories.entries[at]);
    },
    drag: (from: number, to: number) => manager.categories.doReorder({ detail: { from, to, complete: () => undefined } }),
  };
}
