import { deepCopy, isEqual, type MenuItem, type OptionSet } from '#records';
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
  const stored = await page.db.current(page.itemPath).catch(() => undefined);
  const opened: Partial<Record<Field, unknown>> = page.snapshot;
  const edited = editedFields(page);
  const isSafe = (field: Field) => edited.includes(field) || (stored && isEqual(stored[field], opened[field]));
  const record = itemRecord(page.item, page);
  if (stored) followSoldout(record.options ?? [], page.snapshot.options ?? [], stored.options ?? []);
  return Object.fromEntries(Object.entries(record).filter(([field]) => isSafe(field as Field)));
}

/** The sets are stored as one list, and staff mark choices as sold out while somebody edits a cost. */
function followSoldout(own: OptionSet[], opened: OptionSet[], stored: OptionSet[]) {
  for (const set of own) {
    const isSame = (other: OptionSet) => (set.randomkey ? other.randomkey === set.randomkey : other.name === set.name);
    for (const choice of set.items) {
      const [before, now] = [opened, stored].map(sets => sets.find(isSame)?.items?.find(({ name }) => name === choice.name));
      if (before && now && !!before.soldout !== !!now.soldout) choice.soldout = !!now.soldout;
    }
  }
}
