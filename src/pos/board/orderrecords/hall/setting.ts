import type { HallCategory, HallSetting, MenuCategory, OrderType, StoredHallSetting } from '#records';

const ORDER_TYPES: OrderType[] = ['pickup', 'dinein', 'delivery'];

const namesOf = (stored: string | string[] | undefined) =>
  typeof stored === 'string' ? stored.split(',').filter(Boolean) : (stored ?? []);

/** What the device has stored, with all that it lacks. */
export const hallSettingOf = (stored?: StoredHallSetting | null): HallSetting => ({
  ...stored,
  priorityCat: namesOf(stored?.priorityCat),
  delistCat: namesOf(stored?.delistCat),
  hallOrdertype: stored?.hallOrdertype ?? ORDER_TYPES.map(type => ({ type, selected: true })),
  hallTableSet: stored?.hallTableSet ?? [],
});

/** A renamed category stays in its lists. So does its old name, which the orders keep that were placed under it. */
export function withNewNames(setting: HallSetting, categories: readonly MenuCategory[]): HallSetting {
  const isGone = (old: string) => !categories.some(({ name }) => name === old);
  const renamed = (names: string[]) =>
    categories.flatMap(({ name, formerly }) =>
      !names.includes(name) && formerly?.some(old => names.includes(old) && isGone(old)) ? [name] : [],
    );
  const { priorityCat, delistCat } = setting;
  return { ...setting, priorityCat: [...priorityCat, ...renamed(priorityCat)], delistCat: [...delistCat, ...renamed(delistCat)] };
}

export const hallCategories = (categories: readonly MenuCategory[], { priorityCat, delistCat }: HallSetting): HallCategory[] =>
  categories.map(category => {
    const priority = priorityCat.includes(category.name);
    return { ...category, priority, selected: priority || !delistCat.includes(category.name) };
  });
