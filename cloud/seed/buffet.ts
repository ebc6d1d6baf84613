/*
 * Builds a restaurant from two short lists, its menu sections and its table numbers. The sections
 * give both the groups and the menu items, and the tables give both the layout and the links.
 * Everything is put together first and then written in one batch, along with the owner's profile.
 */
import { type GroupCategory, type MenuItem, type Shop, ShopStatus, slugOf, type UserProfile } from '#records';
import { paperPrinters } from './printing';
import type { Seeding } from './seeding';
import { alwaysOpen, layout, resetHour, table } from './shop-parts';

const [shopkey, shopname] = ['sizzle', 'Sizzle Buffet'];

/**
 * The dishes map names to prices, and a refill costs 0. A section may have flexGroupCat true,
 * false or not at all, and the three cases differ below.
 */
const sections: { name: string; flexGroupCat?: boolean; dishes: Record<string, number> }[] = [
  { name: 'All You Can Eat', flexGroupCat: true, dishes: { 'Brisket Refill': 0, 'Chicken Refill': 0 } },
  { name: 'By The Plate', flexGroupCat: false, dishes: { Brisket: 24, 'Buffet Seat': 49 } },
  { name: 'Drinks', dishes: { Lemonade: 5, Lager: 9 } },
];
const tables = [1, 2, 3, 4, 5, 6, 7, 8];

/** A restaurant with timed sittings: guest counts, timers, buffet groups, and tables that merge. Its links are `/q/sizzle1` to `/q/sizzle8`. */
export function seedBuffet(seeding: Seeding) {
  // A group with flexGroupCat true starts hidden, and one with false starts shown. Drinks has no
  // such field, so it gets neither key.
  const groups = sections.map(({ name, flexGroupCat }): GroupCategory => ({
    name,
    slug: slugOf(name),
    count: 1,
    ...(flexGroupCat !== undefined && { flexGroupCat, hide: flexGroupCat }),
  }));
  // Gives six items in the order of the sections. The slug is made from the section's name just as
  // in the groups, so each item finds its group.
  const menu = sections.flatMap(({ name: category, dishes }) =>
    Object.entries(dishes).map(([name, price_pickup]): MenuItem => ({
      name,
      category,
      category_slug: slugOf(category),
      price_pickup,
      menustatus: true,
    })),
  );
  // The layout has two rows of four: table 6 is at place 5, so it stands at 5 across and 6 down.
  const shop: Shop = {
    name: shopname,
    namelower: slugOf(shopname),
    uid: 'buffet',
    members: ['buffet'],
    status: ShopStatus.open,
    openhours: alwaysOpen,
    resettime: resetHour(),
    POSTYPE: 'table',
    newOrderedCate: groups.map(group => ({ name: group.name, slug: group.slug, visible: true, groupCate: [group] })),
    groupCategories: groups,
    groupCateFunc: true,
    groupfunc_client: true,
    useFlexGroupCat: true,
    itemcount: menu.length,
    printer_setting: paperPrinters(seeding),
    POS_options: { uQRcontrol: true },
    addorder_option: { onetouch: true },
    testfeature: { tableTimer: true, tablePax: true, flexgroupcat: true, mergeTable: true },
    ...layout(tables.map((number, at) => table(number, (at % 4) * 5, at < 4 ? 0 : 6))),
  };
  const entry = { shopkey, shopname };
  const owner: UserProfile = { accounttype: 'Business', ...entry, shopowner: 'owner', shoplist: [{ ...entry, role: 'owner', index: 0 }] };

  seeding.documents.batch(batch => {
    batch.set(`list/${shopkey}`, shop);
    batch.set(`list/${shopkey}/private/roles`, { buffet: 'owner' });
    batch.update('user/buffet', owner);
    for (const item of menu) batch.set(`list/${shopkey}/menu/${slugOf(item.name)}`, item);
    // Each table has its own link: sizzle3 leads to table 3.
    for (const number of tables) batch.set(`qrlink/${shopkey}${number}`, { ...entry, do: String(number) });
  });
}
