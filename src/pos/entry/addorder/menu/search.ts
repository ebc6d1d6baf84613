import type { PricedItem } from '#menu/listing';
import { slugOf } from '#records';

export const SEARCHED_FIELDS = {
  category: 'Category',
  name: 'Name',
  name_kitchen: 'Kitchen Name',
  acronym: 'Abbreviation',
  shortinfo: 'Description',
};
export type SearchedField = keyof typeof SEARCHED_FIELDS;

/** `key` is a slug: blanks and capitals never count. */
export const found = (items: readonly PricedItem[], key: string, fields: readonly SearchedField[]) =>
  items.filter(item => fields.some(field => slugOf(String(item[field] ?? '').replaceAll('\n', '')).includes(key)));
