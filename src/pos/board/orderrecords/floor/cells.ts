/** Keeps `gridTables` up to the shop's layout, the day's orders and what guests and staff have set at the tables. */
import { isEqual, type TableCell } from '#records';
import { layoutOf, tidyLayout, withEdits } from '#records/layout';
import type { Board } from '../../board';
import type { MarksByTable, MarkSource } from './rules/live-cells';
import { occupancyOf } from './rules/occupancy';
import { rebuildTableDocket } from './selection';

/** The layout follows the shop's document. Edits that are not saved yet are carried over to it. */
export function initGridTable(board: Board) {
  if (board.shopdata) takeStored(board, layoutOf(board.shopdata));
  fillTable(board);
}

export function takeStored(board: Board, stored: TableCell[]) {
  const { savedGridTables, editedGridTables } = board;
  if (isEqual(stored, savedGridTables)) return;
  board.savedGridTables = stored;
  showLayout(board, editedGridTables && withEdits(stored, savedGridTables, editedGridTables));
}

/** Shows an edited layout, or without one the stored layout again. */
export function showLayout(board: Board, edited: TableCell[] | null) {
  board.editedGridTables = edited && tidyLayout(edited, board.gridLimits);
  draw(board);
  board.changedGridOptions();
}

export function fillTable(board: Board) {
  board.liveCells.occupancy = occupancyOf(board.data, board.POS_options?.showUnpaid);
  draw(board);
  if (board.isTableSelected) rebuildTableDocket(board);
}

export function markCells(board: Board, source: MarkSource, marks: MarksByTable) {
  board.liveCells.mark(source, marks);
  draw(board);
}

export function markCallsAndBuffets(board: Board) {
  const calls = board.tablecalls.map(({ id, data }) => [id, { tablecall: { call: !!data.call, checkout: !!data.checkout } }] as const);
  const buffets = board.flexGroups.map(({ id, data }) => [id, { flexgroupcat: !!data.open }] as const);
  markCells(board, 'calls', calls);
  markCells(board, 'buffets', buffets);
}

function draw(board: Board) {
  board.gridTables = board.liveCells.on(board.layout);
}
