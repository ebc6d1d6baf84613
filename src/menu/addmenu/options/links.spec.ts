import { expect, it } from 'vitest';
import type { DraftSet } from '../draft';
import { optionSet } from '../editor.fixture';
import { appendCopies, linksTo, removeSet, unlink, withChildren } from './links';

/** "Large" shows Ice; "Huge" does too when it is `shared`. */
const drink = (shared = false) => [
  optionSet('Size', ['Small', { name: 'Large', connectTrigger: 'ice' }, { name: 'Huge', connectTrigger: shared && 'ice' }]),
  optionSet('Milk', ['Dairy']),
  optionSet('Ice', ['Some'], { parentkey: 'size' }),
];

/** For each set: the position of its parent, and the choices that show it. */
const wiring = (sets: DraftSet[]) =>
  sets.map(set => {
    const shownBy = linksTo(sets, set).map(({ choice, position }) => `${position}.${choice.name}`);
    return [set.name, ...(set.parentkey ? ['under', sets.findIndex(({ randomkey }) => randomkey === set.parentkey)] : []), ...shownBy].join(
      ' ',
    );
  });

it.each<{ why: string; shared?: boolean; change: (sets: DraftSet[]) => void; after: string[] }>([
  { why: 'unlinking releases the child', change: sets => unlink(sets, sets[0].items[1]), after: ['Size', 'Milk', 'Ice'] },
  {
    why: 'a child stays one while another choice shows it',
    shared: true,
    change: sets => unlink(sets, sets[0].items[1]),
    after: ['Size', 'Milk', 'Ice under 0 0.Huge'],
  },
  { why: 'removing the parent releases the child', change: sets => removeSet(sets, sets[0]), after: ['Milk', 'Ice'] },
  {
    why: 'a copy of the same item is wired to itself',
    change: sets => appendCopies(sets, sets),
    after: ['Size', 'Milk', 'Ice under 0 0.Large', 'Size', 'Milk', 'Ice under 3 3.Large'],
  },
  {
    why: 'a child that is copied alone is an ordinary set',
    change: sets => appendCopies(sets, [sets[2]]),
    after: ['Size', 'Milk', 'Ice under 0 0.Large', 'Ice'],
  },
  {
    why: 'child and parent, copied one by one, find each other',
    change: sets =>
      sets
        .splice(0)
        .toReversed()
        .forEach(set => appendCopies(sets, [set])),
    after: ['Ice under 2 2.Large', 'Milk', 'Size'],
  },
])('$why', ({ shared, change, after }) => {
  const sets = drink(shared);
  change(sets);
  expect(wiring(sets)).toEqual(after);
});

it('leaves no choice pointing at a removed set', () => {
  const sets = drink();
  removeSet(sets, sets[2]);
  expect(sets[0].items[1].connectTrigger).toBeNull();
});

it('keeps the keys of copies where they are free', () => {
  const sets: DraftSet[] = [];
  const source = drink();
  appendCopies(sets, withChildren(source, source[0]));
  expect(sets).toEqual([source[0], source[2]]);
});
