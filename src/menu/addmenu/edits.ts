import { deepCopy, isEqual, type MenuItem } from '#records';
import type { AddmenuPage } from './addmenu.page';
import { discountOf, prepareDraft } from './draft';
import { itemRecord } from './record';

type Field = keyof MenuItem;

/** The fields in which a save now would differ from a save right after opening. */
export function editedFields(page: AddmenuPage): Field[] {
  const opened = itemRecord(prepareDraft(deepCopy(page.snapshot), page), discountOf(page.snapshot));
  const record = itemRecord(page.item, page);
  return (Object.keys({ ...opened, ...record }) as Field[]).filter(field => !isEqual(opened[field], record[field]));
}

/**
 * A stored item's record, less the fields that were not edited here and have been changed elsewhere: the menu on a tablet may be
 * hours old. When the item cannot be read again, only what was edited is safe to write.
 */
export async function withoutOvertaken(page: AddmenuPage): Promise<Partial<MenuItem>> {
  const stored = await page.db.get(page.itemPath).catch(() => undefined);
  const opened: Partial<Record<Field, unknown>> = page.snapshot;
  const edited = editedFields(page);
  const isSafe = (field: Field) => edited.includes(field) || (stored && isEqual(stored[field], opened[field]));
  return Object.fromEntries(Object.entries(itemRecord(page.item, page)).filter(([field]) => isSafe(field as Field)));
}
