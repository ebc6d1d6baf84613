import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { categoryorderModal, reorderitemModal } from '#menu';
import {
  categoriesOfGroup,
  groupsOf,
  isOffHours,
  type ListedItem,
  type MenuSection,
  type PricedItem,
  pricedMenu,
  regroup,
  sectionsOf,
  windowAlert,
  windowStates,
} from '#menu/listing';
import { isOwner, isOwnerOrManager, type LimitTime, type MenuCategory, type OrderType, shopClock, slugOf, windowsOf } from '#records';
import { Dialogs, Messages } from '#ui';
import type { Destination } from '../destination';
import type { EntryScreen } from '../entry-screen';
import type { EntryShop, MenuGroup } from '../entry-shop';
import { found, SEARCHED_FIELDS, type SearchedField } from './search';

const SHORTEST_KEY = 2;

/** The menu at this order's prices, and the way through it: groups, categories and the search. */
export class EntryMenu {
  private readonly gv = inject(GlobalVarService);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  /** Every item with its price, those that the search has left, and those in the chosen group and category. */
  menuOrg: PricedItem[] = [];
  menus: PricedItem[] = [];
  sections: MenuSection[] = [];
  /** What `menuOrg` was made of. */
  pricedFor?: { menus: ListedItem[]; pickup: OrderType; showsWords: boolean; windows: string };
  groupfunc = false;
  groupSlug?: string;
  /** The chosen group's categories. */
  selectedCatArr: MenuCategory[] = [];
  /** "All", "plateitem", "soldout" or a category's slug. */
  selectedCat = 'All';
  searchmenuToggle = false;
  searchstr = '';
  /** What the menu is filtered by; empty until enough is typed. */
  searchKey = '';
  searchin = Object.keys(SEARCHED_FIELDS) as SearchedField[];

  constructor(
    private readonly shop: EntryShop,
    private readonly screen: EntryScreen,
    private readonly destination: Destination,
    private readonly scrollToTop: () => void,
  ) {}

  open() {
    this.groupfunc = this.shop.live.groupfunc;
    this.groupSlug = this.groupCate.at(0)?.slug;
  }

  get groupCate() {
    return this.groupfunc ? this.shop.live.groupCate : [];
  }

  get selectedgroup() {
    return this.groupCate.find(({ slug }) => slug === this.groupSlug);
  }

  get isMenuStale() {
    const { pricedFor, shop, destination, screen } = this;
    return pricedFor?.menus !== shop.live.menus || pricedFor.pickup !== destination.pickup || pricedFor.showsWords !== screen.showsWords;
  }

  /** Prices the menu anew unless nothing that it depends on has changed, so that no card is drawn again for nothing. */
  menuOrganising() {
    const { live, shopdata } = this.shop;
    const { pickup } = this.destination;
    const { showsWords } = this.screen;
    const now = shopClock(shopdata, new Date());
    const windows = windowStates(shopdata, now);
    if (!this.isMenuStale && windows === this.pricedFor?.windows) return;
    this.pricedFor = { menus: live.menus, pickup, showsWords, windows };
    this.menuOrg = pricedMenu(live.menus, shopdata, pickup, now, showsWords);
    this.resortmenu();
  }

  resortmenu() {
    const { menuOrg, searchKey, selectedCat, selectedgroup } = this;
    const { orderedCategories, shopdata } = this.shop;
    this.menus = searchKey ? found(menuOrg, searchKey, this.searchin) : regroup(menuOrg, orderedCategories);
    this.selectedCatArr = selectedgroup ? categoriesOfGroup(orderedCategories, selectedgroup.slug) : [];

    const grouped = this.selectedCatArr.map(({ slug }) => slug);
    const shown = this.menus
      .filter(item => !grouped.length || grouped.includes(item.slug))
      .filter(item => selectedCat === 'All' || (selectedCat === 'soldout' ? item.soldout : item.slug === selectedCat));
    this.sections = sectionsOf(shown, windowsOf(shopdata));
  }

  /** A category that is off sale at this hour shows its head alone until it is chosen. */
  isFolded({ category, items }: MenuSection) {
    const showsAll = this.selectedCat === 'All' && !this.searchKey && !this.groupfunc;
    return category !== undefined && showsAll && isOffHours(items[0], this.shop.shopdata);
  }

  clickGroupCat(group: MenuGroup) {
    this.showgroup(group.slug === this.groupSlug ? undefined : group);
  }

  showgroup(group: MenuGroup | undefined) {
    this.groupSlug = group?.slug;
    this.showcate('All');
  }

  showcate(slug: string) {
    this.selectedCat = slug || 'All';
    this.resortmenu();
    this.scrollToTop();
  }

  limittimeInfo(window: LimitTime) {
    void this.messages.alert(windowAlert(window));
  }

  searchMenuInit() {
    this.searchmenuToggle = true;
    if (!this.screen.splitview) this.screen.activatedView = 'menu';
  }

  searchMenuitem(typed = this.searchstr) {
    // The bar reports its text a moment late, also when it has been closed since.
    this.searchstr = this.searchmenuToggle ? typed : '';
    const key = slugOf(this.searchstr);
    this.searchKey = key.length < SHORTEST_KEY ? '' : key;
    if (key && !this.searchKey) this.screen.presentToast('Search Keyword should be over 2 characters');
    this.showgroup(this.searchKey ? undefined : this.groupCate.at(0));
    this.menuOrganising();
  }

  searchKeypress(event: KeyboardEvent) {
    if (event.key === 'Enter') this.searchMenuitem((event.target as HTMLInputElement).value);
    if (event.key !== 'Escape') return;
    // It would close the whole screen, cart and all.
    event.stopPropagation();
    this.resetSearch();
  }

  resetSearch() {
    this.searchmenuToggle = false;
    this.searchstr = this.searchKey = '';
    this.showgroup(this.selectedgroup ?? this.groupCate.at(0));
  }

  async searchOption() {
    const fields = Object.keys(SEARCHED_FIELDS) as SearchedField[];
    const options = fields.map(value => ({ label: SEARCHED_FIELDS[value], value, checked: this.searchin.includes(value) }));
    this.searchin = (await this.messages.chooseMany({ header: 'Search In', options, ok: 'Confirm' })) ?? this.searchin;
  }

  /** Who may arrange what. The two dialogs store it, and it comes back through the board's live menu. */
  get may() {
    const { user } = this.gv;
    if (user?.admin) return { groups: true, categories: true, items: true };
    const { shopowner: role, shopPermission } = user?.shopkey === this.shop.shopkey ? user : {};
    const allowed = shopPermission?.categorySetup;
    return {
      groups: isOwner(role) || !!(allowed ?? role === 'manager'),
      categories: isOwnerOrManager(role),
      items: isOwnerOrManager(role) || !!allowed,
    };
  }

  async categoryOrderModal() {
    const { shopkey: key, shopdata: shop, orderedCategories, live } = this.shop;
    const { limittime, happyhour, plateitem, plateitemGroupCate, groupfunc_client, useFlexGroupCat } = shop;
    const settings = {
      limittime,
      happyhour,
      plateitem,
      plateitemGroupCate,
      groupfunc_client,
      useFlexGroupCat,
      groupfunc: live.groupfunc,
    };
    const inputs = { key, orderedCategories, menus: live.menus, groupCate: groupsOf(shop), ...settings };
    const { data } = await this.dialogs.open(this.screen.held, categoryorderModal, inputs);
    if (!data) return;
    this.groupfunc = !!data.newCatelist && data.groupfunc;
    this.showgroup(this.groupCate.at(0));
  }

  async reorderitem(slug: string) {
    const { shopkey: key, orderedCategories, live } = this.shop;
    const menus = regroup(live.menus, orderedCategories).filter(item => item.slug === slug);
    await this.dialogs.open(this.screen.held, reorderitemModal, { key, menus });
  }
}
