import { categoriesOf, deepCopy, isEqual, type MenuCategory, type Shop, slugOf } from '#records';
import { type CategoryEntry, storedCategory, storedSlug } from './entries';
import { storedLimit } from './limits/limit-rows';
import type { ManagerState } from './manager-state';

/** A copy of what the manager shows, in the form in which it is stored. */
export function shownIn(manager: ManagerState) {
  const settings = deepCopy({
    limittime: manager.limits.map(storedLimit),
    groupCategories: manager.groups,
    plateitemGroupCate: manager.plateRow.groupCate,
    groupCateFunc: !!manager.groupfunc,
    groupfunc_client: !!manager.groupfunc_client,
  });
  return { settings, categories: new Map<CategoryEntry, MenuCategory>(manager.everyEntry.map(entry => [entry, storedCategory(entry)])) };
}
export type ShownMenu = ReturnType<typeof shownIn>;

/** Each of these fields of the shop as it was edited here, or else as another device has left it since the manager opened. */
export function mergedSettings<Fields extends Shop>(manager: ManagerState, own: Fields, shop: Shop): Fields {
  const fields = Object.entries(merged(own, manager.unedited?.settings, manager.shopAtOpening, shop));
  return { ...own, ...Object.fromEntries(fields.filter(([, value]) => value != null)) };
}

/** The same for the fields of one category. */
export function mergedCategory(manager: ManagerState, entry: CategoryEntry, shop: Shop): MenuCategory {
  const [own, stored, opened] = [storedCategory(entry), storedIn(shop, entry), storedIn(manager.shopAtOpening, entry)];
  if (!stored) return own;
  const unedited = manager.unedited?.categories.get(entry);
  return storedCategory(merged({ alert: undefined, ...own }, unedited, opened && storedCategory(opened), storedCategory(stored)));
}

export const storedIn = (shop: Shop | undefined, entry: CategoryEntry) =>
  categoriesOf(shop ?? {}).find(({ name }) => slugOf(name) === storedSlug(entry));

function merged<T extends object>(own: T, unedited: object | undefined, opened: object | undefined, stored: object): T {
  const at = (record: object | undefined, field: string) => (record as Record<string, unknown> | undefined)?.[field];
  const isTheirs = (field: string) => isEqual(at(own, field), at(unedited, field)) && !isEqual(at(stored, field), at(opened, field));
  return Object.fromEntries(Object.keys(own).map(field => [field, at(isTheirs(field) ? stored : own, field)])) as T;
}
