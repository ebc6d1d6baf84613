import { Pipe, type PipeTransform } from '@angular/core';
import type { ListedCategory, ListedItem } from '#menu/listing';

export const ALL = 'All';

interface MenuBlock {
  category: ListedCategory;
  items: ListedItem[];
  /** How many items stand above it. */
  start: number;
}

/** Each category with its items, those that are off sale last. Within a group, only the selected category. */
@Pipe({ name: 'menuBlocks' })
export class MenuBlocksPipe implements PipeTransform {
  transform(menus: readonly ListedItem[], categories: readonly ListedCategory[], selected = ALL): MenuBlock[] {
    const onSaleFirst = menus.toSorted((a, b) => Number(!a.menustatus) - Number(!b.menustatus));
    const blocks: MenuBlock[] = [];
    let start = 0;
    for (const category of categories.filter(({ slug }) => selected === ALL || slug === selected)) {
      const items = onSaleFirst.filter(item => item.slug === category.slug);
      blocks.push({ category, items, start });
      start += items.length;
    }
    return blocks;
  }
}
