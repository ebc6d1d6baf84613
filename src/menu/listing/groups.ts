import { categoriesOf, type GroupCategory, isHiddenGroup, type MenuCategory, type Shop } from '#records';

export interface TableMode {
  /** Staff have switched the table's buffet on. */
  buffet: boolean;
  /** A table in buffet mode gets the buffet groups and nothing else. */
  buffetOnly: boolean;
}

/** The shop's groups; a shop that keeps no list of them has those that its categories name. */
export function groupsOf(shop: Shop): GroupCategory[] {
  if (shop.groupCategories?.length) return shop.groupCategories;
  const named = categoriesOf(shop).flatMap(category => category.groupCate ?? []);
  return named.filter((group, at) => named.findIndex(other => other.slug === group.slug) === at);
}

export function isGroupOffered(group: GroupCategory, { buffet, buffetOnly }: TableMode, seesHidden = false): boolean {
  if (isHiddenGroup(group)) return seesHidden;
  if (!buffet) return !group.flexGroupCat;
  return buffetOnly ? !!group.flexGroupCat : group.flexGroupCat !== false;
}

/** The group that a menu starts with. */
export const firstGroup = (groups: readonly GroupCategory[]) => groups.find(group => !group.hide) ?? groups.at(0);

export const categoriesOfGroup = <Category extends MenuCategory>(categories: readonly Category[], groupSlug: string) =>
  categories.filter(category => category.groupCate?.some(group => group.slug === groupSlug));
