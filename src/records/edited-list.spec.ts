import { expect, it } from 'vitest';
import { asOpened, mergedCopies, mergedList, mergedRecord } from './edited-list';

interface Plate {
  key: string;
  price: number;
  color?: string;
}

const plates = (): Plate[] => [
  { key: 'red', price: 3, color: 'red' },
  { key: 'gold', price: 5 },
  { key: 'blue', price: 7 },
];

it.each<{ why: string; here(list: Plate[]): unknown; elsewhere(list: Plate[]): unknown; stored: string }>([
  { why: 'as it was edited', here: list => list.reverse().pop(), elsewhere: () => 0, stored: 'blue 7, gold 5' },
  {
    why: "with the other's prices",
    here: list => delete list[0].color,
    elsewhere: list => (list[0].price = 4),
    stored: 'red 4, gold 5, blue 7',
  },
  {
    why: 'with a price that both have changed as it is here',
    here: list => (list[0].price = 9),
    elsewhere: list => (list[0].price = 4),
    stored: 'red 9, gold 5, blue 7',
  },
  {
    why: 'with what either has added',
    here: list => list.push({ key: 'new', price: 1 }),
    elsewhere: list => list.unshift({ key: 'other', price: 2 }),
    stored: 'red 3, gold 5, blue 7, new 1, other 2',
  },
  {
    why: 'without what the other has removed, unless it was edited here',
    here: list => (list[0].price = 9),
    elsewhere: list => list.splice(0, 2),
    stored: 'red 9, blue 7',
  },
])('a list that two devices edit is stored $why', ({ here, elsewhere, stored }) => {
  const [edited, now] = [plates(), plates()];
  const opened = asOpened(edited);
  here(edited);
  elsewhere(now);
  const merged = mergedList(edited, opened, now, (one, other) => one.key === other.key);
  expect(merged.map(({ key, price }) => `${key} ${price}`).join(', ')).toBe(stored);
});

it.each([
  { deed: 'removed', edited: [{ name: 'Ice', price: 2 }], merged: [2] },
  { deed: 'priced anew', edited: [5, 2].map(price => ({ name: 'Ice', price })), merged: [5, 2] },
])('one of two entries with the same name can be $deed', ({ edited, merged }) => {
  const opened = [1, 2].map(price => ({ name: 'Ice', price }));
  const stored = [...opened, { name: 'Lime', price: 3 }];
  const prices = mergedCopies(edited, opened, stored, (one, other) => one.name === other.name).map(({ price }) => price);
  expect(prices).toEqual([...merged, 3]);
});

it.each<{ why: string; edited: Partial<Plate>; stored: Partial<Plate>; merged: Partial<Plate> }>([
  {
    why: 'with what either has changed',
    edited: { key: 'red', price: 9 },
    stored: { key: 'gold', price: 3 },
    merged: { key: 'gold', price: 9 },
  },
  { why: 'as it was saved last where both have changed it', edited: { price: 9 }, stored: { price: 4 }, merged: { price: 9 } },
  {
    why: 'as the other has left it when nothing was edited',
    edited: { key: 'red', price: 3 },
    stored: { price: 4, color: 'red' },
    merged: { price: 4, color: 'red' },
  },
  {
    why: 'without what was emptied here',
    edited: { key: 'red' },
    stored: { key: 'red', price: 3, color: 'red' },
    merged: { key: 'red', color: 'red' },
  },
])('a record that two devices edit is stored $why', ({ edited, stored, merged }) =>
  expect(mergedRecord(edited, { key: 'red', price: 3 }, stored)).toStrictEqual(merged),
);
