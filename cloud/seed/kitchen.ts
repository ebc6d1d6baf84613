/*
 * Sets up one restaurant whose kitchen screens have work on them: a menu with a second name for
 * the kitchen, two stations that share out the categories, and an evening of orders in different
 * states. The table of dishes is the source for the rest; menu items, categories, stations and
 * order lines are all derived from it or look names up in it. Everything is then written in one
 * batch, the shop and menu ahead of the orders.
 */
import { type KitchenStation, type MenuItem, type OrderLine, OrderState, type Shop, ShopStatus, slugOf, type UserProfile } from '#records';
import { paperPrinters } from './printing';
import type { Seeding } from './seeding';
import { alwaysOpen, layout, resetHour, table } from './shop-parts';
import { seedDay, type Sketch } from './till-days';

const [shopkey, shopname] = ['hanok', 'Hanok Grill'];
const { preparing, ready, cancelled } = OrderState;

const dishes: Record<string, [name: string, kitchenName: string, price: number][]> = {
  Grill: [
    ['Beef Bulgogi', '소불고기', 28],
    ['Pork Belly', '숙성 통삼겹살 구이와 파절이 쌈채소 세트', 26],
    ['Short Ribs', '양념갈비', 34],
  ],
  Stews: [
    ['Kimchi Stew', '김치찌개', 19],
    ['Soft Tofu Stew', '얼큰해물순두부찌개뚝배기정식', 20],
  ],
  Fryer: [
    ['Fried Chicken', '후라이드 치킨', 24],
    ['Seafood Pancake', '해물파전', 22],
  ],
  Drinks: [
    ['Barley Tea', '보리차', 4],
    ['Plum Soda', '매실 에이드', 7],
  ],
};

/**
 * Flattening keeps the order of `dishes`, so the seven foods hold places 0 to 6 and the two drinks
 * come last. `banquet` counts on that.
 */
const menu = Object.entries(dishes).flatMap(([category, items]) =>
  items.map(([name, name_kitchen, price_pickup]) => {
    const data: MenuItem = { name, name_kitchen, category, category_slug: slugOf(category), price_pickup, menustatus: true };
    return { id: slugOf(name), data };
  }),
);
const categories = Object.keys(dishes).map(name => ({ name, slug: slugOf(name), visible: true }));

/**
 * Looks up the kitchen name by the exact dish name. A name that is not on the menu, such as
 * 'Birthday candles', gets undefined rather than an error.
 */
const dish = (name: string, quantity = 1, fields: Partial<OrderLine> = {}): Sketch['dishes'][number] => [
  name,
  quantity,
  { name_kitchen: menu.find(({ data }) => data.name === name)?.data.name_kitchen, ...fields },
];
const hot = { extra: [{ title: 'Heat', name: 'extra hot', price: 0 }] };
/**
 * `qtyArr` runs parallel to `nameArr`: two of rice and one of kimchi.
 */
const sides = { extra: [{ title: 'Sides', name: 'rice / kimchi', nameArr: ['rice', 'kimchi'], qtyArr: [2, 1], price: 5 }] };
const banquet = Array.from({ length: 40 }, (_, at) => dish(menu[at % 7].data.name, 1 + (at % 3)));

/**
 * The keys of `itemstate` are positions in the same order's `dishes`: `item_1: -1` belongs to the
 * cancelled Short Ribs, second in its list. Reordering the dishes moves the states to other lines.
 */
const evening: Sketch[] = [
  { minutesAgo: 31, state: ready, at: 1, dishes: [dish('Fried Chicken'), dish('Plum Soda', 2)], itemstate: { item_0: 3, item_1: 3 } },
  {
    minutesAgo: 23,
    state: preparing,
    at: 7,
    dishes: [dish('Kimchi Stew', 2, { ...hot, comment: 'no spring onion' }), dish('Pork Belly', 1, sides), dish('Fried Chicken')],
    itemstate: { item_0: 3, item_1: 2 },
    info: { comment: 'Allergy: sesame', pax: 4 },
  },
  {
    minutesAgo: 14,
    state: preparing,
    paid: 'paid',
    dishes: [dish('Beef Bulgogi', 3, sides), dish('Barley Tea')],
    itemstate: { item_0: 2 },
  },
  { minutesAgo: 8, state: preparing, at: 8, dishes: banquet, info: { pax: 24, comment: 'Birthday: all at once' } },
  {
    minutesAgo: 6,
    state: preparing,
    at: 2,
    dishes: [dish('Soft Tofu Stew'), dish('Short Ribs', 1, { canceled: 'outstock', cancelreason: 'Out of stock' })],
    itemstate: { item_1: -1 },
  },
  { minutesAgo: 3, state: cancelled, dishes: [dish('Seafood Pancake', 1, { canceled: 'cancelorder' })] },
  {
    minutesAgo: 1,
    state: preparing,
    at: 4,
    dishes: [dish('Kimchi Stew'), dish('Plum Soda', 2), dish('Birthday candles', 1, { quickmenu: true })],
  },
];

/**
 * Lists every category and marks the ones cooked here. A misspelt name in `cooks` selects nothing
 * and raises no error, and a new category stays unselected until a station names it.
 */
const station = (name: string, cooks: string[]): KitchenStation => ({
  name,
  shopkey,
  shopCate: categories.map(category => ({ ...category, selected: cooks.includes(category.name) })),
});

/** A restaurant with two kitchen stations, and dockets of every age. */
export function seedKitchen(seeding: Seeding) {
  // The tables stand in two rows of four: table 1 gets 0 and 0, table 6 gets (5 % 4) * 5 = 5 and
  // 6.
  const shop: Shop = {
    name: shopname,
    namelower: slugOf(shopname),
    uid: 'cook',
    members: ['cook'],
    status: ShopStatus.open,
    openhours: alwaysOpen,
    resettime: resetHour(),
    POSTYPE: 'table',
    newOrderedCate: categories,
    itemcount: menu.length,
    printer_setting: paperPrinters(seeding),
    KDS: true,
    KDS_options: { kitchenName: true, printbutton: true, showpax: true, kdssound: true, docketWidthLevel: 1 },
    kitchenList: [station('Hot kitchen', ['Grill', 'Stews', 'Fryer']), station('Bar', ['Drinks'])],
    ...layout(Array.from({ length: 8 }, (_, at) => table(at + 1, (at % 4) * 5, at < 4 ? 0 : 6))),
  };
  const entry = { shopkey, shopname };
  const cook: UserProfile = { accounttype: 'Business', ...entry, shopowner: 'owner', shoplist: [{ ...entry, role: 'owner', index: 0 }] };

  seeding.documents.batch(batch => {
    batch.set(`list/${shopkey}`, shop);
    batch.set(`list/${shopkey}/private/roles`, { cook: 'owner' });
    batch.update('user/cook', cook);
    for (const { id, data } of menu) batch.set(`list/${shopkey}/menu/${id}`, data);
    seedDay(batch, entry, evening, menu);
  });
}
