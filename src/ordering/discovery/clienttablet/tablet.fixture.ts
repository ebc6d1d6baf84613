import { expect } from 'vitest';
import { type MenuItem, type Order, type Shop, slugOf, type TableCell } from '#records';
import { linesFor } from '#records/lines';
import { type DeviceOptions, deviceOn, menuItem, projectWith, shop, type TestProject, user } from '#testing';
import { ClienttabletPage } from './clienttablet.page';

export const category = (name: string, fields = {}) => ({ name, slug: slugOf(name), ...fields });

/** A layout of table 5 alone. */
export const tableFive = (fields: Partial<TableCell> = {}): Shop => ({
  gridSet: [{ tblno: 5, name: '5', type: 'rect', x: 0, y: 0, cols: 5, rows: 5, ...fields }],
});

const ITEMS: Record<string, Partial<MenuItem>> = {
  latte: { name: 'Latte', price_pickup: 4, price_dinein: 5 },
  burger: { name: 'Burger', category: 'Food', price_pickup: 10 },
  pie: { name: 'Pie', category: 'Food' },
};

/** `items` come beside a latte, a burger and a pie, or in their place. */
export const cafe = (settings: Shop = {}, items: Record<string, Partial<MenuItem>> = {}) =>
  projectWith({
    'list/cafe1': shop({ members: ['sam'], newOrderedCate: [category('Hot Drinks'), category('Food')], ...tableFive(), ...settings }),
    'list/cafe1/private/codes': { password_manage: '1234' },
    'user/sam': user({ shopkey: 'cafe1', shopowner: 'staff' }),
    ...Object.fromEntries(Object.entries({ ...ITEMS, ...items }).map(([id, item]) => [`list/cafe1/menu/${id}`, menuItem(item)])),
  });

export async function startTablet(project: TestProject, options: DeviceOptions = {}) {
  const device = await deviceOn(project, { uid: 'sam', session: true, stored: { clientTablet_number: 5 }, ...options });
  const page = device.make(ClienttabletPage);
  page.ngOnInit();
  return { page, device, person: device.person };
}

/** The tablet of table 5, with guests who have touched it. */
export async function openTablet(project: TestProject, options: DeviceOptions = {}) {
  const { page, device, person } = await startTablet(project, options);
  await expect.poll(() => page.table.loading()).toBe(false);
  page.cover.touchToStartOrder();

  const item = (id: string) => page.menu.menus().find(item => item.id === id)!;
  /** As the item detail does. */
  const add = (menukey: string, quantity = 1) => {
    const menu = item(menukey);
    const menuprice = page.table.pickup() === 'dinein' ? menu.finalPrice_dinein : menu.finalPrice_takeaway;
    page.cart.cartLines.add({ shopkey: 'cafe1', shopdata: page.table.shop() }, linesFor({ menukey, menu, menuprice, extra: [], quantity }));
    page.cart.switchPanel('cart');
  };
  const inCart = () => page.cart.lines.map(({ menuname, quantity, total }) => `${menuname} x${quantity} ${total}`);
  const listed = () =>
    page.menu.menuView().sections.map(({ category, items }) => `${category ?? 'Not Available'}: ${items.map(({ name }) => name).join()}`);
  const stored = async () => (await project.db.list<Order>({ collection: 'order' })).map(({ data }) => data);
  return { page, device, person, item, add, inCart, listed, stored };
}
