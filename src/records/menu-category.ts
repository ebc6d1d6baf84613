import type { Keyed } from './edited-list';
import type { Pictured } from './image';
import { slugOf } from './keys';
import { formerNames, type Renamed } from './renamed';

/** An element of the shop's `newOrderedCate`, whose order is the display order everywhere. */
export interface MenuCategory extends Renamed {
  name: string;
  slug: string;
  /** The `label` of its time window. */
  limit?: string | null;
  /** Older shops only: read like `limit`. */
  happyhour?: string | null;
  /** False hides it from customers; absent and 1 mean visible. */
  visible?: boolean | number;
  /** Copies of the groups it belongs to, matched by `slug`. */
  groupCate?: GroupCategory[];
  /** Left out of discounts on a whole bill. */
  nodiscount?: boolean;
  /** Left out of surcharges on a whole bill. */
  nosurcharge?: boolean;
  desc?: string;
  alert?: CategoryAlert;
}

/** An element of the shop's `groupCategories`: a tab that gathers categories. */
export interface GroupCategory extends Pictured, Keyed {
  name: string;
  slug: string;
  /** A colour name of the theme: "danger", "warning", "success", "secondary", "primary", "custom" to "custom10", "light". */
  color?: string;
  /** How many categories belong to it. */
  count?: number;
  /** Hidden from customers. */
  hide?: boolean;
  /** True: only at tables in buffet mode; false: only at the others; not set: at all. */
  flexGroupCat?: boolean | null;
}

/** Pops up before an item of the category opens, if it has both a title and a message. */
export interface CategoryAlert extends Pictured {
  /** An "information" has one button, an "interaction" asks for consent. */
  type: 'information' | 'interaction';
  title: string;
  message: string;
  /** Button texts; "Confirm", "No" and "Yes" when empty. */
  confirm?: string;
  disagree?: string;
  agree?: string;
}

const presentNames = new WeakMap<readonly MenuCategory[], Map<string, string>>();

/**
 * What a category is called now. Lines keep the name under which they were ordered, and settings the one with which they were
 * made. A name that another category has taken over means that one.
 */
export function presentCategory(name: string | undefined, categories: readonly MenuCategory[]): string {
  let known = presentNames.get(categories);
  if (!known) {
    const former = categories.flatMap(category => formerNames(category).map(old => [slugOf(old), category.name] as const));
    known = new Map([...former, ...categories.map(category => [slugOf(category.name), category.name] as const)]);
    presentNames.set(categories, known);
  }
  return known.get(slugOf(name)) ?? name ?? '';
}

/** Whether a line is of one of the named categories, whatever it and they were called at their time. */
export function isOfCategory(line: { category?: string }, names: readonly string[], categories: readonly MenuCategory[]): boolean {
  const slug = slugOf(presentCategory(line.category, categories));
  return names.some(name => slugOf(presentCategory(name, categories)) === slug);
}
