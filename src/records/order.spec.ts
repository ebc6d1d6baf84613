import { expect, it } from 'vitest';
import { isOptionShown } from './cart';
import { findTable, type TableCell, tableNickname, tableNumber } from './table';
import { isOwner } from './user';

it.each([
  [{ name: 'Large', price: 0 }, true],
  [{ name: 'None', price: 0 }, false],
  [{ name: 'NONE', price: 0 }, true],
  [{ name: 'None', price: -1 }, true],
  [{ name: '', price: 0 }, false],
  [{ name: 'normal' }, false],
  [null, false],
])('the option %j is shown: %s', (extra, shown) => expect(isOptionShown(extra)).toBe(shown));

it.each([
  [12, 12],
  ['12', 12],
  [0, 0],
  ['takeaway', null],
  ['12a', null],
  ['', null],
  [null, null],
])('the table %j has the number %j', (table, number) => expect(tableNumber(table)).toBe(number));

it('finds a table by a number in text, and neither a brick nor a pseudo cell for a takeaway link', () => {
  const cells = [{ tblno: 'pickup' }, { tblno: 12 }, { tblno: 13, type: 'brickCirc' as string }] as TableCell[];
  expect(['12', '13', 'takeaway'].map(table => findTable(cells, table))).toEqual([cells[1], undefined, undefined]);
});

it('keeps only a table name that is no number', () =>
  expect(['12', 12, '', 'Patio 2'].map(tableNickname)).toEqual([null, null, null, 'Patio 2']));

it('knows an owner by the older marks too', () =>
  expect((['owner', 1, true, 'manager', 'staff', 0, null] as const).filter(isOwner)).toEqual(['owner', 1, true]));
