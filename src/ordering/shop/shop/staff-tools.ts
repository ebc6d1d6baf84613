import { addmenuModal, categoryorderModal, reorderitemModal } from '#menu';
import { type ListedItem, regroup } from '#menu/listing';
import { deepCopy, slugOf } from '#records';
import type { ShopEntry } from './entry';
import type { ShopMenu } from './menu/shop-menu';
import type { ShopScroll } from './scrolling';
import type { ShopState } from './shop-state';

/** What the shop's own people change in the menu. */
export class StaffTools {
  constructor(
    private readonly shop: ShopState,
    private readonly menu: ShopMenu,
    private readonly scroll: ShopScroll,
    private readonly entry: ShopEntry,
  ) {}

  async addMenu(item?: ListedItem) {
    const { key, facts, shopdata, held, dialogs } = this.shop;
    const { menus, categories, orderedCategories } = this.menu;
    const { POSTYPE, plateitem, plateitemList, addorder_option } = shopdata ?? {};
    const ofShop = { key, POSTYPE, market: facts.market, plateitem, plateitemList, commonOptions: addorder_option?.commonOptions };
    const ofMenu = { menu: item ? deepCopy(item) : null, menukey: item?.id, menus, menulist: menus, categories, orderedCategories };
    const closed = await dialogs.open(held, addmenuModal, { ...ofShop, ...ofMenu });
    // The shop too: a new category has its place in the shop's list.
    if (closed.data?.reload) await this.entry.refreshShop();
  }

  async categoryOrderModal() {
    const { shop, menu } = this;
    const { key, facts, shopdata } = shop;
    const { orderedCategories, menus, groupCate } = menu;
    // The shop's own switches: a scanned link may have turned the page's groups off.
    const { groupfunc_client, groupCateFunc: groupfunc, happyhour, plateitem, plateitemGroupCate } = shopdata ?? {};
    const limittime = happyhour?.length ? shop.limittime : shopdata?.limittime;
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
      useFlexGroupCat: facts.useFlexGroupCat,
    };
    const closed = await shop.dialogs.open(shop.held, categoryorderModal, inputs);
    if (closed.aborted) return;

    // The old list must not be arranged a second time: saving it would undo this save.
    if (closed.role === 'save') shop.startLoading();
    // Pictures and prices are stored as they are changed, so even a manager that was only closed may have left its mark.
    await this.entry.refreshShop();
    if (closed.role === 'save' && shop.groupfunc_client && menu.groupCate.length) this.scroll.clickGroupCat(menu.groupCate[0]);
  }

  async reorderitem(category: string) {
    const { shop, menu } = this;
    const menus = menu.menus.filter(item => item.slug === slugOf(category));
    const closed = await shop.dialogs.open(shop.held, reorderitemModal, { key: shop.key, menus });
    if (!closed.data) return;

    const positions = new Map(closed.data.map(({ id, menuorder }) => [id, menuorder]));
    const moved = menu.menus.map(item => (positions.has(item.id) ? { ...item, menuorder: positions.get(item.id) } : item));
    menu.menus = regroup(moved, menu.orderedCategories);
  }
}
