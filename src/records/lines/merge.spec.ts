import { expect, it } from 'vitest';
import { line } from '#testing/records';
import type { OrderLine } from '..';
import { canTake, mergedLines, splitLinesOf } from '.';

const large = { title: 'Size', name: 'Large', price: 1 };
const typed = { menukey: '', quickmenu: true };

it.each<[string, Partial<OrderLine>, Partial<OrderLine>, { cart: boolean; bill: number[] }]>([
  [
    'options in another order of fields',
    { extra: [large] },
    { extra: [{ price: 1, name: 'Large', title: 'Size' }] },
    { cart: true, bill: [11] },
  ],
  ['a title without a choice', { extra: [{ title: 'Milk' }] }, { extra: [{ title: '', name: '', price: 0 }] }, { cart: true, bill: [9] }],
  ['typed lines', typed, typed, { cart: true, bill: [9] }],
  ['a note on a plain line', { comment: 'hot' }, {}, { cart: false, bill: [9] }],
  ['a note beside options', { extra: [large], comment: 'hot' }, { extra: [large] }, { cart: false, bill: [5.5, 5.5] }],
  ['a happy-hour price', { menuprice: 3.6 }, {}, { cart: false, bill: [3.6, 4.5] }],
  ['a cancelled line', { canceled: 'outstock' }, {}, { cart: false, bill: [4.5] }],
  ['a combo', {}, { sepKey: '1' }, { cart: false, bill: [4.5, 4.5] }],
])('merging knows %s', (_, one, other, expected) => {
  const lines = [line(one), line(other)];
  expect({ cart: canTake(lines[0], lines[1]), bill: mergedLines(lines).map(({ total }) => total) }).toEqual(expected);
});

// A capital is an item, a small letter a split-off option; the digit is the key.
it.each([
  ['sorted by category', 'b2 a1 A1 B2', { A1: 'a1', B2: 'b2' }],
  ['separated', 'A1 B2 a1 b2', { A1: 'a1', B2: 'b2' }],
  ['of two guests who drew one key', 'A1 a1 B1 b1', { A1: 'a1', B1: 'b1' }],
  ['that an edit left without a key', 'A B b c C', { A: '', B: 'b c', C: '' }],
])('finds the options of lines %s', (_, names, expected) => {
  const lines = names.split(' ').map(name => line({ menukey: 'meal', menuname: name, sepKey: name[1], printSeparateItem: name >= 'a' }));
  const namesOf = (list: OrderLine[]) => list.map(({ menuname }) => menuname).join(' ');
  const mains = lines.filter(line => !line.printSeparateItem);
  expect(Object.fromEntries(mains.map(main => [main.menuname, namesOf(splitLinesOf(lines, main))]))).toEqual(expected);
});
