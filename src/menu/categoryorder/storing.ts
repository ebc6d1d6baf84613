import {
  categoriesOf,
  deepCopy,
  type MenuCategory,
  menuItemPath,
  menuPath,
  qrLinkPath,
  qrLinksOf,
  type Shop,
  shopPath,
  slugOf,
} from '#records';
import { tellIfQueued } from '#ui';
import type { CategoryorderComponent } from './categoryorder.component';
import { mergedCategory, mergedSettings, shownIn, storedIn } from './edits';
import { type CategoryEntry, clashingName, entryFor, entryOf, interleave, type Renames, renamesOf } from './entries';
import { InvalidInput } from './failure';
import { countGroups } from './groups/group-rules';
import { readShop } from './opening';
import { renamedInItem, renamedInLink, renamedInShop } from './renaming';
import { renamedDisplay } from './table-qr';

/** The shop as it is stored now, or else as it was when the manager opened. Without either, a write could erase what is unknown. */
export async function currentShop(manager: CategoryorderComponent): Promise<Shop> {
  await manager.loaded;
  try {
    return await readShop(manager);
  } catch (error) {
    if (manager.shop) return manager.shop;
    throw error;
  }
}

/**
 * Stores the category list in one batch with all that must fit it: the groups and limits it refers to, and whatever names
 * a renamed category. Only the Save passes `settings`, and only it retires the happy hours.
 */
export async function storeCategories(manager: CategoryorderComponent, shop: Shop, settings?: Partial<Shop>) {
  // Copied before the first wait: editing goes on while a picture is stored.
  const shown = shownIn(manager);
  const entries = entriesToStore(manager, shop);
  const renames = renamesOf(entries);
  const fit = (entry: CategoryEntry): MenuCategory => ({
    ...mergedCategory(manager, entry, shop),
    ...(!settings && entry.happyhour && { happyhour: entry.happyhour }),
  });
  const edited = entries.map(fit);
  const places = categoriesOf(shop).map(stored =>
    entryFor(entries, stored) ? 'edited' : fit(entryFor(manager.unlisted, stored) ?? entryOf(stored)),
  );
  const { groupCateFunc: _staff, groupfunc_client: _customers, ...lists } = shown.settings;
  const { limittime, groupCategories, plateitemGroupCate } = deepCopy(mergedSettings(manager, lists, shop));

  const needsItems = renames.size || places.some(place => place !== 'edited');
  const [items, links] = await Promise.all([
    needsItems ? manager.db.list({ collection: menuPath(manager.key) }, { serverOnly: true }) : [],
    renames.size ? manager.db.list({ ...qrLinksOf(manager.key), orderBy: undefined }, { serverOnly: true }) : [],
  ]);
  const inUse = new Set(items.map(({ data }) => slugOf(data.category)));
  const kept = places.filter(place => place === 'edited' || inUse.has(slugOf(place.name)));
  const newOrderedCate = interleave(kept, edited);
  const clash = clashingName(newOrderedCate, renames);
  if (clash) throw new InvalidInput(`Two categories are named "${clash}". Please rename one of them.`);
  countGroups(groupCategories, manager.plateitem ? [...newOrderedCate, { groupCate: plateitemGroupCate }] : newOrderedCate);

  const fields = { newOrderedCate, limittime, groupCategories, plateitemGroupCate };
  const outcome = await manager.db.batch(writes => {
    writes.update(shopPath(manager.key), { ...fields, ...mergedSettings(manager, settings ?? {}, shop), ...renamedInShop(shop, renames) });
    for (const { id, data } of items) {
      const changes = renamedInItem(data, renames);
      if (Object.keys(changes).length) writes.update(menuItemPath(manager.key, id), changes);
    }
    for (const { id, data } of links) {
      const changes = renamedInLink(data, renames);
      if (Object.keys(changes).length) writes.update(qrLinkPath(id), changes);
    }
  });

  tellIfQueued(manager.messages, outcome);
  entries.forEach((entry, at) => (entry.storedName = edited[at].name));
  manager.shop = { ...shop, ...fields };
  if (manager.unedited) manager.unedited = { categories: shown.categories, settings: { ...manager.unedited.settings, ...lists } };
  followRenames(manager, renames);
  return fields;
}

/** Without those that another device has renamed or removed meanwhile, and in the stored order unless one was dragged. */
function entriesToStore(manager: CategoryorderComponent, shop: Shop): CategoryEntry[] {
  const entries = manager.entries.filter(entry => storedIn(shop, entry) || !storedIn(manager.shopAtOpening, entry));
  if (manager.namingBlocked) return entries;
  const stored = new Set(categoriesOf(shop).flatMap(category => entryFor(entries, category) ?? []));
  return [...stored, ...entries.filter(entry => !stored.has(entry))];
}

/** Stores the groups with their members. Everything else about the categories stays as it is stored. */
export async function storeGroups(manager: CategoryorderComponent, shop: Shop) {
  const shown = shownIn(manager);
  const newOrderedCate = categoriesOf(shop).map(stored => {
    const entry = entryFor(manager.everyEntry, stored);
    return { ...stored, groupCate: (entry ? mergedCategory(manager, entry, shop) : stored).groupCate ?? [] };
  });
  const { groupCategories, plateitemGroupCate } = shown.settings;
  const fields = { newOrderedCate, ...mergedSettings(manager, { groupCategories, plateitemGroupCate }, shop) };
  await manager.db.update(shopPath(manager.key), fields);
  manager.shop = { ...shop, ...fields };
  if (!manager.unedited) return;
  Object.assign(manager.unedited.settings, { groupCategories, plateitemGroupCate });
  for (const [entry, category] of manager.unedited.categories) category.groupCate = shown.categories.get(entry)?.groupCate;
}

function followRenames(manager: CategoryorderComponent, renames: Renames) {
  manager.menus = manager.menus.map(item => {
    const category = renames.get(slugOf(item.category));
    return category ? { ...item, category, category_slug: slugOf(category), slug: slugOf(category) } : item;
  });
  for (const link of manager.qrLinks ?? []) link.displayCategory = renamedDisplay(link, renames) ?? link.displayCategory;
}
