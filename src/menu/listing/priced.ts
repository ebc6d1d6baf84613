// The menu as order entry and the self-order tablet list it.
import { type LimitTime, openNow, type OrderType, type Shop, type WallClock, windowsOf, windowState } from '#records';
import type { FinalPrices, ListedItem } from './listed';
import { finalPrices } from './prices';
import { windowMarks } from './windows';

export type PricedItem = ListedItem & FinalPrices & { acronym: string; limit: string | null };

/** The items under one header. */
export interface MenuSection {
  slug: string;
  /** None for the last section, which gathers what is off sale. */
  category?: string;
  window?: LimitTime;
  isLimittimeNow?: boolean;
  items: PricedItem[];
}

/** What stands for a missing picture: "CB" for Chicken Burger or, where there is room for `words`, its first two on a line each. */
export function acronymOf(name: string | null | undefined, words = false): string {
  const text = String(name ?? '').trim();
  if (words) return text.includes('&') ? text.split(/ *& */, 2).join(' \n') : text.split(' ', 2).join('\n');
  const initials = (pieces: string[]) => pieces.map(([first = '']) => first).join('');
  return /^[a-z]/i.test(text) ? initials(text.split(/\W+/, 2)).toUpperCase() : initials(text.split(' ', 2));
}

/** Changes whenever one of the shop's time windows opens or closes. */
export function windowStates(shop: Shop, now: WallClock): string {
  const { day } = openNow(shop.openhours, now);
  return windowsOf(shop)
    .map(window => windowState(window, now, day))
    .join();
}

/** Copies with the prices of this moment. A discount that is ticked for the order's type lowers all three. */
export function pricedMenu(items: readonly ListedItem[], shop: Shop, type: OrderType, now: WallClock, words = false): PricedItem[] {
  const windows = windowsOf(shop);
  const { day } = openNow(shop.openhours, now);
  return items.map(item => {
    const label = typeof item.limit === 'string' ? item.limit : item.limit?.label;
    const timed = { ...item, ...windowMarks(label, windows, now, day), limit: label ?? null };
    return { ...timed, ...finalPrices(timed, type, 'all'), acronym: acronymOf(item.name, words) };
  });
}

/** A window with a rate only makes its category cheaper; one without keeps it off sale while it is closed. */
export const isOffHours = ({ limit, isLimittimeNow }: PricedItem, shop: Shop) =>
  isLimittimeNow === false && !windowsOf(shop).find(({ label }) => label === limit)?.rate;

/** The alert that explains a time window. */
export const windowAlert = ({ label, rate, text, day, daytxt }: LimitTime) => ({
  header: label,
  subHeader: rate ? `${rate}% discount` : undefined,
  message: [text, day?.length && daytxt].filter(Boolean).join(' / '),
});

export function sectionsOf(items: readonly PricedItem[], windows: readonly LimitTime[]): MenuSection[] {
  const sections = new Map<string, MenuSection>();
  for (const item of items.filter(({ menustatus }) => menustatus)) {
    const { slug, category, limit, isLimittimeNow } = item;
    const window = windows.find(({ label }) => label === limit);
    if (!sections.has(slug)) sections.set(slug, { slug, category: category || 'Other', window, isLimittimeNow, items: [] });
    sections.get(slug)?.items.push(item);
  }
  const offSale = items.filter(({ menustatus }) => !menustatus);
  return [...sections.values(), ...(offSale.length ? [{ slug: 'not available', items: offSale }] : [])];
}
