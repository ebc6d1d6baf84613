import type { LimitTime, MenuCategory, MenuItem } from '#records';

/** A category as a menu on screen holds it. */
export interface ListedCategory extends MenuCategory {
  isLimittimeNow?: boolean;
  /** Its items are collapsed under its head. */
  folded?: boolean;
}

export interface WindowMarks {
  /** The label while a discount runs or no such window can be read; the window itself while it keeps the item off sale; else null. */
  limit: string | LimitTime | null;
  isLimittimeNow?: boolean;
  /** The window's percentage on the days it applies, whether it is open or not. */
  discountrate_fromCat?: number;
}

export interface FinalPrices {
  finalPrice_takeaway: number;
  finalPrice_delivery: number;
  finalPrice_dinein: number;
  discountTarget: 'category' | 'menu' | null;
}

type CategorySettings = Pick<MenuCategory, 'visible' | 'groupCate' | 'nodiscount' | 'nosurcharge' | 'desc' | 'alert'>;

/** A menu item with its category's settings and its prices. None of the added fields is ever stored. */
export interface ListedItem extends MenuItem, CategorySettings, WindowMarks, Partial<FinalPrices> {
  id: string;
  /** Its category's. */
  slug: string;
}
