import { slugOf } from '#records';
import type { AddmenuPage } from '../addmenu.page';
import type { DraftItem } from '../draft';
import { categoriesInUse, matchingCategory, tidyDescription } from './texts';

export function soldoutToggle(item: DraftItem, on: boolean) {
  item.soldout = on ? item.soldout || 'Sold Out' : '';
}

export function stringTrimmer(page: AddmenuPage) {
  const { item } = page;
  item.name = item.name.trim();
  if (item.category === item.category.trim()) return;
  item.category = item.category.trim();
  menucategoryChange(page);
}

export function menucategoryChange(page: AddmenuPage) {
  const { item, categories = [], menus = [] } = page;
  item.category_slug = slugOf(item.category);
  // "Pizza " is on its way to "Pizza Special": the shop's spelling would swallow the blank.
  if (!item.category.endsWith(' ')) item.category = matchingCategory(categories, item.category)?.name ?? item.category;
  page.categoryTags = categoriesInUse(categories, menus, { id: page.menukey, category: item.category });
}

export function textareaFocused(item: DraftItem) {
  item.shortinfo &&= item.shortinfo.trim();
}

export function textareaBlured(item: DraftItem) {
  item.shortinfo &&= tidyDescription(item.shortinfo);
}
