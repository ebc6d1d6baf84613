import type { MenuCategory, MenuItem, MenuSalesEntry, UnsoldItem } from '..';
import type { Stored } from './reading';

export interface ShopMenu {
  /** In the shop's order. */
  categories: MenuCategory[];
  totalMenulist: UnsoldItem[];
}

export const listedItem = ({ id, data: { name, category, price_pickup, price_dinein } }: Stored<MenuItem>): UnsoldItem => ({
  id,
  name,
  category,
  price_pickup,
  price_dinein,
});

/** The items without a sale, by category. Over several days an item may have been made anew, so there its name counts too. */
export function unsoldOf(sold: MenuSalesEntry[], { categories, totalMenulist }: ShopMenu, { byName = false } = {}): UnsoldItem[] {
  if (!sold.length) return [];
  const keys = new Set(sold.map(({ menukey }) => menukey));
  const names = new Set(byName ? sold.map(({ menuname }) => menuname) : []);
  const placeOf = (item: UnsoldItem) => categories.findIndex(({ name }) => name === item.category);
  return totalMenulist.filter(({ id, name }) => !keys.has(id) && !names.has(name)).sort((one, other) => placeOf(one) - placeOf(other));
}
