import { withSettings } from '#menu/listing';
import { docketOf } from '#pos/orders';
import { type MenuCategory, type MenuItem, type Order, type Shop, slugOf, type TableCell } from '#records';
import { type DeviceOptions, deviceOn, menuItem, projectWith, shop, type TestProject, user } from '#testing';
import { Platform } from '@ionic/angular/platform';
import { NEVER } from 'rxjs';
import { AddorderPage } from './addorder.page';
import type { EntryOpener } from './entry-shop';
import type { Errand } from './opening';

export const categories = ['Hot Drinks', 'Mains'].map(name => ({ name, slug: slugOf(name) }));

const ITEMS: Record<string, MenuItem> = {
  burger: menuItem({ name: 'Burger', category: 'Mains', price_pickup: 16, price_dinein: 18 }),
  flatwhite: menuItem({ name: 'Flat White', options: [{ name: 'Size', items: [{ name: 'Small' }, { name: 'Large', addtionalcost: 1 }] }] }),
  latte: menuItem({ name: 'Latte', price_pickup: 5 }),
  pie: menuItem({ name: 'Pie', category: 'Mains', menustatus: false, soldout: 'Sold out' }),
};

export function cell(tblno: TableCell['tblno'], fields: Partial<TableCell> = {}): TableCell {
  return { tblno, name: tblno, type: 'rect', x: 0, y: 0, cols: 5, rows: 5, ...fields };
}

export const listed = (items: Record<string, MenuItem>, of: MenuCategory[] = categories) =>
  Object.entries(items).map(([id, item]) => {
    const slug = slugOf(item.category);
    return withSettings(
      { ...item, id, slug },
      of.find(category => category.slug === slug),
    );
  });

/** A shop with tables and one-touch adding, where `sam` waits. */
export const bistro = (settings: Shop = {}, documents: Record<string, object> = {}) =>
  projectWith({
    'list/cafe1': shop({
      POSTYPE: 'table',
      members: ['sam'],
      newOrderedCate: categories,
      addorder_option: { onetouch: true },
      ...settings,
    }),
    'user/sam': user({ name: 'Sam', shopkey: 'cafe1', shopowner: 'staff' }),
    ...documents,
  });

type Opening = Errand & Pick<DeviceOptions, 'stored'> & { orderkey?: string; width?: number };

/** Order entry on a device of its own, as the board would open it. */
export async function openEntry(project: TestProject, { orderkey, stored, width = 1180, ...errand }: Opening = {}) {
  const device = await deviceOn(project, { uid: 'sam', session: true, stored });
  const shopdata = (await project.db.get<Shop>('list/cafe1')) ?? {};
  const placed = orderkey && (await device.db.get<Order>(`order/${orderkey}`));
  const { newOrderedCate: orderedCategories = [], groupCateFunc: groupfunc = false } = shopdata;
  const parent: EntryOpener = {
    shop: {
      shopdata,
      POSTYPE: shopdata.POSTYPE ?? false,
      surchargerate: 0,
      menus: listed(ITEMS, orderedCategories),
      categories: orderedCategories,
      orderedCategories,
      groupfunc,
      groupCate: [],
      soldoutCount: 1,
    },
    floor: { gridTables: [cell(5), cell(7)] },
    day: { data: [] },
  };
  const platform = { provide: Platform, useValue: { width: () => width, resize: NEVER } };
  const order = placed ? docketOf(orderkey, placed) : undefined;
  const page = device.make(AddorderPage, { parent, shopkey: 'cafe1', errand: { order, ...errand } }, [platform]);
  page.ngOnInit();
  page.ngDoCheck();

  const touch = async (...ids: string[]) => {
    for (const id of ids) await page.cart.showDetail(page.menu.menuOrg.find(item => item.id === id)!);
  };
  return { page, device, person: device.person, gv: device.gv, touch };
}

export const worded = (lines: Order['detail']['item']) => lines.map(({ menuname, quantity, total }) => `${menuname} x${quantity} ${total}`);
