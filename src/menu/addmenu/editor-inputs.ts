import type { CommonOption, MenuCategory, MenuItem, PlateItem, Shop } from '#records';
import type { DraftItem } from './draft';

/** A menu item with its document id. */
export type KeyedItem = MenuItem & { id?: string };
export type CategoryTag = Pick<MenuCategory, 'name' | 'slug'>;

/** After a save or a delete. When only images or sold-out choices were stored, there is no `menu`. */
export interface EditorResult {
  reload: true;
  menu?: DraftItem;
}

/** What an opener may know of the shop. */
export abstract class ShopInputs {
  /** The shop's key. The page that is reached by its route has none, and takes the signed-in user's shop. */
  key?: string;
  /** The shop's items: options are copied from them, and their choices sold out. */
  menus?: KeyedItem[];
  /** The items whose names count as taken. */
  menulist?: KeyedItem[];
  categories?: CategoryTag[];
  orderedCategories?: MenuCategory[];
  POSTYPE?: Shop['POSTYPE'];
  /** The shop sells by unit price. */
  market?: boolean;
  plateitem?: boolean;
  plateitemList?: PlateItem[];
  commonOptions?: CommonOption[];
}

/** What an opener may hand to the editor. Only `menu` is ever changed. */
export abstract class EditorInputs extends ShopInputs {
  /** The item to edit, in place; none for a new one. */
  menu?: DraftItem | null;
  menukey?: string;
}
