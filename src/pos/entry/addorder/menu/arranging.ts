// Arranging the menu from order entry. What the two dialogs store comes back through the board's live menu.
import type { SessionUser } from '#app';
import { categoryorderModal, reorderitemModal } from '#menu';
import { groupsOf, regroup } from '#menu/listing';
import { isOwner, isOwnerOrManager } from '#records';
import type { AddorderPage } from '../addorder.page';

export function rightsOf(user: SessionUser | null | undefined, shopkey: string) {
  if (user?.admin) return { groups: true, categories: true, items: true };
  const { shopowner: role, shopPermission } = user?.shopkey === shopkey ? user : {};
  const allowed = shopPermission?.categorySetup;
  return {
    groups: isOwner(role) || !!(allowed ?? role === 'manager'),
    categories: isOwnerOrManager(role),
    items: isOwnerOrManager(role) || !!allowed,
  };
}

export async function categoryOrderModal(page: AddorderPage) {
  const { shopkey: key, shopdata: shop, orderedCategories, parent } = page;
  const { limittime, happyhour, plateitem, plateitemGroupCate, groupfunc_client, useFlexGroupCat } = shop;
  const settings = {
    limittime,
    happyhour,
    plateitem,
    plateitemGroupCate,
    groupfunc_client,
    useFlexGroupCat,
    groupfunc: parent.shop.groupfunc,
  };
  const inputs = { key, orderedCategories, menus: parent.shop.menus, groupCate: groupsOf(shop), ...settings };
  const { data } = await page.dialogs.open(page.held, categoryorderModal, inputs);
  if (!data) return;
  page.groupfunc = !!data.newCatelist && data.groupfunc;
  page.showgroup(page.groupCate.at(0));
}

export async function reorderitem(page: AddorderPage, slug: string) {
  const menus = regroup(page.parent.shop.menus, page.orderedCategories).filter(item => item.slug === slug);
  await page.dialogs.open(page.held, reorderitemModal, { key: page.shopkey, menus });
}
