import { categoriesOfGroup, firstGroup, groupsOf, isGroupOffered, isVisible, type ListedCategory } from '#menu/listing';
import { docIn, flexGroupsPath, type GroupCategory, type Shop } from '#records';
import type { ShopPage } from '../shop.page';
import { isForced } from './listing';

export const ALL = 'All';
const NO_CATEGORY = 'nocategory';

/** A group that is open stays open when the shop is read again. */
export function takeGroups(page: ShopPage, shop: Shop) {
  page.groupfunc_client = !!shop.groupfunc_client && !page.specificCategoryToDisplay;
  page.groupCate = groupsOf(shop);
  if (!page.groupfunc_client) return;
  const open = page.groupfunc_client_selected ? page.groupCate.find(group => group.slug === page.selectedgroup.slug) : undefined;
  if (open) return;
  page.groupfunc_client_selected = '';
  selectGroup(page, firstGroup(page.groupCate));
}

export function selectGroup(page: ShopPage, group: GroupCategory | undefined) {
  page.selectedgroup = { name: group?.name ?? '', slug: group?.slug ?? '' };
  page.showgroup();
}

export function showGroup(page: ShopPage, preferred?: string) {
  const isShown = (category: ListedCategory) =>
    isVisible(category) || page.viewer.member || isForced(category.slug, page.scannedQRObj?.displayCategory);
  const categories = categoriesOfGroup(page.orderedCategories, page.selectedgroup.slug).filter(isShown);
  page.selectedCatArr = categories;
  page.selectedCat = (categories.find(category => category.slug === preferred) ?? categories.at(0))?.slug ?? NO_CATEGORY;
}

const positionOf = (categories: readonly ListedCategory[], slug: string) => categories.findIndex(category => category.slug === slug);

export const getPrevCategory = (categories: readonly ListedCategory[], selected: string): ListedCategory | undefined =>
  categories[positionOf(categories, selected) - 1];

/** Skips the hidden ones. */
export const getNextCategory = (categories: readonly ListedCategory[], selected: string) =>
  categories.slice(positionOf(categories, selected) + 1).find(isVisible);

export function watchBuffet(page: ShopPage) {
  page.held.open('flexgroupcatsnap', () =>
    page.db.watchDoc(docIn(flexGroupsPath(page.key), page.scannedQR), {
      next: buffet => switchBuffet(page, !!buffet?.open),
      error: error => console.warn('The buffet stays as it is.', error),
    }),
  );
}

function switchBuffet(page: ShopPage, buffet: boolean) {
  if (buffet === page.flexGroupCatShow) return;
  page.flexGroupCatShow = buffet;
  if (!page.groupfunc_client || !page.groupCate.length) return;

  const group = page.groupCate.find(candidate => isGroupOffered(candidate, { buffet, buffetOnly: page.isBuffetOnly }));
  selectGroup(page, group);
  page.groupfunc_client_selected = group?.name ?? '';
  if (group && !buffet) page.presentToast('Buffet category has been closed.');
}
