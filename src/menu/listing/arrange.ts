import type { MenuCategory, MenuItem } from '#records';
import type { ListedItem } from './listed';

export const isVisible = (category: Pick<MenuCategory, 'visible'>) => !!(category.visible ?? true);

const positionOf = (item: MenuItem) => item.menuorder ?? Number.MAX_SAFE_INTEGER;

/** Compares by the order that staff arranged; items that were never arranged come last. */
export const byPosition = (a: MenuItem, b: MenuItem) => positionOf(a) - positionOf(b);

const byName = (a: MenuItem, b: MenuItem) => Number(a.name > b.name) - Number(a.name < b.name);

/** The items category by category, in the shop's order. Those of a category that the shop does not list follow, or are dropped. */
export function arrangeByCategory<Item extends { slug: string }>(
  items: readonly Item[],
  categories: readonly MenuCategory[],
  unlisted: 'last' | 'dropped' = 'last',
): Item[] {
  const slugs = new Set(categories.map(category => category.slug));
  const listed = [...slugs].flatMap(slug => items.filter(item => item.slug === slug));
  return unlisted === 'last' ? [...listed, ...items.filter(item => !slugs.has(item.slug))] : listed;
}

/** The listed categories' items, each category's by position and then by name. */
export function regroup<Item extends MenuItem & { slug: string }>(items: readonly Item[], categories: readonly MenuCategory[]): Item[] {
  return arrangeByCategory(
    items.toSorted((a, b) => byPosition(a, b) || byName(a, b)),
    categories,
    'dropped',
  );
}

/** The item with what its category says about it. */
export function withSettings(item: MenuItem & { id: string; slug: string }, category: MenuCategory | undefined): ListedItem {
  return {
    ...item,
    menustatus: item.menustatus ?? true,
    limit: category?.happyhour || category?.limit || null,
    visible: category?.visible,
    groupCate: category?.groupCate,
    nodiscount: !!category?.nodiscount,
    nosurcharge: !!category?.nosurcharge,
    desc: category?.desc,
    alert: category?.alert,
  };
}
