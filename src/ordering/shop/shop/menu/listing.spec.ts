import { expect, it } from 'vitest';
import type { MenuItem, Shop } from '#records';
import { menuItem } from '#testing/records';
import { viewerOf } from '../viewer';
import { MenuBlocksPipe } from './blocks';
import { type Audience, countMarks, listMenu } from './listing';

const items: Partial<MenuItem>[] = [
  { name: 'Water', category: 'Unlisted' },
  { name: 'Pie', category: 'Food', menustatus: false, soldout: 'Sold Out' },
  { name: 'Soup', category: 'Food', serviceType: { takeaway: false }, menuorder: 2 },
  { name: 'Stew', category: 'Food', menustatus: false },
  { name: 'Toast', category: 'Food', menustatus: undefined },
  { name: 'Wrap', category: 'food', menuorder: 1 },
  { name: 'Gin', category: 'Back Bar' },
  { name: 'Rum', category: 'Back Bar', menustatus: false },
  { name: 'Eggnog', category: 'Winter', menustatus: false },
];
const newOrderedCate = [
  { name: 'Back Bar', slug: 'backbar', visible: false },
  { name: 'Empty', slug: 'empty' },
  { name: 'Food', slug: 'food' },
];
const viewer = (user: object) => viewerOf({ uid: 'u', ...user }, 'cafe1');

it.each<{ who: string; audience?: Partial<Audience>; shop?: Shop; sees: string }>([
  { who: 'a takeaway customer', sees: 'Toast Wrap Pie | Water' },
  { who: 'a guest who dines in', audience: { orderType: 'dinein' }, sees: 'Soup Toast Wrap Pie | Water' },
  { who: "another shop's owner", audience: { viewer: viewer({ shopkey: 'other', shopowner: 'owner' }) }, sees: 'Toast Wrap Pie | Water' },
  { who: 'a member', audience: { viewer: viewer({ shopkey: 'cafe1' }) }, sees: 'Gin Rum | Soup Toast Wrap Pie Stew | Water | Eggnog' },
  {
    who: 'a member who is barred from the till',
    audience: { viewer: viewer({ shopkey: 'cafe1', shopPermission: { disablePOSAccess: true } }) },
    sees: 'Toast Wrap Pie | Water',
  },
  { who: 'an administrator', audience: { viewer: viewer({ admin: true }) }, sees: 'Gin Rum | Soup Toast Wrap Pie Stew | Water' },
  {
    who: 'a table with a category of its own',
    audience: { displayCategory: [{ category: 'Back Bar', slug: 'backbar' }] },
    sees: 'Gin Rum | Toast Wrap Pie | Water',
  },
  { who: 'a link to two categories', audience: { specificCategoryToDisplay: 'Unlisted, Back Bar' }, sees: 'Gin | Water' },
  {
    who: 'a customer of a shop that sorts by position',
    shop: { shop_options: { menusorting_aspos: true } },
    sees: 'Wrap Toast Pie | Water',
  },
])('$who sees $sees', ({ audience, shop, sees }) => {
  const documents = items.map((item, at) => ({ id: String(at), data: menuItem(item) }));
  const { menus, categories } = listMenu(documents, { newOrderedCate, ...shop }, { orderType: 'pickup', viewer: viewer({}), ...audience });
  const blocks = new MenuBlocksPipe().transform(menus, categories);
  expect(blocks.map(block => block.items.map(item => item.name).join(' ')).join(' | ')).toBe(sees);
});

it('counts an odd spice level as the mildest', () => {
  const marks = countMarks([0, 1, 3, 3, 9].map(spicylevel => menuItem({ spicylevel })));
  expect(marks).toMatchObject({ spicylevel: 4, spicylevelarr: [2, 0, 2, 0, 0] });
});
