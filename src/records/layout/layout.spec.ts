/*
 * Checks how a floor is read, tidied and saved. layoutOf makes a full layout out of whatever a
 * shop has stored, withEdits carries one device's changes over to the layout stored by now, and
 * tidyLayout then settles numbers and places. The save tests therefore call the two in that order.
 * Many expectations cut off the last four cells, which are the order types.
 */
import { describe, expect, it } from 'vitest';
import type { TableCell } from '../table';
import { findCell, gridLimits, gridSize, layoutOf, newBrick, newTable, nextFreeNumber, tidyLayout, withEdits } from '.';

const limits = gridLimits();
const places = (cells: TableCell[]) => cells.map(({ tblno, x, y }) => `${tblno}@${x},${y}`);
const changed = (cells: TableCell[], tblno: number, fields: Partial<TableCell>) =>
  cells.map(cell => (cell.tblno === tblno ? { ...cell, ...fields } : cell));

describe('the floor of a shop', () => {
  // Tables are 5 units wide, so the 15th stands third in the fourth row, at 10,15. Only the length
  // of `realTables` counts: [5, 1, 2] gives tables 1 to 3.
  it('has sixteen tables, four to a row, or as many as the shop has numbers', () => {
    expect(places(layoutOf({})).slice(14)).toEqual(['15@10,15', '16@15,15', 'dinein@0,20', 'pickup@5,20', 'delivery@10,20', 'all@15,20']);
    expect(layoutOf({ realTables: [5, 1, 2] }).map(cell => cell.tblno)).toEqual([1, 2, 3, 'dinein', 'pickup', 'delivery', 'all']);
  });

  it('grows sideways at its limit, and loses no table beyond that', () => {
    const floor = (tables: number) =>
      layoutOf({ realTables: Array<number>(tables).fill(1), gridOptions: { tableMaxCols: 5, tableMaxRows: 3 } });
    // 11 tables and 4 order types fill 5 by 3 places exactly, which is 25 by 15 units.
    expect(gridSize(floor(11))).toEqual({ cols: 25, rows: 15 });
    expect(new Set(floor(30).map(({ x, y }) => `${x},${y}`)).size).toBe(34);
  });

  it('is readable whatever was stored', () => {
    // An order type out of turn, a gap, a table without a place, one without a name but with a
    // screen's count, and a repeated number.
    const gridSet = [newTable('all', 'All'), null, { tblno: 3 }, { ...newTable(4, ''), x: 5, count: 2 }, newTable(4)] as TableCell[];
    const cells = layoutOf({ gridSet });
    expect(places(cells)).toEqual(['3@0,0', '4@5,0', 'dinein@10,0', 'pickup@15,0', 'delivery@0,5', 'all@5,5']);
    expect(cells[1].name).toBe('4');
    expect(cells[1]).not.toHaveProperty('count');
  });
});

it('a new cell takes the lowest free number and the first free place', () => {
  const cells = tidyLayout([newTable(1), { ...newTable(3), x: 10 }, { ...newBrick(4), x: 15 }], limits);
  expect(nextFreeNumber(cells)).toBe(2);
  // The order types already hold the places before 15,5, and keep them.
  expect(findCell(tidyLayout([...cells, newTable(2)], limits), '2')).toMatchObject({ x: 15, y: 5 });
});

it('gives the later of two new tables the next free number, and stores a repeated save once', () => {
  const opened = layoutOf({ realTables: [1, 2] });
  const adding = (key: string) => [...opened, { ...newTable(3, 3), key }];
  const stored = tidyLayout(withEdits(opened, opened, adding('mine')), limits);
  // Both rounds must end alike, whether the second device's table is still to be stored or is
  // there already.
  for (const now of [stored, tidyLayout(withEdits(stored, opened, adding('theirs')), limits)]) {
    const again = tidyLayout(withEdits(now, opened, adding('theirs')), limits);
    expect(
      again
        .slice(0, -4)
        .map(({ tblno, name, key }) => `${tblno} ${name} ${key}`)
        .sort(),
    ).toEqual(['1 1 undefined', '2 2 undefined', '3 3 mine', '4 4 theirs']);
  }
});

it('a save keeps what other devices have stored since the edit began', () => {
  const opened = layoutOf({ realTables: [1, 2, 3, 4] });
  const edited = changed(opened, 1, { name: 'Window', ordertype: 'takeaway' }).filter(cell => cell.tblno !== 2);
  // Meanwhile another device has locked table 1, removed table 3 and added table 9. Both removals
  // hold, and table 1 keeps the changes of both sides.
  const stored = [...changed(opened, 1, { clientTabletLock: true }).filter(cell => cell.tblno !== 3), newTable(9)];
  const saved = tidyLayout(withEdits(stored, opened, edited), limits);
  expect(saved.map(cell => cell.tblno).slice(0, -4)).toEqual([1, 4, 9]);
  expect(saved[0]).toMatchObject({ name: 'Window', ordertype: 'takeaway', clientTabletLock: true });
});
