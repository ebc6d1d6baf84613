import { arrangeByCategory, groupsOf, type ListedItem, withSettings } from '#menu/listing';
import type { Doc } from '#platform';
import { categoriesOf, type GroupCategory, type MenuCategory, type MenuItem, type Shop, slugOf } from '#records';

export type BoardCategory = Pick<MenuCategory, 'name' | 'slug' | 'limit' | 'happyhour'> & { skipitemprocess: boolean };
export type BoardGroup = GroupCategory & { soldoutCount: number };

/** The menu as order entry takes it: category by category, each with its hours and its happy hour. `items` come by name. */
export function boardMenu(items: readonly Doc<MenuItem>[], shop: Shop) {
  const listed = categoriesOf(shop);
  const categoryOf = (slug: string) => listed.find(category => category.slug === slug);
  const all = items.map(({ id, data }): ListedItem => {
    const slug = slugOf(data.category ?? '');
    const item = withSettings({ ...data, id, slug }, categoryOf(slug));
    return item.menustatus ? { ...item, soldout: null } : item;
  });
  const menus = listed.length ? arrangeByCategory(all, listed) : all.toSorted((a, b) => Number(a.slug > b.slug) - Number(a.slug < b.slug));

  const categories = new Map<string, BoardCategory>();
  for (const { menustatus, slug, category: name, skipitemprocess } of menus) {
    if (!menustatus || categories.has(slug)) continue;
    const { limit = null, happyhour = null } = categoryOf(slug) ?? {};
    categories.set(slug, { name, slug, limit, happyhour, skipitemprocess: !!skipitemprocess });
  }

  const soldout = menus.filter(item => item.soldout);
  const groupCate = groupsOf(shop).map((group): BoardGroup => ({
    ...group,
    soldoutCount: shop.groupCateFunc ? countGroupSoldout(group, soldout) : 0,
  }));
  return { menus, categories: [...categories.values()], soldoutCount: soldout.length, groupCate };
}

const countGroupSoldout = (group: GroupCategory, soldout: ListedItem[]) =>
  soldout.filter(item => item.groupCate?.some(({ slug }) => slug === group.slug)).length;
