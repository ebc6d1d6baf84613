import type { GroupCategory, LimitTime, MenuCategory, MenuItem } from '#records';

/** A menu item as the opener has loaded it. */
type LoadedItem = MenuItem & { id: string; slug?: string; limit?: unknown };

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
