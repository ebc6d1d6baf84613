import { type HallCategory, type HallSetting, isOfCategory, type MenuCategory, type OrderType, type StoredHallSetting } from '#records';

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

export const hallCategories = (categories: readonly MenuCategory[], { priorityCat, delistCat }: HallSetting): HallCategory[] =>
  categories.map(category => {
    const [priority, delisted] = [priorityCat, delistCat].map(names => isOfCategory({ category: category.name }, names, categories));
    return { ...category, priority, selected: priority || !delisted };
  });
