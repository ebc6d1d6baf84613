import { deepCopy, isEqual } from './copy';

/** What each entry of a list was before somebody edits them in place. */
export const asOpened = <Entry extends object>(list: readonly Entry[]): ReadonlyMap<Entry, Entry> =>
  new Map(list.map(entry => [entry, deepCopy(entry)]));

/**
 * An edited list as it is to be stored over one that another device has changed meanwhile: fields that were not edited here,
 * additions and removals are the other's. `isSame` knows an entry again by its name or key.
 */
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
    if (now) return [withEdits(now, before, entry)];
    return before && isEqual(before, entry) ? [] : [deepCopy(entry)];
  });
  return [...kept, ...deepCopy(left)];
}

function withEdits<Entry extends object>(stored: Entry, before: Entry, edited: Entry): Entry {
  const at = (entry: Entry, field: string) => entry[field as keyof Entry];
  const fields = [...new Set([...Object.keys(edited), ...Object.keys(stored)])];
  const merged = fields.map(field => [field, at(isEqual(at(edited, field), at(before, field)) ? stored : edited, field)] as const);
  return deepCopy(Object.fromEntries(merged.filter(([, value]) => value !== undefined)) as Entry);
}
