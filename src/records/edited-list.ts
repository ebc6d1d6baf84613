import { deepCopy, isEqual } from './copy';

type IsSame<Entry> = (one: Entry, other: Entry) => boolean;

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

/** Which of the `others` each entry is. Two may have one name: those that nobody has changed find each other first. */
function foundIn<Entry extends object>(others: readonly Entry[], entries: readonly Entry[], isSame: IsSame<Entry>) {
  const left = [...others];
  const found = new Map<Entry, Entry>();
  for (const fits of [isEqual, isSame])
    for (const entry of entries) {
      const at = found.has(entry) ? -1 : left.findIndex(other => fits(other, entry));
      if (at >= 0) found.set(entry, left.splice(at, 1)[0]);
    }
  return { found, left };
}

/** The same for a list, with the entries that either has added and without those removed. `isSame` knows an entry again by its name or key. */
export function mergedList<Entry extends object>(
  edited: readonly Entry[],
  opened: ReadonlyMap<Entry, Entry>,
  stored: readonly Entry[],
  isSame: IsSame<Entry>,
  merged: typeof mergedRecord<Entry> = mergedRecord,
): Entry[] {
  const { found, left } = foundIn(stored, [...opened.values()], isSame);
  const kept = edited.flatMap(entry => {
    const before = opened.get(entry);
    const now = before && found.get(before);
    if (now) return [merged(entry, before, now)];
    if (before) return isEqual(before, entry) ? [] : [entry];
    // It was added here, and is stored already if only the answer to an earlier save was lost.
    const at = left.findIndex(other => isSame(other, entry));
    if (at >= 0) left.splice(at, 1);
    return [entry];
  });
  return deepCopy([...kept, ...left]);
}

/** The same where `opened` is a copy of the list from before the edits. */
export function mergedCopies<Entry extends object>(
  edited: readonly Entry[],
  opened: readonly Entry[],
  stored: readonly Entry[],
  isSame: IsSame<Entry>,
  merged?: typeof mergedRecord<Entry>,
): Entry[] {
  const { found } = foundIn(edited, opened, isSame);
  const before = new Map(opened.map(entry => [found.get(entry) ?? entry, entry]));
  return mergedList(edited, before, stored, isSame, merged);
}

/** An entry that people rename. Its key stays, so that two devices that edit the list know it again. */
export interface Keyed {
  key?: string;
}

export const hasSameKey = (one: Keyed, other: Keyed) => one.key === other.key;

/** Entries from before there were keys get their name as one: each device then gives them the same. */
export function withKeys<Entry extends Keyed>(list: readonly Entry[], nameOf: (entry: Entry) => string): Entry[] {
  const taken = new Set(list.map(({ key }) => key));
  return list.map(entry => {
    if (entry.key) return entry;
    let key = nameOf(entry);
    while (taken.has(key)) key += "'";
    taken.add(key);
    return { ...entry, key };
  });
}
