import { randomKey, storedOptions } from '#records';
import type { DraftChoice, DraftSet } from '../draft';

// A link has two ends: `connectTrigger` on the choice, and `parentkey` on the set that the choice shows.
// A set that has a `parentkey` but no choice that names it is never shown, so the ends are only changed together.

/** The choices that show a set, each with the position of its own set. */
export const linksTo = (sets: readonly DraftSet[], child: DraftSet) =>
  sets.flatMap((set, position) =>
    set.items.filter(choice => child.randomkey && choice.connectTrigger === child.randomkey).map(choice => ({ choice, position })),
  );

export const hasLinks = (set: DraftSet) => set.items.some(choice => choice.connectTrigger);

export const childOf = (sets: readonly DraftSet[], { connectTrigger }: DraftChoice) =>
  sets.find(set => connectTrigger && set.randomkey === connectTrigger);

export function link(parent: DraftSet, choice: DraftChoice, child: DraftSet) {
  choice.connectTrigger = child.randomkey ||= randomKey();
  child.parentkey = parent.randomkey ||= randomKey();
}

/** The child becomes an ordinary set again, unless another choice still shows it. */
export function unlink(sets: readonly DraftSet[], choice: DraftChoice, cleared: null | false = null) {
  // True, in older items, does not say which set it meant.
  const children = sets.filter(set => choice.connectTrigger === true || set === childOf(sets, choice));
  choice.connectTrigger = cleared;
  for (const child of children) findParent(sets, child);
}

/** No choice shows the set any more. */
export function release(sets: readonly DraftSet[], child: DraftSet) {
  for (const { choice } of linksTo(sets, child)) choice.connectTrigger = null;
  child.parentkey = null;
}

export function removeSet(sets: DraftSet[], set: DraftSet) {
  release(sets, set);
  sets.splice(sets.indexOf(set), 1);
  const children = sets.filter(({ parentkey }) => parentkey && parentkey === set.randomkey);
  for (const child of children) findParent(sets, child);
}

/** A set and all that its choices show, in the order of `sets`. */
export function withChildren(sets: readonly DraftSet[], parent: DraftSet): DraftSet[] {
  const family = new Set([parent]);
  for (const set of family) for (const choice of set.items) family.add(childOf(sets, choice) ?? parent);
  return sets.filter(set => family.has(set));
}

/** A copy keeps its key unless the item has it already; the links among the copies follow. */
export function appendCopies(sets: DraftSet[], originals: readonly DraftSet[]) {
  const copies = storedOptions(originals);
  for (const copy of copies) {
    if (!sets.some(set => set.randomkey === copy.randomkey)) continue;
    const showing = linksTo(copies, copy);
    copy.randomkey = randomKey();
    for (const { choice } of showing) choice.connectTrigger = copy.randomkey;
  }
  sets.push(...copies);
  const linked = sets.filter(set => (copies.includes(set) && set.parentkey) || linksTo(copies, set).length);
  for (const child of linked) findParent(sets, child);
}

function findParent(sets: readonly DraftSet[], child: DraftSet) {
  const [first] = linksTo(sets, child);
  child.parentkey = first ? (sets[first.position].randomkey ||= randomKey()) : null;
}
