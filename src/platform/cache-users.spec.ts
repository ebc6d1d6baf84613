/*
 * Replays people entering and leaving on a map that stands in for the browser's storage, then
 * checks whether the next start would empty the cache.
 */
import { expect, it } from 'vitest';
import { CacheUsers } from './cache-users';

it.each([
  { steps: '', empties: false },
  { steps: 'enter:ann enter:ann leave:ann', empties: true },
  { steps: 'enter:ann enter:bob leave:bob', empties: false },
  { steps: 'enter:ann enter:bob leave:bob enter:ann leave:ann', empties: true },
  { steps: 'enter:ann leave:ann enter:bob', empties: false },
  { steps: 'enter:ann leave:ann noteEmptied', empties: false },
  { steps: 'enter:ann leave:ann enter:bob noteEmptied enter:ann leave:ann', empties: false },
])('after "$steps" the next start empties the cache: $empties', ({ steps, empties }) => {
  const items = new Map<string, string>();
  const storage = {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: items.set.bind(items),
    removeItem: items.delete.bind(items),
  };
  for (const step of steps.split(' ').filter(Boolean)) {
    const [action, uid] = step.split(':');
    // Each step gets a new instance, as after a page load, so the list has to survive in storage
    // alone. In the last row, noteEmptied changes nothing because bob is still listed.
    new CacheUsers(storage)[action as 'enter' | 'leave' | 'noteEmptied'](uid);
  }
  expect(new CacheUsers(storage).haveAllLeft).toBe(empties);
});
