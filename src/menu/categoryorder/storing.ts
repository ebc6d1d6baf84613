import { categoriesOf, deepCopy, type MenuCategory, menuItemPath, menuPath, qrLinkPath, type Shop, shopPath, slugOf } from '#records';
import { tellIfQueued } from '#ui';
import type { CategoryorderComponent } from './categoryorder.component';
import { clashingName, entryFor, interleave, type Renames, renamesOf, storedCategory } from './entries';
import { InvalidInput } from './failure';
import { countGroups } from './groups/group-rules';
import { storedLimit } from './limits/limit-rows';
import { readShop } from './opening';
import { qrLinksOf, renamedDisplay } from './table-qr';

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
 * Stores the category list in one batch with all that must fit it: the groups and limits it refers to, and the items and table
 * codes of renamed categories. Only the Save passes `settings`, and only it retires the happy hours.
 */
export async function storeCategories(manager: CategoryorderComponent, shop: Shop, settings?: Partial<Shop>) {
  // Copied before the first wait: editing goes on while a picture is stored.
  const entries = [...manager.entries];
  const renames = renamesOf(entries);
  const fit = (category: MenuCategory): MenuCategory => ({
    ...storedCategory(category),
    ...(!settings && category.happyhour && { happyhour: category.happyhour }),
  });
  const edited = entries.map(fit);
  const places = categoriesOf(shop).map(stored =>
    entryFor(entries, stored) ? 'edited' : fit(entryFor(manager.unlisted, stored) ?? stored),
  );
  const { groups: groupCategories, plateRow } = deepCopy({ groups: manager.groups, plateRow: manager.plateRow });
  const limittime = manager.limits.map(storedLimit);

  const needsItems = renames.size || places.some(place => place !== 'edited');
  const [items, links] = await Promise.all([
    needsItems ? manager.db.list({ collection: menuPath(manager.key) }, { serverOnly: true }) : [],
    renames.size ? manager.db.list(qrLinksOf(manager.key), { serverOnly: true }) : [],
  ]);
  const inUse = new Set(items.map(({ data }) => slugOf(data.category)));
  const kept = places.filter(place => place === 'edited' || inUse.has(slugOf(place.name)));
  const newOrderedCate = interleave(kept, edited);
  const clash = clashingName(newOrderedCate, renames);
  if (clash) throw new InvalidInput(`Two categories are named "${clash}". Please rename one of them.`);
  countGroups(groupCategories, manager.plateitem ? [...newOrderedCate, plateRow] : newOrderedCate);

  const fields = { newOrderedCate, limittime, groupCategories, plateitemGroupCate: plateRow.groupCate };
  const outcome = await manager.db.batch(writes => {
    writes.update(shopPath(manager.key), { ...fields, ...settings });
    for (const { id, data } of items) {
      const category = renames.get(slugOf(data.category));
      if (category) writes.update(menuItemPath(manager.key, id), { category, category_slug: slugOf(category) });
    }
    for (const { id, data } of links) {
      const displayCategory = renamedDisplay(data, renames);
      if (displayCategory) writes.update(qrLinkPath(id), { displayCategory });
    }
  });

  tellIfQueued(manager.messages, outcome);
  entries.forEach((entry, at) => (entry.storedName = edited[at].name));
  manager.shop = { ...shop, ...fields };
  followRenames(manager, renames);
  return fields;
}

/** Stores the groups with their members. Everything else about the categories stays as it is stored. */
export async function storeGroups(manager: CategoryorderComponent, shop: Shop) {
  const newOrderedCate = categoriesOf(shop).map(stored => ({
    ...stored,
    groupCate: (entryFor(manager.everyEntry, stored) ?? stored).groupCate ?? [],
  }));
  const fields = deepCopy({ newOrderedCate, groupCategories: manager.groups, plateitemGroupCate: manager.plateRow.groupCate });
  await manager.db.update(shopPath(manager.key), fields);
  manager.shop = { ...shop, ...fields };
}

function followRenames(manager: CategoryorderComponent, renames: Renames) {
  manager.menus = manager.menus.map(item => {
    const category = renames.get(slugOf(item.category));
    return category ? { ...item, category, category_slug: slugOf(category), slug: slugOf(category) } : item;
  });
  for (const link of manager.qrLinks ?? []) link.displayCategory = renamedDisplay(link, renames) ?? link.displayCategory;
}
