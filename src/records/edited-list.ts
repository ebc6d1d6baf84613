import { deepCopy, isEqual } from './copy';

/** What each entry of a list was before somebody edits them in place. */
export const asOpened = <Entry extends object>(list: readonly Entry[]): ReadonlyMap<Entry, Entry> =>
  new Map(list.map(entry => [entry, deepCopy(entry)]));

/**
 * An edited record as it is to be stored over one that another device has changed meanwhile: fields that were not edited here
 * are the other's. `opened` is the record as it was before the edits.
 */
export function mergedRecord<Entry extends object>(edited: Entry, opened: Entry, stored: Entry): Entry {
  const fields = Object.keys({ ...edited, ...stored }) as (keyof Entry)[];
  const merged = fields.map(field => [field, (isEqual(edited[field], opened[field]) ? stored : edited)[field]] as const);
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined)) as Entry;
}

/** The same for a list, with the entries that either has added and without those removed. `isSame` knows an entry again by its name or key. */
export function mergedList<Entry extends object>(
  edited: readonly Entry[],
  opened: ReadonlyMap<Entry, Entry>,
  stored: readonly Entry[],
  isSame: (one: Entry, other: Entry) => boolean,
): Entry[] {
  const left = [...stored];
  const found = new Map<Entry, Entry>();
  // Two entries may have one name: those that nobody has changed find each other first.
  for (const fits of [isEqual, isSame])
    for (const before of opened.values()) {
      const at = found.has(before) ? -1 : left.findIndex(entry => fits(entry, before));
      if (at >= 0) found.set(before, left.splice(at, 1)[0]);
    }

  const kept = edited.flatMap(entry => {
    const before = opened.get(entry);
    const now = before && found.get(before);
    if (now) return [mergedRecord(entry, before, now)];
    return before && isEqual(before, entry) ? [] : [entry];
  });
  return deepCopy([...kept, ...left]);
}
