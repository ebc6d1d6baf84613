import type { Doc } from '#platform';
import { categoriesOf, type GroupCategory, type LimitTime, type MenuCategory, type MenuItem, type Shop, slugOf, windowsOf } from '#records';
import { distinctGroups } from './groups/group-rules';

/** A menu item as the opener has loaded it. */
export type LoadedItem = MenuItem & { id: string; slug?: string; limit?: unknown };

/** What an opener hands to the category manager. None of it is changed: the manager works on copies. */
export abstract class ManagerInputs {
  /** The shop's key. */
  key!: string;
  /** The categories to edit, which need not be all that the shop has. */
  orderedCategories?: MenuCategory[] | null;
  menus: LoadedItem[] = [];
  limittime?: LimitTime[] | null;
  happyhour?: LimitTime[] | null;
  groupCate?: GroupCategory[] | null;
  plateitem?: boolean;
  plateitemGroupCate?: GroupCategory[] | null;
  /** Groups are shown to staff. */
  groupfunc?: boolean;
  /** Groups are shown to customers. */
  groupfunc_client?: boolean;
  useFlexGroupCat?: boolean;
}

/** What the manager arranges. */
export type Arrangement = Pick<ManagerInputs, 'orderedCategories' | 'limittime' | 'happyhour' | 'groupCate' | 'plateitemGroupCate'>;

/** The shop's lists as they are shown: older shops keep happy hours apart from the limits, and may name groups only in their categories. */
export function storedLists(shop: Shop) {
  const memberships = categoriesOf(shop).flatMap(({ groupCate }) => groupCate ?? []);
  return {
    limittime: shop.happyhour?.length ? windowsOf(shop) : shop.limittime,
    groupCategories: shop.groupCategories?.length || !memberships.length ? shop.groupCategories : distinctGroups(memberships),
  };
}

/** As it is stored. The opener still says which categories are edited: its own, under whatever name their items carry by now. */
export function storedArrangement(shop: Shop, items: Doc<MenuItem>[] | undefined, opener: Arrangement, menus: LoadedItem[]): Arrangement {
  const slugsNow = new Map(items?.map(({ id, data }) => [id, slugOf(data.category)]));
  const offered = opener.orderedCategories ?? [];
  const slugs = offered.map(({ name }) => slugOf(name));
  const followed = menus.filter(item => slugs.includes(slugOf(item.category))).map(({ id }) => slugsNow.get(id));
  const stored = categoriesOf(shop).filter(({ name }) => [...slugs, ...followed].includes(slugOf(name)));
  const isStored = (slug: string) => stored.some(({ name }) => slugOf(name) === slug);
  const hasItems = (slug: string) => !items || [...slugsNow.values()].includes(slug);
  return {
    orderedCategories: [...stored, ...offered.filter(({ name }) => !isStored(slugOf(name)) && hasItems(slugOf(name)))],
    limittime: storedLists(shop).limittime,
    happyhour: shop.happyhour,
    groupCate: shop.groupCategories,
    plateitemGroupCate: shop.plateitemGroupCate,
  };
}

/** Comes with the role "save". */
export interface SavedCategories {
  menus: LoadedItem[];
  newCatelist: MenuCategory[];
  limittime: LimitTime[];
  happyhour: null;
  scroll: true;
  groupfunc: boolean;
  groupCategories: GroupCategory[];
  groupfunc_client: boolean;
  plateitemGroupCate: GroupCategory[];
}

/** The price tools close the manager with `scroll` alone. */
export type CategoryManagerResult = SavedCategories | { scroll: true; newCatelist?: undefined };
