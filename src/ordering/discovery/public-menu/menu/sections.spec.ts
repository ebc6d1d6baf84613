import { expect, it } from 'vitest';
import { type MenuItem, wallClock } from '#records';
import { menuItem, shop } from '#testing/records';
import { publicItems, publicSections } from './sections';

const cafe = shop({
  newOrderedCate: [
    { name: 'Mains', slug: 'mains', limit: 'lunch' },
    { name: 'Secret', slug: 'secret', visible: false },
    { name: 'Crew', slug: 'crew', groupCate: [{ name: 'Staff', slug: 'staff', hide: true }] },
    { name: 'Gone', slug: 'gone' },
    { name: 'Refills', slug: 'refills', groupCate: [{ name: 'Buffet', slug: 'buffet', flexGroupCat: true }] },
  ],
  groupfunc_client: true,
  limittime: [{ label: 'Lunch', text: 'AM 11:00~PM 2:00' }],
});
const menu: Partial<MenuItem>[] = [
  { name: 'Tea', category: 'Drinks', price_pickup: 3, price_dinein: 0 },
  { name: 'Soup', category: 'Mains', price_pickup: 5, menustatus: false },
  { name: 'Steak', category: 'Mains', price_pickup: 30, price_dinein: -1 },
  { name: 'Pie', category: 'Mains', price_pickup: 9 },
  { name: 'Staff meal', category: 'Secret' },
  { name: 'Crew pie', category: 'Crew' },
  { name: 'Oyster', category: 'Gone', menustatus: false },
  { name: 'Brisket', category: 'Refills', price_pickup: 0 },
];
const items = publicItems(
  menu.map(fields => ({ id: `${fields.name}`, data: menuItem(fields) })),
  cafe,
);
const sections = (member = false, admin = false) =>
  publicSections(items, { shop: cafe, type: 'dinein', now: wallClock('2026-03-04T12:00') }, { member, admin });

it("lists the shop's categories first, and in each the cheapest of what is on sale", () => {
  const shown = sections().map(({ windows, rows }) => [
    windows.length,
    ...rows.map(row => `${row.item.name} ${row.available && row.price}`),
  ]);
  expect(shown).toEqual([
    [1, 'Pie 9', 'Steak 30', 'Soup false'],
    [0, 'Tea 0'],
  ]);
});

it.each([
  ['a member', true, false, ['Mains', 'Secret', 'Crew', 'Gone', 'Refills', 'Drinks']],
  ['an administrator', false, true, ['Mains', 'Secret', 'Crew', 'Refills', 'Drinks']],
])('shows more to %s', (_, member, admin, names) => expect(sections(member, admin).map(({ name }) => name)).toEqual(names));
