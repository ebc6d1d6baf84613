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
 * The shop's hall screens with this one's `choice`, which is none outside hall mode, in place of the one `before`. Undefined if they have it
 * already. Where that takes away another screen's entry, the other brings it back.
 */
export function screensWith(screens: HallScreen[], choice: HallChoice | undefined, before: HallChoice | undefined, now: Date) {
  const isOwn = (screen: HallScreen) => [choice, before].some(own => isEqual(screen.choice, own));
  const [own, ...outdated] = screens.filter(isOwn);
  const isNoted = own && isEqual(own.choice, choice) && Number(now) - Number(toDate(own.at)) < NOTED_EVERY_MS;
  if (!outdated.length && (choice ? isNoted : !own)) return undefined;
  return [...screens.filter(screen => !isOwn(screen) && isInUse(screen, now)), ...(choice ? [{ choice, at: now }] : [])];
}
