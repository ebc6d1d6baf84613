// The lists of what was sold.
import { type MenuCategory, type MenuSalesEntry, presentCategory, type SalesEntry, slugOf, type Sold, type SoldOption } from '..';

type Amounts = Sold & Partial<Pick<SalesEntry, 'optdiscount'>>;

/** Adds to the entry that `fits`, or begins one with a copy. Gives the entry that was there already. */
export function addEntry<Entry extends Amounts>(list: Entry[], entry: Entry, fits: (present: Entry) => boolean) {
  const present = list.find(fits);
  if (!present) return void list.push({ ...entry });
  present.total += entry.total || 0;
  present.count += entry.count || 0;
  if (entry.optdiscount) present.optdiscount = (present.optdiscount ?? 0) + entry.optdiscount;
  return present;
}

/** Under what the shop calls its category now: one that got another name in the middle of a day or a month is still one. */
export const underPresentName = <Entry extends { category?: string }>(entry: Entry, categories: readonly MenuCategory[]): Entry =>
  entry.category ? { ...entry, category: presentCategory(entry.category, categories) } : entry;

type Item = Pick<MenuSalesEntry, 'menukey' | 'menuname' | 'isDish'>;

/**
 * A dish that got another name is still one. A choice that prints as a line of its own has its dish's key, and a name of its own. What staff
 * have typed has only a name.
 */
export function isSameItem(one: Item, other: Item) {
  const isSameKey = one.menukey === other.menukey;
  if (one.isDish && other.isDish) return isSameKey;
  return one.menuname === other.menuname && (!one.menukey || !other.menukey || isSameKey);
}

const isSameOption = (one: SoldOption, other: SoldOption) =>
  slugOf(one.name) === slugOf(other.name) && slugOf(one.title) === slugOf(other.title);

/** The options with one more, or with `more` of it where it is listed already. */
export function withOption(options: SoldOption[], option: SoldOption, more = option.qty): SoldOption[] {
  const present = options.find(other => isSameOption(other, option));
  return present ? options.map(other => (other === present ? { ...other, qty: other.qty + more } : other)) : [...options, option];
}

/** The options of one set stand together. */
export const byTitle = (options: SoldOption[]) =>
  [...new Set(options.map(({ title }) => title))].flatMap(title => options.filter(option => option.title === title));

export const totalOf = (entries: Sold[]) => entries.reduce((sum, { total }) => sum + total, 0);

export const withRatios = <Entry extends SalesEntry>(entries: Entry[], whole = totalOf(entries)): Entry[] =>
  entries.map(entry => ({ ...entry, ratio: whole ? (entry.total / whole) * 100 : 0 }));
