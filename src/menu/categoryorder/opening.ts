import type { Doc } from '#platform';
import { categoriesOf, deepCopy, type MenuItem, menuPath, type Shop, shopPath, slugOf, windowsOf } from '#records';
import type { CategoryorderComponent } from './categoryorder.component';
import { shownIn } from './edits';
import { entryFor, entryOf } from './entries';
import { distinctGroups, storedGroup } from './groups/group-rules';
import { defaultLimits, rowOf } from './limits/limit-rows';
import type { ManagerInputs } from './manager-inputs';
import { loadQrLinks } from './table-qr';

/** Shows the opener's data at once. It may be hours old, so the editing starts from what is stored. */
export async function open(manager: CategoryorderComponent) {
  showInputs(manager);
  try {
    const reading = manager.db.currentList({ collection: menuPath(manager.key) }).catch(() => undefined);
    const [shop, items] = await Promise.all([storedShop(manager), reading]);
    if (manager.fingerprint === manager.fingerprintAtStart) showInputs(Object.assign(manager, inputsFrom(shop, items, manager)));
    completeFrom(shop, manager);
    manager.shop = manager.shopAtOpening = shop;
  } catch (error) {
    console.warn('The category manager works with what its opener had.', error);
  }
  manager.loading = false;
}

/** The opener still says which categories are edited: its own, under whatever name their items carry by now. */
function inputsFrom(shop: Shop, items: Doc<MenuItem>[] | undefined, opener: ManagerInputs): Partial<ManagerInputs> {
  const slugsNow = new Map(items?.map(({ id, data }) => [id, slugOf(data.category)]));
  const offered = opener.orderedCategories ?? [];
  const slugs = offered.map(({ name }) => slugOf(name));
  const followed = opener.menus.filter(item => slugs.includes(slugOf(item.category))).map(({ id }) => slugsNow.get(id));
  const stored = categoriesOf(shop).filter(({ name }) => [...slugs, ...followed].includes(slugOf(name)));
  const isStored = (slug: string) => stored.some(({ name }) => slugOf(name) === slug);
  const hasItems = (slug: string) => !items || [...slugsNow.values()].includes(slug);
  return {
    orderedCategories: [
      // Happy hours are retired by a save, and live on as limits.
      ...stored.map(category => ({ ...category, limit: category.happyhour || category.limit })),
      ...offered.filter(({ name }) => !isStored(slugOf(name)) && hasItems(slugOf(name))),
    ],
    limittime: shop.happyhour?.length ? windowsOf(shop) : shop.limittime,
    happyhour: shop.happyhour,
    groupCate: shop.groupCategories,
    plateitemGroupCate: shop.plateitemGroupCate,
    groupfunc_client: shop.groupfunc_client,
  };
}

function showInputs(manager: CategoryorderComponent) {
  // What the menu shows as "Other" are items without a category, which have nothing to arrange or rename.
  manager.entries = (manager.orderedCategories ?? []).filter(({ name }) => slugOf(name)).map(entryOf);
  manager.groups = (manager.groupCate ?? []).map(storedGroup);
  manager.plateRow.groupCate = deepCopy(manager.plateitemGroupCate ?? []);
  manager.limits = (manager.limittime ?? defaultLimits).map(rowOf);
  manager.happyHours = manager.happyhour?.map(rowOf);
  manager.selectedGroup = manager.groups[0];
  manager.limitCounting();
  markUnedited(manager);
}

function markUnedited(manager: CategoryorderComponent) {
  manager.fingerprintAtStart = manager.fingerprint;
  manager.unedited = shownIn(manager);
}

async function storedShop({ db, key }: CategoryorderComponent): Promise<Shop> {
  const shop = await db.current(shopPath(key));
  if (!shop) throw new Error(`There is no shop "${key}".`);
  return shop;
}

/** The first read that succeeds completes the manager's data, be it only the one before a write. */
export async function readShop(manager: CategoryorderComponent): Promise<Shop> {
  const shop = await storedShop(manager);
  if (!manager.shop) completeFrom(shop, manager);
  return (manager.shop = shop);
}

function completeFrom(shop: Shop, manager: CategoryorderComponent) {
  const unedited = manager.fingerprint === manager.fingerprintAtStart;
  manager.unlisted = categoriesOf(shop)
    .filter(category => !entryFor(manager.entries, category))
    .map(entryOf);

  if (!manager.touched.has('groupfunc')) manager.groupfunc = !!shop.groupCateFunc;
  if (!manager.touched.has('groupfunc_client') && shop.groupfunc_client) manager.groupfunc_client = true;
  if (!manager.plateitemGroupCate) {
    manager.plateRow.groupCate = distinctGroups([...deepCopy(shop.plateitemGroupCate ?? []), ...manager.plateRow.groupCate]);
  }
  if (!manager.groupCate?.length) completeGroups(shop, manager);

  if (!manager.limittime && shop.limittime) manager.limits = shop.limittime.map(rowOf);
  manager.limitCounting();

  manager.individualQRcategory = !!shop.individualQRcategory;
  if (manager.individualQRcategory) void loadQrLinks(manager);
  if (unedited) markUnedited(manager);
}

function completeGroups({ groupCategories }: Shop, manager: CategoryorderComponent) {
  const stored = groupCategories?.length ? groupCategories : undefined;
  const memberships = manager.everyEntry.flatMap(entry => entry.groupCate);
  manager.groups = distinctGroups([...(stored ?? memberships).map(storedGroup), ...manager.groups]);
  manager.selectedGroup = manager.groups[0];
  // A membership carries the count of the moment at which it was ticked.
  if (!stored) manager.countGroupCate();
}
