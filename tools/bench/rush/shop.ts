// The test cafe on its busiest evening: food and drinks are made at two stations.
import type { KitchenStation, Shop } from '#records';
import { menuItem } from '#testing/records';
import { layout, table } from '../../../cloud/seed/shop-parts';
import type { World } from '../../../journeys/world';

/**
 * Merged into the user records and every table's code below. The paths in openShop spell out cafe1
 * themselves, so a new shopkey has to be changed there too.
 */
export const SHOP = { shopkey: 'cafe1', shopname: 'Test Cafe' };

/**
 * The keys are the names that guests look for on the screen, and each category must be one of the
 * two below, or no station would cook the dish.
 */
export const MENU = {
  Burger: { category: 'Food', price: 18.5 },
  Fries: { category: 'Food', price: 7.9 },
  Lemonade: { category: 'Bar', price: 6.2 },
  Beer: { category: 'Bar', price: 9 },
};
export type Dish = keyof typeof MENU;

const categories = ['Food', 'Bar'].map(name => ({ name, slug: name.toLowerCase(), limit: null, visible: true }));

/**
 * A station lists both categories but selects just the one it cooks: Grill gets Food selected and
 * Bar not.
 */
const station = (name: string, cooks: string): KitchenStation => ({
  name,
  shopkey: SHOP.shopkey,
  selected: true,
  ordertype: [
    { type: 'dinein', selected: true },
    { type: 'pickup', selected: true },
  ],
  shopCate: categories.map(category => ({ ...category, selected: category.name === cooks })),
});

/** With tables from 1 on, and a network printer for the kitchen's dockets. */
export function openShop({ documents }: World, tables: number, printer: string) {
  const realTables = Array.from({ length: tables }, (_, at) => at + 1);
  for (const uid of ['owner', 'staff']) documents.update(`user/${uid}`, SHOP);
  // The seeded menu goes first, so that nothing but the four dishes above is on offer.
  for (const { id } of documents.list({ collection: 'list/cafe1/menu' })) documents.delete(`list/cafe1/menu/${id}`);
  for (const [name, { category, price }] of Object.entries(MENU))
    documents.set(
      `list/cafe1/menu/${name.toLowerCase()}`,
      menuItem({ name, category, category_slug: category.toLowerCase(), price_pickup: price, price_dinein: price }),
    );
  // Code rush5 leads to table '5', a string here although the tables are numbers.
  for (const number of realTables) documents.set(`qrlink/rush${number}`, { ...SHOP, do: String(number) });
  // Tables stand four to a row, 5 apart: table 6 is at index 5 and lands on (5, 5). For the reset
  // hour, 03:00 UTC gives (3 + 22) % 24 = 1, and in Brisbane it is then 13:00, twelve hours after
  // 1.
  documents.update('list/cafe1', {
    POSTYPE: 'table',
    POS_options: { displayProcess: 4 },
    KDS: true,
    kitchenList: [station('Grill', 'Food'), station('Drinks', 'Bar')],
    newOrderedCate: categories,
    addorder_option: { onetouch: true },
    clienttablet_options: { activation: true },
    printer_setting: [{ name: 'Kitchen', type: 'Tcp/Ip', ip: printer, docket: true }],
    printer_autokitchen: true,
    // The day began twelve hours ago in Brisbane.
    resettime: (new Date().getUTCHours() + 22) % 24,
    ...layout(realTables.map((number, at) => table(number, (at % 4) * 5, Math.floor(at / 4) * 5))),
  } satisfies Shop);
}
