import { slugOf } from '#records';
import type { CategoryTag, KeyedItem } from '../editor-inputs';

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
