import { isVisible } from '#menu/listing';
import { categoriesOf, type CategoryAlert, deepCopy, type GroupCategory, type MenuCategory, type Shop, slugOf } from '#records';

/** A category while it is edited. */
export interface CategoryEntry extends MenuCategory {
  limit: string | null;
  visible: boolean;
  groupCate: GroupCategory[];
  desc: string;
  alert?: CategoryAlert;
  /** The name that its items and the table codes carry in the database. */
  storedName: string;
  /** What stands in the name field; it becomes `name` once it is accepted. */
  typedName: string;
  alertOpened?: boolean;
  /** Some table's code displays it. */
  hasIndividualCategory?: boolean;
}

export type Exclusion = 'nodiscount' | 'nosurcharge';

/** New names by the slug of the stored name. Each item looks itself up once, so two categories can swap their names. */
export type Renames = ReadonlyMap<string, string>;

const SHORTEST_SLUG = 2;

/** A copy with the stored fields alone. A happy hour, which older shops have, lives on as a limit. */
export function storedCategory(category: MenuCategory) {
  return deepCopy({
    name: category.name.trim(),
    slug: category.slug || slugOf(category.name),
    limit: category.happyhour || category.limit || null,
    visible: isVisible(category),
    groupCate: category.groupCate ?? [],
    nodiscount: !!category.nodiscount,
    nosurcharge: !!category.nosurcharge,
    desc: category.desc ?? '',
    ...(category.alert && { alert: category.alert }),
  });
}

export function entryOf(category: MenuCategory): CategoryEntry {
  const stored = storedCategory(category);
  return { ...stored, storedName: category.name, typedName: stored.name };
}

/** A name that is too short is refused, and the field goes back to the name before it. */
export function takeTypedName(entry: CategoryEntry): boolean {
  if (entry.typedName === entry.name) return true;
  const name = entry.typedName.trim();
  const accepted = slugOf(name).length >= SHORTEST_SLUG;
  if (accepted) Object.assign(entry, { name, slug: slugOf(name) });
  entry.typedName = entry.name;
  return accepted;
}

/** Excludes all, unless most are excluded already. */
export function toggleForAll(entries: readonly CategoryEntry[], exclusion: Exclusion) {
  const mostExcluded = entries.filter(entry => entry[exclusion]).length > entries.length / 2;
  for (const entry of entries) entry[exclusion] = !mostExcluded;
}

export function renamesOf(entries: readonly CategoryEntry[]): Renames {
  return new Map(entries.filter(entry => entry.name !== entry.storedName).map(entry => [slugOf(entry.storedName), entry.name]));
}

export const storedSlug = (entry: CategoryEntry) => slugOf(entry.storedName);

/** The entry that stands for a stored category, whatever it is called by now. */
export function entryFor(entries: readonly CategoryEntry[], stored: MenuCategory) {
  return entries.find(entry => storedSlug(entry) === slugOf(stored.name));
}

export const storedIn = (shop: Shop | undefined, entry: CategoryEntry) =>
  categoriesOf(shop ?? {}).find(({ name }) => slugOf(name) === storedSlug(entry));

/** The edited categories, in their new order, take the places that they had among those that were not shown for editing. */
export function interleave<Category>(places: readonly (Category | 'edited')[], edited: readonly Category[]): Category[] {
  const waiting = [...edited];
  const placed = places.flatMap(place => (place === 'edited' ? waiting.splice(0, 1) : [place]));
  return [...placed, ...waiting];
}

/** A new name that two categories would share. Twins that were stored earlier stand in nobody's way. */
export function clashingName(list: readonly MenuCategory[], renames: Renames): string | undefined {
  const taken = (name: string) => list.filter(category => slugOf(category.name) === slugOf(name)).length > 1;
  return [...renames].find(([oldSlug, name]) => slugOf(name) !== oldSlug && taken(name))?.[1];
}
