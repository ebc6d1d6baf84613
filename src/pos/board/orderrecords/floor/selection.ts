/*
 * Turns a tap on a floor cell into a change of the board's state: a table selected or deselected,
 * an order type filtered, or a target chosen for a move or merge. Selecting a table also builds
 * its bill docket from the board's orders. The functions keep nothing themselves; they read and
 * write the Board they are given. The rest words the merge button and switches the docket view.
 */
import { clearTableCall, tableBillDocket } from '#pos/orders';
import { isSameTable, type PseudoTable, tableLabel, tableNickname, tableNumber } from '#records';
import { findCell, isBrick, isPseudoCell } from '#records/layout';
import { tellFailure } from '#ui';
import type { Board } from '../../board';
import type { DocketType } from '../board-state';
import { boardKeys } from '../board-keys';
import type { FloorCell } from './rules/live-cells';
import { tableOrders } from './rules/table-orders';

const filterNames: Record<PseudoTable, string> = { dinein: 'Dine-in', pickup: 'Takeaway', delivery: 'Delivery', all: '' };

/**
 * Edit mode and bricks are ruled out before anything is reset, so such a tap changes nothing.
 */
export function selectTablecell(board: Board, cell: FloorCell) {
  if (board.gridEditmode || isBrick(cell)) return;
  board.resetList();
  // This must come before the selection below: while a target is awaited, a tap names the other
  // table and must not select it.
  if (board.selectmode) return chooseTarget(board, cell);

  if (isSameTable(cell.tblno, board.selectedtable)) deselect(board);
  else if (isPseudoCell(cell)) selectOrderType(board, cell.tblno as PseudoTable);
  else {
    settabledata(board, cell.tblno);
    // Not awaited, so the table is selected at once and a failed write only brings a message.
    if (cell.tablecall?.call || cell.tablecall?.checkout) void answerCall(board, cell);
  }
}

function chooseTarget(board: Board, cell: FloorCell) {
  if (isPseudoCell(cell)) return;
  // Only a merge is refused here; orders may still be moved to a merged table.
  if (board.selectmode === 'merge' && cell.mergeTableNo)
    return board.presentToast('The table is already merged.', undefined, undefined, 'red');
  const { sourceTable, selecteditemArr } = board;
  // A move takes its source from the first chosen docket, so selecteditemArr must hold at least
  // one. The table itself may be number 0 in either branch, as a merge tests sourceTable against
  // null.
  if (board.selectmode === 'move') void board.movetoTable(Number(cell.tblno), tableNumber(selecteditemArr[0].detail.tableno));
  else if (sourceTable !== null) void board.doMergeTable(Number(cell.tblno), sourceTable);
}

export function deselect(board: Board) {
  board.clearSelected();
  board.selectedtableName = '';
  board.tbldata = [];
  board.gv.selectedtable = null;
}

function selectOrderType(board: Board, type: PseudoTable) {
  board.filterChanged(type, type);
  board.selectedtableName = filterNames[type];
  board.tableDocketsAllPaidAndDone = false;
  setnonetabledata(board, type);
}

/** Order entry asks for a short number by `gv.selectedtable`. */
function setnonetabledata(board: Board, key: number | string) {
  const cell = findCell(board.gridTables, key);
  // Written on every selection, with null for a cell without autoshortno, so that no earlier cell
  // stays behind.
  board.gv.selectedtable = cell?.autoshortno ? cell : null;
}

export function settabledata(board: Board, key: number | string | null) {
  // A key that yields null or 0 returns early and leaves the present selection as it was.
  const table = tableNumber(key);
  if (board.gridEditmode || !table) return;
  board.filterType = null;
  board.selectedtable = table;
  board.selectedtableName = tableNickname(board.selectedGridItem?.name);
  setnonetabledata(board, table);
  rebuildTableDocket(board);
}

/**
 * All unpaid orders go into one docket, so tbldata holds one entry or none. Two unpaid orders and
 * one that is paid and done give one docket, one settled key and false for isSettled. An order
 * with a refused card is in neither group, yet still keeps the table from counting as settled.
 */
export function rebuildTableDocket(board: Board) {
  const { unpaid, settledKeys, isSettled } = tableOrders(board.data, board.selectedtable);
  board.tbldata = unpaid.length ? [tableBillDocket(unpaid, new Date())] : [];
  board.tableDocketsAPADOrderkeys = settledKeys;
  board.tableDocketsAllPaidAndDone = isSettled;
}

async function answerCall({ db, messages, shopkey }: Board, { tblno }: FloorCell) {
  try {
    await clearTableCall(db, shopkey, tblno);
    messages.toast('Checked table calling', { duration: 2500 });
  } catch (error) {
    tellFailure(messages, "The table's call was not cleared.", error);
  }
}

export function selectTargetTable(board: Board, table: number | string) {
  const cell = findCell(board.gridTables, table);
  if (cell) selectTablecell(board, cell);
}

export function getMergeTableNo({ selectedGridItem: cell }: Board) {
  return cell?.mergeTableNo ? tableLabel({ tblno: cell.mergeTableNo, name: cell.mergeTableName }) : undefined;
}

/**
 * mergedTarget is tested first, so a cell that also has a mergeTableNo reads "Unmerge All".
 */
export function mergeTableLabel({ selectedGridItem: cell }: Board) {
  if (cell?.mergedTarget?.length) return { icon: 'unmerge', label: 'Unmerge All' };
  return cell?.mergeTableNo ? { icon: 'unmerge', label: 'Undo Merge' } : { icon: 'merge', label: 'Merge Table' };
}

/**
 * The order in which totalTableSeg steps through the views. From "simpleview", index 2, (2 + 1) %
 * 3 gives 0 and so "docketsview"; an unknown view has index -1 and also leads to 0.
 */
const views: DocketType[] = ['docketsview', 'combinedview', 'simpleview'];

/** How the selected table's dockets are shown; without a view, the next one. */
export function totalTableSeg(board: Board, view = views[(views.indexOf(board.dockettype) + 1) % views.length]) {
  board.dockettype = view;
  board.contentResetScroll();
  board.storage.save(boardKeys.dockettype, view);
}
