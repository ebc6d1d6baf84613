import type { Type } from '@angular/core';
import type { MenuItem, OptionChoice, OptionSet, Shop } from '#records';
import { deviceOn, menuItem, pretendedPictures, projectWith, shop, user } from '#testing';
import type { Switched } from '#ui/editing';
import { AddmenuPage } from './addmenu.page';
import { Editing } from './editing';
import { EditorShop } from './editor-shop';
import type { EditorSection } from './section';

export const hotDrinks = { name: 'Hot Drinks', slug: 'hotdrinks', visible: true };

/** A set whose key is its name in lower case. A bare text is a free choice. */
export const optionSet = (name: string, choices: (string | OptionChoice)[], fields: Partial<OptionSet> = {}): OptionSet => ({
  randomkey: name.toLowerCase(),
  name,
  items: choices.map(choice => (typeof choice === 'string' ? { name: choice } : choice)),
  ...fields,
});

export const switched = (checked: boolean): Switched => ({ detail: { checked }, target: { checked } });

interface Opening {
  /** The stored item "latte", which is edited. Without it the editor starts a new item. */
  latte?: Partial<MenuItem>;
  others?: Record<string, Partial<MenuItem>>;
  shop?: Shop;
  /** What another device writes to the latte after the opener has read it. */
  meanwhile?: Partial<MenuItem>;
  inputs?: Partial<AddmenuPage>;
}

/** The editor of the owner of `cafe1`, opened with the shop's items as a screen lists them. */
export async function openEditor({ latte, others, shop: settings, inputs, meanwhile }: Opening = {}) {
  const items = Object.entries({ ...(latte && { latte }), ...others }).map(([id, fields]) => [`list/cafe1/menu/${id}`, menuItem(fields)]);
  const project = await projectWith({
    'list/cafe1': shop({ uid: 'owner', members: ['owner'], itemcount: items.length, newOrderedCate: [hotDrinks], ...settings }),
    'user/owner': user({ shopkey: 'cafe1' }),
    ...Object.fromEntries(items),
  });
  const device = await deviceOn(project, { uid: 'owner', providers: [pretendedPictures()] });
  device.gv.user = { uid: 'owner', name: 'Olive', shopkey: 'cafe1', shopowner: 'owner' };

  const documents = project.cloud.firestore.project(project.id);
  const listed = await project.db.list<MenuItem>({ collection: 'list/cafe1/menu' });
  const menus = listed.map(({ id, data }) => ({ ...data, id, finalPrice_takeaway: 1, slug: 'hotdrinks' }));
  const menu = menus.find(({ id }) => id === 'latte');
  const page = device.make(AddmenuPage, { key: 'cafe1', menu, menus, menulist: menus, ...inputs }, [EditorShop, Editing]);
  if (meanwhile) await project.db.update('list/cafe1/menu/latte', meanwhile);
  page.ngOnInit();
  if (latte) await page.loaded;
  return {
    page,
    /** One of its sections. */
    section: <Section extends EditorSection>(type: Type<Section>) => device.make(type, {}, [{ provide: Editing, useValue: page.editing }]),
    device,
    project,
    documents,
    person: device.person,
    stored: (id = 'latte') => documents.get<MenuItem>(`list/cafe1/menu/${id}`),
    storedItems: () => documents.list<MenuItem>({ collection: 'list/cafe1/menu' }).map(({ data }) => data),
    storedShop: () => documents.get<Shop>('list/cafe1'),
  };
}
