/*
 * Works out what a set of new category names changes in a shop, an item or a QR link, without
 * writing anything or altering the record passed in. `renames` leads from the slug of the old name
 * to the new name. Storing puts the results into one batch and skips items and links for which no
 * field comes back.
 */
import { changedFields, type MenuCategory, type MenuItem, type QrLink, type Shop, slugOf } from '#records';
import type { Renames } from './entries';

// Records name a category by its name. Each function answers with the fields of one record that the new names change.

export function renamedInShop(shop: Shop, renames: Renames): Partial<Shop> {
  // Name and slug change together, so that a later lookup by slug finds the category under its new
  // name.
  const categories = (list?: MenuCategory[]) =>
    list?.map(category => {
      const name = renames.get(slugOf(category.name));
      return name ? { ...category, name, slug: slugOf(name) } : category;
    });
  return changedFields(shop, {
    skipStatusCategory: renamedList(shop.skipStatusCategory, renames),
    printer_setting: shop.printer_setting?.map(printer =>
      withChanges(printer, { exceptPrintCategory: printer.exceptPrintCategory?.map(name => renamed(name, renames)) }),
    ),
    kitchenList: shop.kitchenList?.map(station =>
      withChanges(station, { shopCate: categories(station.shopCate), activeCate: categories(station.activeCate) }),
    ),
  });
}

export function renamedInItem(item: MenuItem, renames: Renames): Partial<MenuItem> {
  // Undefined when the item's category is not renamed; the spread below then adds neither of the
  // two category fields.
  const category = renames.get(slugOf(item.category));
  return changedFields(item, {
    ...(category && { category, category_slug: slugOf(category) }),
    requireSpecificOrder: renamedList(item.requireSpecificOrder, renames),
    options: item.options?.map(set =>
      withChanges(set, {
        items: set.items?.map(choice => withChanges(choice, { printCategory: renames.get(slugOf(choice.printCategory)) })),
      }),
    ),
  });
}

export function renamedInLink(link: QrLink, renames: Renames): Partial<QrLink> {
  return changedFields(link, {
    displayCategory: renamedDisplay(link, renames),
    specificCategoryToDisplay: renamedList(link.specificCategoryToDisplay, renames),
  });
}

/** The link's categories under their new names; nothing when none of them is renamed. */
export function renamedDisplay({ displayCategory }: QrLink, renames: Renames): QrLink['displayCategory'] {
  // `followRenames` relies on undefined here to keep the list that the link already has.
  if (!displayCategory?.some(({ slug }) => renames.has(slug))) return undefined;
  return displayCategory.map(shown => {
    const category = renames.get(shown.slug);
    return category ? { category, slug: slugOf(category) } : shown;
  });
}

/**
 * Each name is looked up once and the result is not looked up again, so two categories can swap
 * their names in one go.
 */
const renamed = (name: string, renames: Renames) => renames.get(slugOf(name)) ?? name;

/**
 * With Soups renamed to Starters, "Soups,Mains" becomes "Starters,Mains"; a missing list gives
 * undefined.
 */
const renamedList = (commaList: string | null | undefined, renames: Renames) =>
  commaList
    ?.split(',')
    .map(name => renamed(name, renames))
    .join();

const withChanges = <T extends object>(record: T, fields: Partial<T>): T => ({ ...record, ...changedFields(record, fields) });
