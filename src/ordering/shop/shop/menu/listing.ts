import { arrangeByCategory, byPosition, isVisible, type ListedCategory, type ListedItem, withSettings } from '#menu/listing';
import type { Doc } from '#platform';
import { availability, categoriesOf, type MenuItem, type OrderType, type QrLink, type Shop, slugOf } from '#records';
import type { ShopViewer } from '../viewer';

/** Who looks at the menu, and through which link. */
export interface Audience {
  orderType: OrderType;
  viewer: ShopViewer;
  displayCategory?: QrLink['displayCategory'];
  /** Comma list of the only categories to show. */
  specificCategoryToDisplay?: string | null;
}

/** The link shows this category whatever its settings and its items' say. */
export const isForced = (slug: string, displayCategory: QrLink['displayCategory']) => !!displayCategory?.some(shown => shown.slug === slug);

/** The items and categories that an audience gets, in display order. */
export function listMenu(documents: readonly Doc<MenuItem>[], shop: Shop, audience: Audience) {
  const { orderType, viewer, displayCategory } = audience;
  const only = audience.specificCategoryToDisplay ? audience.specificCategoryToDisplay.split(',').map(slugOf) : undefined;
  const items = arrange(documents, shop).filter(item => !only || only.includes(item.slug));

  const isExempt = (item: ListedItem) => viewer.admin || viewer.developer || viewer.member || isForced(item.slug, displayCategory);
  const menus = items.filter(item => isExempt(item) || availability(item, orderType) !== 'hidden');

  const categories = new Map<string, ListedCategory>();
  for (const item of menus) {
    const visible = !!only || isVisible(item);
    const onSale = availability(item) !== 'hidden';
    if (!categories.has(item.slug) && (onSale || viewer.member) && (visible || isExempt(item)))
      categories.set(item.slug, categoryOf(item, visible));
  }
  return { menus, categories: [...categories.values()], ingredientCount: countMarks(items) };
}

export function countMarks(items: readonly MenuItem[]) {
  const count = (mark: keyof MenuItem) => items.filter(item => item[mark]).length;
  const levels = items.flatMap(({ spicylevel }) =>
    spicylevel ? [[2, 3, 4, 5].includes(Number(spicylevel)) ? Number(spicylevel) : 1] : [],
  );
  return {
    vegan: count('vegan'),
    vegetarian: count('vegetarian'),
    glutenfree: count('glutenfree'),
    newmark: count('newmark'),
    recommend: count('recommend'),
    thumbsup: count('thumbsup'),
    spicylevel: levels.length,
    spicylevelarr: [1, 2, 3, 4, 5].map(level => levels.filter(found => found === level).length),
  };
}

function arrange(documents: readonly Doc<MenuItem>[], shop: Shop): ListedItem[] {
  const categories = categoriesOf(shop);
  const items = documents.map(({ id, data }) => ({ ...data, id, slug: slugOf(data.category ?? '') }));
  if (shop.shop_options?.menusorting_aspos) items.sort(byPosition);
  const settingsOf = (slug: string) => categories.find(category => category.slug === slug);
  return arrangeByCategory(items, categories).map(item => withSettings(item, settingsOf(item.slug)));
}

function categoryOf(
  { category, slug, limit, groupCate, nodiscount, nosurcharge, desc, alert }: ListedItem,
  visible: boolean,
): ListedCategory {
  return { name: category, slug, limit: limit as string | null, visible, groupCate, nodiscount, nosurcharge, desc: desc ?? '', alert };
}
