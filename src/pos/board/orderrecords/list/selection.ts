import type { PseudoTable } from '#records';
import type { Board } from '../../board';
import { PAGE_SIZE } from '../board-state';

export function filterChanged(board: Board, type: PseudoTable, cell: PseudoTable) {
  if (board.gridEditmode) return false;
  board.selectedtable = cell;
  board.saveSelState = board.selectedstate;
  board.tbldata = [];
  board.filterType = type;
  return true;
}

export function clearSelected(board: Board) {
  board.selectedtable = '';
  board.tableDocketsAllPaidAndDone = false;
  board.tableDocketsAPADOrderkeys = [];
  board.filterType = null;
  board.selectedstate ||= board.saveSelState;
}

/** The list starts afresh for another table or cell: its first cards, no bill's limit, no done filter. */
export function resetList(board: Board) {
  board.loadCount = PAGE_SIZE;
  board.payArr = [];
  if (board.donefilterMore) {
    board.donefilterMore = false;
    board.selectedstate = board.saveSelectedstate ?? board.selectedstate;
  }
  board.contentResetScroll();
}
