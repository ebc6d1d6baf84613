import { addmenuModal, categoryorderModal, reorderitemModal } from '#menu';
import { type ListedItem, regroup } from '#menu/listing';
import { deepCopy, slugOf } from '#records';
import { refreshShop } from './loading';
import type { ShopPage } from './shop.page';

export async function editItem(page: ShopPage, item?: ListedItem) {
  const { key, menus, categories, orderedCategories, market } = page;
  const { POSTYPE, plateitem, plateitemList, addorder_option } = page.shopdata ?? {};
  const ofShop = { key, POSTYPE, market, plateitem, plateitemList, commonOptions: addorder_option?.commonOptions };
  const ofMenu = { menu: item ? deepCopy(item) : null, menukey: item?.id, menus, menulist: menus, categories, orderedCategories };
  const closed = await page.dialogs.open(page.held, addmenuModal, { ...ofShop, ...ofMenu });
  // The shop too: a new category has its place in the shop's list.
  if (closed.data?.reload) await refreshShop(page);
}

export async function arrangeCategories(page: ShopPage) {
  const { key, orderedCategories, menus, groupCate, useFlexGroupCat } = page;
  // The shop's own switches: a scanned link may have turned the page's groups off.
  const { groupfunc_client, groupCateFunc: groupfunc, happyhour, plateitem, plateitemGroupCate } = page.shopdata ?? {};
  const limittime = happyhour?.length ? page.limittime : page.shopdata?.limittime;
  const inputs = {
    key,
    orderedCategories,
    menus,
    limittime,
    happyhour,
    groupCate,
    groupfunc,
    groupfunc_client,
    plateitem,
    plateitemGroupCate,
    useFlexGroupCat,
  };
  const closed = await page.dialogs.open(page.held, categoryorderModal, inputs);
  if (closed.aborted) return;

  // The old list must not be arranged a second time: saving it would undo this save.
  if (closed.role === 'save') page.startLoading();
  // Pictures and prices are stored as they are changed, so even a manager that was only closed may have left its mark.
  await refreshShop(page);
  if (closed.role === 'save' && page.groupfunc_client && page.groupCate.length) page.clickGroupCat(page.groupCate[0]);
}

export async function arrangeItems(page: ShopPage, category: string) {
  const menus = page.menus.filter(item => item.slug === slugOf(category));
  const closed = await page.dialogs.open(page.held, reorderitemModal, { key: page.key, menus });
  if (!closed.data) return;

  const positions = new Map(closed.data.map(({ id, menuorder }) => [id, menuorder]));
  const moved = page.menus.map(item => (positions.has(item.id) ? { ...item, menuorder: positions.get(item.id) } : item));
  page.menus = regroup(moved, page.orderedCategories);
}
