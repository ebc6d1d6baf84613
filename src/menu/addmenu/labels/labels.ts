import type { ServiceType } from '#records';
import type { AddmenuPage } from '../addmenu.page';
import type { DraftItem } from '../draft';

/** The item's comma lists of printers and kitchen stations. */
export type RoutingField = 'exp_print' | 'exp_kds' | 'assign_printer';

export const HOTTEST = 5;

export const nextSpicyLevel = (level = 0) => (level >= HOTTEST ? 0 : level + 1);

export function toggleFeaturedItem(item: DraftItem, type: ServiceType) {
  item.featuredOrderType = { ...item.featuredOrderType, [type]: !item.featuredOrderType?.[type] };
}

/** Adds the name to the comma list, or takes it out. Blanks count, as they do for those who read the list. */
export function addQuickString(item: DraftItem, field: RoutingField, name: string) {
  const names = item[field]?.split(',') ?? [];
  item[field] = removeComma((names.includes(name) ? names.toSpliced(names.indexOf(name), 1) : [...names, name]).join(','));
}

const removeComma = (text: string) => text.replace(/^[, ]+|[, ]+$/g, '');

export async function individualHallScreen({ item, messages }: AddmenuPage) {
  const picked = await messages.sheet({
    header: 'Hall Screen',
    buttons: [{ text: 'Priority *', value: 'priority' }, { text: 'ON', value: true }, { text: 'OFF', value: false }, 'Cancel'],
  });
  if (picked !== undefined && picked !== 'Cancel') item.mustHallScreen = picked;
}
