// Finding one's way through the menu: groups, categories and the search.
import { categoriesOfGroup, isOffHours, type MenuSection, pricedMenu, regroup, sectionsOf, windowAlert, windowStates } from '#menu/listing';
import { type LimitTime, shopClock, slugOf, windowsOf } from '#records';
import type { AddorderPage } from '../addorder.page';
import type { MenuGroup } from '../entry-inputs';
import { found, SEARCHED_FIELDS, type SearchedField } from './search';

const SHORTEST_KEY = 2;

/** Prices the menu anew unless nothing that it depends on has changed, so that no card is drawn again for nothing. */
export function menuOrganising(page: AddorderPage) {
  const { parent, shopdata: shop, pickup, showsWords } = page;
  const now = shopClock(shop, new Date());
  const windows = windowStates(shop, now);
  if (!page.isMenuStale && windows === page.pricedFor?.windows) return;
  page.pricedFor = { menus: parent.shop.menus, pickup, showsWords, windows };
  page.menuOrg = pricedMenu(parent.shop.menus, shop, pickup, now, showsWords);
  page.resortmenu();
}

export function resortmenu(page: AddorderPage) {
  const { menuOrg, searchKey, selectedCat, selectedgroup, orderedCategories } = page;
  page.menus = searchKey ? found(menuOrg, searchKey, page.searchin) : regroup(menuOrg, orderedCategories);
  page.selectedCatArr = selectedgroup ? categoriesOfGroup(orderedCategories, selectedgroup.slug) : [];

  const grouped = page.selectedCatArr.map(({ slug }) => slug);
  const shown = page.menus
    .filter(item => !grouped.length || grouped.includes(item.slug))
    .filter(item => selectedCat === 'All' || (selectedCat === 'soldout' ? item.soldout : item.slug === selectedCat));
  page.sections = sectionsOf(shown, windowsOf(page.shopdata));
}

/** A category that is off sale at this hour shows its head alone until it is chosen. */
export const isFolded = ({ selectedCat, searchKey, groupfunc, shopdata }: AddorderPage, { category, items }: MenuSection) =>
  category !== undefined && selectedCat === 'All' && !searchKey && !groupfunc && isOffHours(items[0], shopdata);

export function showgroup(page: AddorderPage, group: MenuGroup | undefined) {
  page.groupSlug = group?.slug;
  page.showcate('All');
}

export function searchMenuitem(page: AddorderPage) {
  const key = slugOf(page.searchstr);
  page.searchKey = key.length < SHORTEST_KEY ? '' : key;
  if (key && !page.searchKey) page.presentToast('Search Keyword should be over 2 characters');
  page.showgroup(page.searchKey ? undefined : page.groupCate.at(0));
  page.menuOrganising();
}

export function resetSearch(page: AddorderPage) {
  page.searchmenuToggle = false;
  page.searchstr = page.searchKey = '';
  page.showgroup(page.selectedgroup ?? page.groupCate.at(0));
}

export async function searchOption(page: AddorderPage) {
  const fields = Object.keys(SEARCHED_FIELDS) as SearchedField[];
  const options = fields.map(value => ({ label: SEARCHED_FIELDS[value], value, checked: page.searchin.includes(value) }));
  page.searchin = (await page.messages.chooseMany({ header: 'Search In', options, ok: 'Confirm' })) ?? page.searchin;
}

export function limittimeInfo({ messages }: AddorderPage, window: LimitTime) {
  void messages.alert(windowAlert(window));
}
