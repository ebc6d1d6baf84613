import { addmenuFrame, loadAddmenuPage, loadReorderitemComponent } from '#menu';
import { type ListedItem, regroup } from '#menu/listing';
import { deepCopy, slugOf } from '#records';
import type { ShopPage } from './shop.page';

const SCROLL_BACK_MS = 500;

export async function editItem(page: ShopPage, item?: ListedItem) {
  const { key, menus, categories, orderedCategories, market } = page;
  const { POSTYPE, plateitem, plateitemList, addorder_option } = page.shopdata ?? {};
  const ofShop = { key, POSTYPE, market, plateitem, plateitemList, commonOptions: addorder_option?.commonOptions };
  const ofMenu = { menu: item ? deepCopy(item) : null, menukey: item?.id, menus, menulist: menus, categories, orderedCategories };
  const closed = await page.ask('addmenuModal', () => page.dialogs.modal(loadAddmenuPage, { ...ofShop, ...ofMenu }, addmenuFrame));
  if (!closed?.data?.reload) return;

  const offset = page.scroll.scrTop;
  await page.getmenu();
  page.held.after('scrollBack', SCROLL_BACK_MS, () => void page.scroll.jump(offset, SCROLL_BACK_MS));
}

export async function arrangeItems(page: ShopPage, category: string) {
  const menus = page.menus.filter(item => item.slug === slugOf(category));
  const closed = await page.ask('reorderModal', () => page.dialogs.modal(loadReorderitemComponent, { key: page.key, menus }, { cssClass: 'panel_modal' }));
  if (!closed?.data) return;

  const positions = new Map(closed.data.map(({ id, menuorder }) => [id, menuorder]));
  const moved = page.menus.map(item => (positions.has(item.id) ? { ...item, menuorder: positions.get(item.id) } : item));
  page.menus = regroup(moved, page.orderedCategories);
}
