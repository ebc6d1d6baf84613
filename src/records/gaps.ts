/** Lists of a shop, its menu items and its people in which a place means nothing by itself, so a null is no entry. */
const LISTS: readonly string[] = [
  'newOrderedCate',
  'orderedCategories',
  'groupCategories',
  'groupCate',
  'limittime',
  'happyhour',
  'plateitemList',
  'discountList',
  'gridSet',
  'printer_setting',
  'kitchenList',
  'promotionScreenArr',
  'franchiseList',
  'shoplist',
  'options',
  'items',
  'commonOptions',
  'optionsByPax',
];

/** A document just as it was read, without the nulls in such lists. No screen writes one, but the vendor's console can. */
export function withoutGaps<T>(record: T): T {
  const fields = record as Record<string, unknown> | undefined;
  for (const name of fields ? LISTS : []) {
    const list = fields![name];
    if (Array.isArray(list)) fields![name] = list.filter(entry => entry !== null).map(withoutGaps);
  }
  if (fields?.['addorder_option']) withoutGaps(fields['addorder_option']);
  // The states of an order's lines go by their places, so there it counts as a cancelled line.
  const order = fields?.detail as { item?: unknown } | null | undefined;
  if (Array.isArray(order?.item)) order.item = order.item.map(line => line ?? { canceled: 'missing', cancelreason: 'Missing line' });
  return record;
}

/** What `read` can make sense of. A document with nonsense in it must not hide the others. */
export function readable<Document extends { id: string }, Read>(
  documents: readonly Document[],
  read: (document: Document) => Read,
): Read[] {
  return documents.flatMap(document => {
    try {
      return [read(document)];
    } catch (error) {
      console.warn(`"${document.id}" cannot be read, and is left out.`, error);
      return [];
    }
  });
}
