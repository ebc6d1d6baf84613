import {
  type HallCategory,
  type HallChoice,
  type HallScreen,
  type HallSetting,
  HOUR_MS,
  isEqual,
  isOfCategory,
  type MenuCategory,
  type OrderType,
  type StoredHallSetting,
  toDate,
} from '#records';
import { isInUse } from '#records/confirm';

const ORDER_TYPES: OrderType[] = ['pickup', 'dinein', 'delivery'];

const NOTED_EVERY_MS = 12 * HOUR_MS;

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

/** Of the tables, only those that are off: guests' phones read it too. */
export const hallChoiceOf = ({ priorityCat, delistCat, hallOrdertype, hallTableSet }: HallSetting): HallChoice => ({
  priorityCat,
  delistCat,
  hallOrdertype,
  hallTableSet: hallTableSet.filter(({ hallon }) => hallon === false),
});

/**
 * How the shop's list of hall screens changes, when one that was there as `before` makes another `choice`. Outside hall mode it has none.
 * The same entry may be added again: the list has it once.
 */
export function noteOf(screens: HallScreen[], choice: HallChoice | undefined, before: HallScreen | undefined, now: Date) {
  const isRecent = ({ at }: HallScreen) => Number(now) - Number(toDate(at)) < NOTED_EVERY_MS;
  const isSame = isEqual(before?.choice, choice);
  const own = choice && (before && isSame && isRecent(before) ? before : { choice, at: now });
  const isNew = !!own && !screens.some(screen => isEqual(screen.choice, choice) && isRecent(screen));
  const gone = screens.filter(screen => (!isSame && isEqual(screen.choice, before?.choice)) || (isNew && !isInUse(screen, now)));
  return { own, isNew, gone };
}
