/*
 * Opens the docket history dialog with the board's table, shop data and day range; a shop chosen
 * in the filter replaces the board's own.
 */
import { dockethistoryModal } from '#pos/entry';
import type { Board } from '../../board';

export function openDocketHistory(board: Board) {
  const { selectedtable, selectedtableName, market, shopdata, printStatus } = board;
  return board.dialogs.open(board.heldInView, dockethistoryModal, {
    ...{ parent: board, selectedtable, selectedtableName, market, shopdata, printStatus },
    shopkey: board.shoptofilter || board.shopkey,
    start: board.finalStart,
    end: board.finalEnd,
  });
}
