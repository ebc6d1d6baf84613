import { slugOf } from '#records';
import { isOn, type Switched } from '#ui/editing';
import type { DraftItem } from '../draft';
import type { CategoryTag, KeyedItem } from '../editor-inputs';
import { EditorPart } from '../section';

/** Status, name, description and category. */
export class Basics extends EditorPart {
  /** The typed name as names are compared, while another item has it. */
  dupmenu = '';

  statusToggle(event: Switched) {
    this.editing.item.menustatus = isOn(event);
  }

  soldoutToggle(event: Switched) {
    const { item } = this.editing;
    item.soldout = isOn(event) ? item.soldout || 'Sold Out' : '';
  }

  makelower(item: DraftItem) {
    item.namelower = slugOf(item.name);
  }

  dupChk(typed: string) {
    this.dupmenu = takenName(typed, this.editing.shop.menulist ?? [], this.editing.menukey);
  }

  stringTrimmer() {
    const { item } = this.editing;
    item.name = item.name.trim();
    if (item.category === item.category.trim()) return;
    item.category = item.category.trim();
    this.menucategoryChange();
  }

  menucategoryChange() {
    const { item, menukey, shop } = this.editing;
    const { categories = [], menus = [] } = shop;
    item.category_slug = slugOf(item.category);
    // "Pizza " is on its way to "Pizza Special": the shop's spelling would swallow the blank.
    if (!item.category.endsWith(' ')) item.category = matchingCategory(categories, item.category)?.name ?? item.category;
    shop.categoryTags = categoriesInUse(categories, menus, { id: menukey, category: item.category });
  }

  textareaFocused() {
    const { item } = this.editing;
    item.shortinfo &&= item.shortinfo.trim();
  }

  textareaBlured() {
    const { item } = this.editing;
    item.shortinfo &&= tidyDescription(item.shortinfo);
  }
}

/** The typed name as names are compared, if another item has it already. */
export function takenName(typed: string, items: readonly KeyedItem[], ownKey?: string): string {
  const wanted = slugOf(typed);
  return items.some(({ id, name }) => (!ownKey || id !== ownKey) && slugOf(name) === wanted) ? wanted : '';
}

export const matchingCategory = (categories: readonly CategoryTag[], typed: string) =>
  categories.findLast(({ name }) => name === typed) ?? categories.findLast(({ name, slug }) => (slug ?? slugOf(name)) === slugOf(typed));

/** The categories that still have an item, once the edited one has moved to its `category`. */
export function categoriesInUse(
  categories: readonly CategoryTag[],
  items: readonly KeyedItem[],
  edited: { id?: string; category: string },
) {
  if (!items.length) return categories;
  const used = new Set(items.map(item => slugOf(edited.id && item.id === edited.id ? edited.category : item.category)));
  return categories.filter(({ name }) => used.has(slugOf(name)));
}

export const tidyDescription = (text: string) => text.trim().replace(/\n{3,}/g, '\n\n');
