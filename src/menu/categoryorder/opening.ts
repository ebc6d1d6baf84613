import { categoriesOf, deepCopy, type Shop, shopPath } from '#records';
import type { CategoryorderComponent } from './categoryorder.component';
import { entryFor, entryOf } from './entries';
import { distinctGroups, storedGroup } from './groups/group-rules';
import { defaultLimits, rowOf } from './limits/limit-rows';
import { loadQrLinks } from './table-qr';

/** Shows the opener's data at once, and completes it from the shop's document. */
export async function open(manager: CategoryorderComponent) {
  manager.entries = (manager.orderedCategories ?? []).map(entryOf);
  manager.groups = (manager.groupCate ?? []).map(storedGroup);
  manager.plateRow.groupCate = deepCopy(manager.plateitemGroupCate ?? []);
  manager.limits = (manager.limittime ?? defaultLimits).map(rowOf);
  manager.happyHours = manager.happyhour?.map(rowOf);
  manager.selectedGroup = manager.groups[0];
  manager.limitCounting();
  manager.fingerprintAtStart = manager.fingerprint;
  try {
    await readShop(manager);
  } catch (error) {
    console.warn('The category manager works with what its opener had.', error);
  }
  manager.loading = false;
}

/** The first read that succeeds completes the manager's data, be it only the one before a write. */
export async function readShop(manager: CategoryorderComponent): Promise<Shop> {
  const shop = await manager.db.get(shopPath(manager.key));
  if (!shop) throw new Error(`There is no shop "${manager.key}".`);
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
  if (unedited) manager.fingerprintAtStart = manager.fingerprint;
}

function completeGroups({ groupCategories }: Shop, manager: CategoryorderComponent) {
  const stored = groupCategories?.length ? groupCategories : undefined;
  const memberships = manager.everyEntry.flatMap(entry => entry.groupCate);
  manager.groups = distinctGroups([...(stored ?? memberships).map(storedGroup), ...manager.groups]);
  manager.selectedGroup = manager.groups[0];
  // A membership carries the count of the moment at which it was ticked.
  if (!stored) manager.countGroupCate();
}
