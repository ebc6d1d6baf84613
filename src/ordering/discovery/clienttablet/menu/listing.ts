// The menu as a table's guests get it.
import { computed, type Signal } from '@angular/core';
import {
  categoriesOfGroup,
  groupsOf,
  isGroupOffered,
  isOffHours,
  isVisible,
  type MenuSection,
  type PricedItem,
  pricedMenu,
  regroup,
  sectionsOf,
  withSettings,
} from '#menu/listing';
import type { Doc } from '#platform';
import {
  categoriesOf,
  type GroupCategory,
  isEqual,
  type MenuCategory,
  type MenuItem,
  type OrderType,
  serviceTypeOf,
  type Shop,
  slugOf,
  type WallClock,
  windowsOf,
} from '#records';

interface MenuView {
  /** The tabs beside "All". */
  categories: MenuCategory[];
  sections: MenuSection[];
}

const visibleCategories = (shop: Shop) => categoriesOf(shop).filter(isVisible);

/** The items of the visible categories that are offered for the order type, in the shop's order and at the prices of now. */
export function tabletMenu(stored: readonly Doc<MenuItem>[], shop: Shop, type: OrderType, now: WallClock): PricedItem[] {
  const categories = new Map(visibleCategories(shop).map(category => [category.slug, category]));
  const listed = stored.flatMap(({ id, data }) => {
    const { menustatus, soldout, serviceType } = data;
    const slug = slugOf(data.category ?? '');
    const isShown = (menustatus ?? true) || (soldout && shop.clienttablet_options?.displaySoldout);
    const isServed = !serviceType || (type !== 'delivery' && serviceType[serviceTypeOf(type)]);
    return isShown && isServed ? withSettings({ ...data, id, slug }, categories.get(slug)) : [];
  });
  return pricedMenu(regroup(listed, [...categories.values()]), shop, type, now, true);
}

/** A menu in which an item that has not changed stays the same object, so that its card is not drawn again. */
export function keepUnchanged(build: () => PricedItem[]): Signal<PricedItem[]> {
  let known = new Map<string, PricedItem>();
  return computed(() => {
    const items = build().map(item => (isEqual(known.get(item.id), item) ? known.get(item.id)! : item));
    known = new Map(items.map(item => [item.id, item]));
    return items;
  });
}

export const isOrderable = (item: PricedItem, shop: Shop) => !!item.menustatus && !isOffHours(item, shop);

const guestGroups = (shop: Shop) => (shop.groupfunc_client ? groupsOf(shop) : []);

export const offeredGroups = (shop: Shop, buffet: boolean) =>
  guestGroups(shop).filter(group => isGroupOffered(group, { buffet, buffetOnly: !!shop.timerServerOptions?.buffetOnly }));

/** `category` is a slug or "All". Where only a closed buffet is left to choose from, nothing is listed. */
export function menuViewOf(menus: readonly PricedItem[], shop: Shop, group: GroupCategory | undefined, category: string): MenuView {
  if (!group && guestGroups(shop).some(({ flexGroupCat }) => flexGroupCat)) return { categories: [], sections: [] };
  const categories = group ? categoriesOfGroup(visibleCategories(shop), group.slug) : visibleCategories(shop);
  const slugs = category === 'All' ? categories.map(({ slug }) => slug) : [category];
  const items = slugs.length ? menus.filter(({ slug }) => slugs.includes(slug)) : menus;
  return { categories, sections: sectionsOf(items, windowsOf(shop)) };
}
