/*
 * Turns the dish data into the restaurant's menu. Categories are paired with their dishes, a
 * picture is made for each dish, and the finished items are written together with the shop's
 * category list, groups and menu-wide options. All pictures are awaited before the batch starts,
 * so a failed one leaves no half-written menu.
 */
import { type CustomOption, type GroupCategory, type LimitTime, type MenuCategory, type MenuItem, type Shop, slugOf } from '#records';
import { type Dish, dishes } from './menu-items';
import { commonOptions } from './menu-options';
import { restaurant, type Seeding } from './seeding';

/**
 * `count` is kept by hand and equals the number of categories below that name the group: four
 * here, two for the drinks.
 */
const food: GroupCategory = { name: 'Food', slug: 'food', color: 'danger', count: 4 };
const drinks: GroupCategory = { name: 'Drinks', slug: 'drinks', color: 'primary', count: 2 };

const happyHour: LimitTime = { label: 'Happy Hour', day: null, daytxt: 'every day', text: 'PM 4:00~PM 6:00', rate: 20 };

/**
 * The order of the keys is the order of the sections. `ground` is the picture background and is
 * split off before the category is stored.
 */
const categories: Record<keyof typeof dishes, Partial<MenuCategory> & { ground: string }> = {
  Breakfast: { ground: '#FBE3B0', groupCate: [food], desc: 'Served all day' },
  Burgers: { ground: '#CFE6E2', groupCate: [food] },
  Mains: { ground: '#F6CDB8', groupCate: [food] },
  Sweets: { ground: '#F8DDE1', groupCate: [food] },
  Drinks: { ground: '#D9E6CB', groupCate: [drinks] },
  Bar: {
    ground: '#D5DCEE',
    groupCate: [drinks],
    limit: happyHour.label,
    nodiscount: true,
    alert: { type: 'interaction', title: 'Are you 18 or over?', message: 'We may ask to see your ID.', agree: 'Yes, I am', disagree: 'No' },
  },
};

const customOptions = Object.entries({ 'Extra sauce': '1', 'Gluten-free bread': '2', 'Takeaway box': '0.5', 'Half serve': '-4' }).map(
  ([name, price]): CustomOption => ({ title: 'Custom', name, price, quickoption: true }),
);

/**
 * The comma gap skips the picture. `fields` comes last so that a dish can replace any default
 * above it.
 */
function menuItem([name, price, shortinfo, , fields]: Dish, category: string, menuorder: number): MenuItem {
  return {
    name,
    shortinfo,
    category,
    category_slug: slugOf(category),
    price_pickup: price,
    price_delivery: price,
    price_dinein: price,
    discountrate: 0,
    discounttype: '%',
    discount_ordertype: { takeaway: true, dinein: true, delivery: true },
    serviceType: { takeaway: true, dinein: true, delivery: true },
    menustatus: true,
    menuorder,
    options: null,
    commonOptions: [],
    ...fields,
  };
}

/** The restaurant's menu. An item's id is the slug of its name. */
export async function seedMenu(seeding: Seeding) {
  const sections = Object.entries(categories).map(([name, { ground, ...fields }]) => ({
    category: { name, slug: slugOf(name), limit: null, visible: true, desc: '', ...fields } satisfies MenuCategory,
    ground,
    items: dishes[name as keyof typeof dishes] as Dish[],
  }));
  // `Promise.all` returns results in input order, however the pictures finish, so the items stay
  // in menu order.
  const items = await Promise.all(
    sections.flatMap(({ category, ground, items }) =>
      items.map(async (dish, position): Promise<MenuItem> => {
        const [name, , , shapes] = dish;
        const { img, imgthumb } = await seeding.picture(`menu/${slugOf(name)}`, { ground, shapes }, { shopkey: restaurant.key });
        return { ...menuItem(dish, category.name, position), img, imgthumb, imglist: [img], imgthumblist: [imgthumb] };
      }),
    ),
  );
  seeding.documents.batch(batch => {
    for (const item of items) batch.set(`list/${restaurant.key}/menu/${slugOf(item.name)}`, item);
    // Merges because the shop document was made by an earlier seed and has to keep its other
    // fields. `globalOptions` gets 12 slots: the four custom options, then eight nulls.
    batch.merge(`list/${restaurant.key}`, {
      itemcount: items.length,
      newOrderedCate: sections.map(({ category }) => category),
      groupCategories: [food, drinks],
      limittime: [happyHour],
      globalOptions: Array.from({ length: 12 }, (_, slot) => customOptions[slot] ?? null),
      addorder_option: { commonOptions },
    } satisfies Shop);
  });
}
