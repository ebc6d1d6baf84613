/*
 * Turns stored menu documents into the category sections of a public menu. publicItems gives each
 * item its id, category and slug and settles the order; publicSections then prices the items for
 * one order type and groups them without losing that order. The slug ties an item to its
 * category's settings, so both steps must derive it with slugOf.
 */
import { arrangeByCategory, isVisible } from '#menu/listing';
import type { Doc } from '#platform';
import {
  availability,
  categoriesOf,
  hasNoPrice,
  isForBuffets,
  isInHiddenGroups,
  type LimitTime,
  type MenuItem,
  priceFor,
  type Shop,
  slugOf,
} from '#records';
import { type Pricing, unitPrice } from '#records/lines';

export type PublicItem = MenuItem & { id: string; slug: string };

export interface PublicSection {
  name: string;
  slug: string;
  visible: boolean;
  /** When the category can be ordered. */
  windows: LimitTime[];
  rows: { item: PublicItem; available: boolean; price: number }[];
}

/**
 * Compares by character code and not by language, so compare('B', 'a') is 0 - 1 = -1 and capitals
 * come first.
 */
const compare = (a: string, b: string) => Number(a > b) - Number(a < b);

/** The cheapest first, category by category in the shop's order; without a shop, in that of the alphabet. */
export function publicItems(menu: readonly Doc<MenuItem>[], shop: Shop | undefined): PublicItem[] {
  // The price order is made first and survives inside each category, because the later sort by
  // slug is stable.
  const items = menu
    .map(({ id, data }) => ({ ...data, id, category: data.category || 'Other', slug: slugOf(data.category || 'Other') }))
    .sort((a, b) => priceFor(a, 'pickup') - priceFor(b, 'pickup') || compare(a.name, b.name));
  return shop ? arrangeByCategory(items, categoriesOf(shop)) : items.sort((a, b) => compare(a.slug, b.slug));
}

/** The shop's own people also get the categories that are hidden or have nothing on sale; administrators the hidden ones. */
export function publicSections(items: readonly PublicItem[], pricing: Pricing, { member, admin }: { member: boolean; admin: boolean }) {
  const { shop, type } = pricing;
  const rows = items.map(item => ({
    item,
    available: availability(item, type) === 'orderable' && !hasNoPrice(item, type),
    price: unitPrice(item, 1, pricing),
  }));
  const sections = new Map<string, PublicSection>();
  for (const { item, available } of rows) {
    const { category: name, slug } = item;
    const settings = categoriesOf(shop).find(category => category.slug === slug);
    const visible = isVisible(settings ?? {}) && !isForBuffets(settings, shop) && !isInHiddenGroups(settings, shop);
    // The first item that passes opens the section with all rows of its category, and the later
    // ones stop at sections.has. A sold-out item opens none for a guest, but a later one on sale
    // still can, and then the sold-out one is listed too, at the end.
    if (sections.has(slug) || !(available || member) || !(visible || member || admin)) continue;
    sections.set(slug, {
      name,
      slug,
      visible,
      windows: (shop.limittime ?? []).filter(({ label }) => settings?.limit && slugOf(label) === slugOf(settings.limit)),
      rows: rows.filter(row => row.item.category === name).sort((a, b) => Number(b.available) - Number(a.available)),
    });
  }
  return [...sections.values()];
}
