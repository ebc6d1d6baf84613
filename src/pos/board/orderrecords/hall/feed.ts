/** The lists that a board in hall mode keeps for the hall screen. */
import { fetchHallScreen, hallscreenModal } from '#kitchen';
import { isEqual } from '#records';
import { hallTablesOf } from '#records/layout';
import type { Board } from '../../board';
import { callRows, HallLists, type HallScope } from './rows';
import { hallCategories } from './setting';

/** By then the hall screen has slid over the board. */
const COVERED_AFTER_MS = 300;

/** After a change of the mode, the setting, or the shop's floor or categories. What this brings into the list does not ring. */
export function delistCatRenew(board: Board) {
  const { priorityCat, delistCat, hallOrdertype, hallTableSet } = board.hallSetting;
  const scope: HallScope = {
    priorityCat,
    delistCat: [...priorityCat, ...delistCat],
    hallOrdertype,
    hallTableSet: hallTablesOf(board.savedGridTables, hallTableSet),
  };
  if (!isEqual(scope, board.hallLists.scope)) board.hallLists = new HallLists(scope);
  board.hallShopCate = hallCategories(board.orderedCategories, board.hallSetting);
  if (board.hallMode) fetchHallScreen();
  listOrders(board);
  listCalls(board);
}

export function takeOrders(board: Board) {
  const lasthalllength = board.halldata.length;
  listOrders(board);
  if (board.halldata.length > lasthalllength && board.hallSetting.notiSound !== false) board.alarm.ringCall();
}

function listOrders(board: Board) {
  Object.assign(board, board.hallLists.of(board.hallMode ? board.data.toReversed() : []));
}

export function listCalls(board: Board) {
  board.tablecalldata = callRows(board.hallMode ? board.tablecalls : [], board.savedGridTables);
}

export async function openHallScreen(board: Board) {
  const { dialogs, heldInView } = board;
  if (dialogs.isOpen(heldInView, hallscreenModal)) return;
  // The hall screen shows no date, so nobody would notice that it lists another day.
  if (!board.isToday) board.start();
  heldInView.after('covered', COVERED_AFTER_MS, () => (board.hidecontent = true));
  await dialogs.open(heldInView, hallscreenModal, { parent: board });
  heldInView.release('covered');
  board.hidecontent = false;
}
