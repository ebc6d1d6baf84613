import type { Doc } from '#platform';
import { type MenuCategory, type MenuItem, slugOf } from '#records';
import type { PromotionEntry, TimeChoice } from '#records/screens';

export const MOST_ENTRIES = 5;

export const defaultEntry = (shopname: string): PromotionEntry => ({
  title: `Welcome to the ${shopname}`,
  type: 'usual',
  default: true,
  menus: [],
});

export function newEntry(typed: string, number: number): PromotionEntry {
  const title = typed || `Promotion ${number}`;
  return { title, type: slugOf(title), time: null, timestr: '', menus: [] };
}

/** Every half hour from "AM 0:00" to the next midnight, "AM 12:00". */
export const TIME_CHOICES: TimeChoice[] = Array.from({ length: 49 }, (_, halfHours) => {
  if (halfHours === 48) return { text: 'AM 12:00', value: '24:00' };
  const hour = Math.floor(halfHours / 2);
  const value = `${hour > 12 ? hour - 12 : hour}:${halfHours % 2 ? '30' : '00'}`;
  return { text: `${hour < 12 ? 'AM' : 'PM'} ${value}`, value };
});

/** `items` come by name. With a category order, those of no listed category are not offered. */
export function offeredItems(items: Doc<MenuItem>[], categories: readonly MenuCategory[] | null | undefined): Doc<MenuItem>[] {
  if (!categories?.length) return items;
  return [...new Set(categories.map(({ slug }) => slug))].flatMap(slug => items.filter(({ data }) => slugOf(data.category) === slug));
}

/** Why an entry cannot be saved. */
export function faultOf(entry: PromotionEntry): string | undefined {
  if (!entry.title || (!entry.default && !entry.timestr)) return 'Please set all of promotion time';
  return entry.menus.length ? undefined : 'Please set at least one menu of each promotions';
}
