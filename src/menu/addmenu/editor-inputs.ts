import type { CommonOption, MenuCategory, MenuItem, PlateItem, Shop } from '#records';

/** A menu item as a screen lists it, with its document id. */
export type ListedItem = MenuItem & { id?: string };

/** After a save or a delete. The sold-out choices close the editor without `menu`. */
export interface EditorResult {
  reload: true;
  menu?: ListedItem;
}

/** What an opener may hand to the editor. */
export abstract class EditorInputs {
  /** The shop's key; without it, the signed-in user's shop. */
  key?: string;
  /** The item to edit; none for a new one. */
  menu?: ListedItem | null;
  menukey?: string;
  /** The shop's items: options are copied from them, and their choices sold out. */
  menus?: ListedItem[];
  /** The items whose names count as taken. */
  menulist?: ListedItem[];
  categories?: Pick<MenuCategory, 'name' | 'slug'>[];
  orderedCategories?: MenuCategory[];
  POSTYPE?: Shop['POSTYPE'];
  /** The shop sells by unit price. */
  market?: boolean;
  plateitem?: boolean;
  plateitemList?: PlateItem[];
  commonOptions?: CommonOption[];
}
