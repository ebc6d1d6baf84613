import { inject } from '@angular/core';
import {
  categoriesOfGroup,
  finalPrices,
  firstGroup,
  groupsOf,
  isGroupOffered,
  isVisible,
  type ListedCategory,
  type ListedItem,
  windowMarks,
  type WindowMarks,
} from '#menu/listing';
import { Database, type Doc } from '#platform';
import {
  docIn,
  flexGroupsPath,
  type GroupCategory,
  hasBuffet,
  isHiddenGroup,
  type MenuItem,
  MINUTE_MS,
  type OrderType,
  shopClock,
  type WallClock,
  windowOf,
  windowState,
} from '#records';
import type { ShopState } from '../shop-state';
import { countMarks, isForced, listMenu } from './listing';

/** How many items are drawn between two frames. The first lot fills a screen. */
const LOT = 20;
const FRAME_MS = 20;
const NO_CATEGORY = 'nocategory';

/** The menu as this guest gets it at this minute, and which group and category of it are chosen. */
export class ShopMenu {
  private readonly db = inject(Database);

  menus: ListedItem[] = [];
  /** How many of the items are drawn yet. */
  drawn = 0;
  /** The order type that the menu was filtered and priced for. */
  pricedFor?: OrderType;
  categories: ListedCategory[] = [];
  orderedCategories: ListedCategory[] = [];
  ingredientCount = countMarks([]);
  /** A category's slug; in a group also "All", or "nocategory" when the group has none. */
  selectedCat = '';

  groupCate: GroupCategory[] = [];
  selectedgroup = { name: '', slug: '' };
  /** The name of the group that is open; while it is empty, the groups' cards show. */
  groupfunc_client_selected = '';
  selectedCatArr: ListedCategory[] = [];
  /** The table's buffet is on. */
  flexGroupCatShow = false;

  constructor(readonly shop: ShopState) {}

  get showsGroupCards() {
    return this.shop.groupfunc_client && !this.groupfunc_client_selected;
  }

  showMenu(documents: readonly Doc<MenuItem>[]) {
    const { shop } = this;
    const { orderType, viewer, specificCategoryToDisplay } = shop;
    const audience = { orderType, viewer, specificCategoryToDisplay, displayCategory: shop.scannedQRObj?.displayCategory };
    const { menus, categories, ingredientCount } = listMenu(documents, shop.shopdata ?? {}, audience);
    this.menus = menus;
    this.categories = this.orderedCategories = categories;
    this.ingredientCount = ingredientCount;
    this.pricedFor = orderType;
    this.limittimeCheck(false);
    this.drawUpTo(shop.loading ? LOT : this.drawn);

    if (shop.groupfunc_client) this.showgroup(this.selectedCat);
    else if (shop.loading || !categories.some(({ slug }) => slug === this.selectedCat)) this.selectedCat = categories[0]?.slug ?? '';
  }

  /** A long menu can be read and scrolled at once, while the rest of it is still being drawn. */
  private drawUpTo(count: number) {
    this.drawn = count;
    if (count < this.menus.length) this.shop.held.after('drawing', FRAME_MS, () => this.drawUpTo(count + LOT));
  }

  // Time windows

  limittimeLiveChecker() {
    this.shop.held.every('limittimeLiveCheckInterval', MINUTE_MS, () => this.limittimeCheck(true));
  }

  /** Brings windows and prices up to the clock. A live check keeps the items it does not change, so their cells are not drawn again. */
  limittimeCheck(live: boolean) {
    const { shopdata, limittime, day, groupfunc_client } = this.shop;
    const now = shopClock(shopdata ?? {}, new Date());
    const changed = new Map<string, WindowMarks>();
    for (const category of this.categories) {
      const marks = windowMarks(category.limit, limittime, now, day);
      if (live && marks.isLimittimeNow === category.isLimittimeNow) continue;
      changed.set(category.slug, marks);
      category.isLimittimeNow = marks.isLimittimeNow;
      // Nothing folds away under the eyes of somebody who is reading.
      if (marks.isLimittimeNow) category.folded = false;
      else if (!live) category.folded = !groupfunc_client && !!marks.limit && typeof marks.limit === 'object';
      if (live) this.announce(category, now);
    }
    if (live && !changed.size) return;
    this.menus = this.menus.map(item =>
      live && !changed.has(item.slug) ? item : this.calcFinalPrice({ ...item, ...changed.get(item.slug) }),
    );
  }

  private calcFinalPrice(item: ListedItem): ListedItem {
    return { ...item, ...finalPrices(item, this.shop.orderType) };
  }

  private announce(category: ListedCategory, now: WallClock) {
    const { name, isLimittimeNow: open } = category;
    const window = windowOf(category, this.shop.limittime);
    if (!window || windowState(window, now, this.shop.day) === 'offDay') return;
    const message = window.rate
      ? `[${window.label}] for ${name} category has ${open ? 'started' : 'finished'}`
      : `${name} category has ${open ? 'opened' : 'closed'}`;
    this.shop.presentToast(message, undefined, open ? 'danger' : 'dark');
  }

  // Groups

  /** A group that is open stays open when the shop is read again. */
  takeGroups() {
    const { shopdata, groupfunc_client } = this.shop;
    this.groupCate = groupsOf(shopdata ?? {});
    if (!groupfunc_client) return;
    if (this.groupfunc_client_selected && this.groupCate.some(group => group.slug === this.selectedgroup.slug)) return;
    this.groupfunc_client_selected = '';
    this.selectGroup(firstGroup(this.groupCate));
  }

  selectGroup(group: GroupCategory | undefined) {
    this.selectedgroup = { name: group?.name ?? '', slug: group?.slug ?? '' };
    this.showgroup();
  }

  /** Selects the group's first category, unless the preferred one is among them. */
  showgroup(preferred?: string) {
    const { viewer, scannedQRObj } = this.shop;
    const isShown = (category: ListedCategory) =>
      isVisible(category) || viewer.member || isForced(category.slug, scannedQRObj?.displayCategory);
    const categories = categoriesOfGroup(this.orderedCategories, this.selectedgroup.slug).filter(isShown);
    this.selectedCatArr = categories;
    this.selectedCat = (categories.find(category => category.slug === preferred) ?? categories.at(0))?.slug ?? NO_CATEGORY;
  }

  getPrevCategory(): ListedCategory | undefined {
    return this.selectedCatArr[this.position - 1];
  }

  /** Skips the hidden ones. */
  getNextCategory() {
    return this.selectedCatArr.slice(this.position + 1).find(isVisible);
  }

  private get position() {
    return this.selectedCatArr.findIndex(category => category.slug === this.selectedCat);
  }

  getGroupCategoryCondition(group: GroupCategory) {
    const { viewer, facts } = this.shop;
    return isGroupOffered(group, { buffet: this.flexGroupCatShow, buffetOnly: facts.isBuffetOnly }, viewer.admin || viewer.member);
  }

  shouldShowHiddenIcon(group: GroupCategory) {
    return isHiddenGroup(group) && this.getGroupCategoryCondition(group);
  }

  watchBuffet() {
    const { held, key, scannedQR } = this.shop;
    held.open('flexgroupcatsnap', () =>
      this.db.watchDoc(docIn(flexGroupsPath(key), scannedQR), {
        next: buffet => this.switchBuffet(hasBuffet(buffet, new Date())),
        error: error => console.warn('The buffet stays as it is.', error),
      }),
    );
  }

  private switchBuffet(buffet: boolean) {
    const { groupfunc_client, facts } = this.shop;
    if (buffet === this.flexGroupCatShow) return;
    this.flexGroupCatShow = buffet;
    if (!groupfunc_client || !this.groupCate.length) return;

    const group = this.groupCate.find(candidate => isGroupOffered(candidate, { buffet, buffetOnly: facts.isBuffetOnly }));
    this.selectGroup(group);
    this.groupfunc_client_selected = group?.name ?? '';
    if (group && !buffet) this.shop.presentToast('Buffet category has been closed.');
  }
}
