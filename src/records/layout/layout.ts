import { mergedCopies } from '../edited-list';
import { collectionPath } from '../paths';
import type { Shop } from '../shop';
import { isSameTable, type PseudoTable, type TableCell } from '../table';
import { findCell, isPseudoCell, isSameCell, newTable, nextFreeNumber, pseudoNames, storedCell } from './cells';
import { type GridLimits, gridLimits, placed } from './placing';

type ShopLayout = Pick<Shop, 'gridSet' | 'realTables' | 'gridOptions'>;

/** `list/{shopkey}/gridSet/{id}`: a layout kept under a name. */
export interface TableSet {
  name: string;
  gridSet: TableCell[];
}

export const tableSetsPath = (shopkey: string) => collectionPath<TableSet>('list', shopkey, 'gridSet');

const DEFAULT_TABLES = 16;

/** More than any floor has. To find places for thousands would take minutes, also in the cloud, which looks at the floor for each booking. */
const MOST_CELLS = 1000;

/** Cells in their stored form and order: each number once, none on another, the four order-type cells last. */
export function tidyLayout(cells: readonly TableCell[], limits: GridLimits): TableCell[] {
  const readable = cells.filter(cell => cell?.tblno != null).slice(0, MOST_CELLS);
  const tables = readable.filter(cell => !isPseudoCell(cell) && findCell(readable, cell.tblno) === cell);
  const pseudo = Object.entries(pseudoNames).map(([key, name]) => findCell(readable, key) ?? newTable(key as PseudoTable, name));
  return placed([...tables, ...pseudo].map(storedCell), limits);
}

export const hasLayout = ({ gridSet }: ShopLayout) => Array.isArray(gridSet) && gridSet.length > 0;

/** The shop's floor. Without a stored one, as many tables as it has numbers, or sixteen. */
export function layoutOf(shop: ShopLayout): TableCell[] {
  const plainTables = () => Array.from({ length: shop.realTables?.length || DEFAULT_TABLES }, (_, at) => newTable(at + 1));
  return tidyLayout(hasLayout(shop) ? shop.gridSet! : plainTables(), gridLimits(shop.gridOptions));
}

/** The tables and bricks, without the cells that filter the dockets. */
export const floorOf = (shop: ShopLayout) => layoutOf(shop).filter(cell => !isPseudoCell(cell));

/** The shop's fields that hold these cells. */
export function layoutFields(cells: readonly TableCell[], limits: GridLimits) {
  const gridSet = tidyLayout(cells, limits);
  return { gridSet, gridLasttable: gridSet.filter(cell => !isPseudoCell(cell)).length };
}

/** What was done to `opened` to get `edited`, done to `stored`: so locks, tables and moves from other devices survive a save. */
export function withEdits(stored: readonly TableCell[], opened: readonly TableCell[], edited: readonly TableCell[]): TableCell[] {
  const merged = mergedCopies(edited, opened, stored, isSameCell);
  const keepsNumber = (cell: TableCell) => stored.some(other => isSameCell(other, cell) && isSameTable(other.tblno, cell.tblno));
  const settled = merged.filter(keepsNumber);
  return merged.map(cell => {
    if (keepsNumber(cell)) return cell;
    const isTaken = !!findCell(settled, cell.tblno);
    const free = isTaken ? renumbered(cell, nextFreeNumber([...merged, ...settled])) : cell;
    settled.push(free);
    return free;
  });
}

/** Another device has given its number away meanwhile. */
const renumbered = (cell: TableCell, tblno: number): TableCell => ({
  ...cell,
  tblno,
  name: String(cell.name) === String(cell.tblno) ? tblno : cell.name,
});

/** Other cells for the floor, whose tablets stay locked or open as they are now. */
export const withLocksOf = (stored: readonly TableCell[], cells: readonly TableCell[]): TableCell[] =>
  cells.map(cell => ({ ...cell, clientTabletLock: findCell(stored, cell?.tblno)?.clientTabletLock }));
