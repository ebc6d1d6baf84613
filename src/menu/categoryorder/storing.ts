import { inject } from '@angular/core';
import { Database, type Doc } from '#platform';
import {
  categoriesOf,
  type Changes,
  deepCopy,
  type MenuCategory,
  type MenuItem,
  menuItemPath,
  menuPath,
  type QrLink,
  qrLinkPath,
  qrLinksOf,
  renamedFrom,
  type Shop,
  shopPath,
  slugOf,
} from '#records';
import { tellIfQueued } from '#ui';
import type { Categories } from './categories';
import { type CategoryEntry, clashingName, entryFor, entryOf, interleave, type Renames, renamesOf, storedIn } from './entries';
import { countGroups } from './groups/group-rules';
import type { Grouping } from './groups/grouping';
import { storedLists } from './manager-inputs';
import { InvalidInput, managerMessages } from './messages';
import type { Opening } from './opening';
import { RenamedLists } from './renamed-lists';
import { renamedDisplay, renamedInItem, renamedInLink, renamedInShop } from './renaming';

/**
 * Writes the category list. What is stored there may have been
 * - edited here: these categories share their places in their new order;
 * - left out by the opener, or added by another device since: each keeps its place for as long as it has items.
 */
export class Storing {
  private readonly db = inject(Database);
  private readonly messages = managerMessages();

  saving = false;
  /** Whose picture is on its way to the database, or out of it. */
  uploading?: 'group' | 'alert';

  constructor(
    private readonly categories: Categories,
    private readonly grouping: Grouping,
    private readonly opening: Opening,
  ) {}

  /** Only one write of the category list runs at a time. */
  get busy() {
    return this.saving || !!this.uploading;
  }

  /**
   * Stores the categories, the groups and limits that they refer to, and the new names wherever a renamed category is named.
   * Only the Save passes `settings`.
   */
  async storeCategories(shop: Shop, settings?: Partial<Shop>) {
    const { categories, grouping, opening } = this;
    // All that is shown is copied before the first wait: editing goes on while a picture is stored.
    const shown = opening.shown();
    const { limittime, groupCategories, plateitemGroupCate } = shown.settings;
    const shownLists = { limittime, groupCategories, plateitemGroupCate };
    const lists = deepCopy(opening.mergedSettings(shownLists, shop));
    const renamed = new RenamedLists(lists, shownLists, storedLists(shop));
    lists.plateitemGroupCate = renamed.groups(lists.plateitemGroupCate);
    const entries = this.entriesToStore(shop);
    const renames = renamesOf(entries);
    const recordOf = (entry: CategoryEntry): MenuCategory => {
      const category = renamed.category(opening.mergedCategory(entry, shop));
      return { ...category, ...renamedFrom(storedIn(shop, entry), category.name) };
    };
    const edited = entries.map(recordOf);
    const places = categoriesOf(shop).map(stored =>
      entryFor(entries, stored) ? 'edited' : recordOf(entryFor(categories.unlisted, stored) ?? entryOf(stored)),
    );

    const needsItems = renames.size || places.some(place => place !== 'edited');
    const [items, links] = await Promise.all([
      needsItems ? this.db.list({ collection: menuPath(categories.key) }, { serverOnly: true }) : [],
      renames.size ? this.db.list({ ...qrLinksOf(categories.key), orderBy: undefined }, { serverOnly: true }) : [],
    ]);
    const inUse = new Set(items.map(({ data }) => slugOf(data.category)));
    const kept = places.filter(place => place === 'edited' || inUse.has(slugOf(place.name)));
    const newOrderedCate = interleave(kept, edited);
    const clash = clashingName(newOrderedCate, renames);
    if (clash) throw new InvalidInput(`Two categories are named "${clash}". Please rename one of them.`);
    const plateRow = { groupCate: lists.plateitemGroupCate };
    countGroups(lists.groupCategories, grouping.plateitem ? [...newOrderedCate, plateRow] : newOrderedCate);

    // Happy hours are limits by now.
    const fields = { newOrderedCate, ...lists, happyhour: null };
    const others = { ...opening.mergedSettings(settings ?? {}, shop), ...renamedInShop(shop, renames) };
    tellIfQueued(this.messages, await this.write({ ...fields, ...others }, renames, items, links));
    entries.forEach((entry, at) => (entry.storedName = edited[at].name));
    categories.shop = { ...shop, ...fields };
    opening.unedited = { categories: shown.categories, settings: { ...opening.unedited.settings, ...shownLists } };
    this.followRenames(renames);
    return fields;
  }

  /** In one batch, so that nothing ever names a category that is gone. */
  private write(fields: Changes<Shop>, renames: Renames, items: Doc<MenuItem>[], links: Doc<QrLink>[]) {
    const { key } = this.categories;
    return this.db.batch(writes => {
      writes.update(shopPath(key), fields);
      for (const { id, data } of items) {
        const changes = renamedInItem(data, renames);
        if (Object.keys(changes).length) writes.update(menuItemPath(key, id), changes);
      }
      for (const { id, data } of links) {
        const changes = renamedInLink(data, renames);
        if (Object.keys(changes).length) writes.update(qrLinkPath(id), changes);
      }
    });
  }

  /** Without those that another device has renamed or removed meanwhile, and in the stored order unless one was dragged. */
  private entriesToStore(shop: Shop): CategoryEntry[] {
    const { entries, namingBlocked: dragged } = this.categories;
    const present = entries.filter(entry => storedIn(shop, entry) || !storedIn(this.opening.shopAtOpening, entry));
    if (dragged) return present;
    const stored = new Set(categoriesOf(shop).flatMap(category => entryFor(present, category) ?? []));
    return [...stored, ...present.filter(entry => !stored.has(entry))];
  }

  /** The opener's items and the table codes, as they are shown here. */
  private followRenames(renames: Renames) {
    const { categories } = this;
    categories.menus = categories.menus.map(item => {
      const category = renames.get(slugOf(item.category));
      return category ? { ...item, category, category_slug: slugOf(category), slug: slugOf(category) } : item;
    });
    for (const link of categories.qrLinks ?? []) link.displayCategory = renamedDisplay(link, renames) ?? link.displayCategory;
  }

  /** Stores the groups with their members. Everything else about the categories stays as it is stored. */
  async storeGroups(shop: Shop) {
    const { categories, opening } = this;
    const shown = opening.shown();
    const { limittime, groupCategories, plateitemGroupCate } = shown.settings;
    const lists = opening.mergedSettings({ limittime, groupCategories, plateitemGroupCate }, shop);
    const renamed = new RenamedLists(lists, shown.settings, storedLists(shop));
    const newOrderedCate = categoriesOf(shop).map(stored => {
      const entry = entryFor(categories.everyEntry, stored);
      return { ...stored, groupCate: renamed.groups((entry ? opening.mergedCategory(entry, shop) : stored).groupCate ?? []) };
    });
    const fields = {
      newOrderedCate,
      groupCategories: lists.groupCategories,
      plateitemGroupCate: renamed.groups(lists.plateitemGroupCate),
    };
    await this.db.update(shopPath(categories.key), fields);

    categories.shop = { ...shop, ...fields };
    Object.assign(opening.unedited.settings, { groupCategories, plateitemGroupCate });
    for (const [entry, category] of opening.unedited.categories) category.groupCate = shown.categories.get(entry)?.groupCate;
  }
}
