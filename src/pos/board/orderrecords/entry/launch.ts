import { addorderModal, bringBack, entryKeys, type Errand } from '#pos/entry';
import type { Docket } from '#pos/orders';
import { countsGuestsByTable, type OrderType, orderTypeNames, orderTypeOf, tableNickname, tableNumber } from '#records';
import { orderingCell } from '#records/layout';
import { askOnce } from '#ui';
import { askPasscode } from '#ui/passcode';
import type { Board } from '../../board';
import { PAGE_SIZE } from '../board-state';

const selectedType = ({ selectedtable }: Board) =>
  selectedtable && selectedtable in orderTypeNames ? (selectedtable as OrderType) : undefined;

/** `type` is for a shop that has no floor to select it on. */
export async function addOrder(board: Board, type = selectedType(board)) {
  const selected = board.selectedGridItem;
  const cell = selected && orderingCell(board.gridTables, selected);
  const tableno = tableNumber(cell?.tblno);
  const errand: Errand = {
    pickup: type ?? orderTypeOf(cell?.ordertype || 'dinein'),
    tableno,
    selectedtableName: tableno !== null ? tableNickname(cell?.name) : type ? board.selectedtableName : null,
    pax: guestsAt(board, tableno),
    splitview: board.splitview,
  };
  board.newordernoti_blocker = true;
  const { data, aborted } = await launch(board, errand);
  if (aborted === 'duplicate') return;
  // The pay page may lie above the board by now.
  board.newordernoti_blocker = board.router.url.includes('/payatshop');

  const { lastValue } = board.tableTimerOptions;
  if (data?.timerStart && lastValue) await board.setTableTimer(lastValue, data.tableno ?? null);
}

function guestsAt(board: Board, tableno: number | null) {
  if (tableno === null) return null;
  const counted = countsGuestsByTable(board.shopdata ?? {}, board.tableTimerOptions) && board.getTablePax(tableno);
  return counted || (board.addorder_option?.useCustomerNo ? board.getDocketPax(tableno) : null);
}

export async function addOrderPrepay(board: Board, type: string) {
  board.loadCount = PAGE_SIZE;
  await launch(board, { pickup: type === 'pickup' ? 'pickup' : 'dinein' });
}

export async function additionalMenu(board: Board, { orderkey }: Docket, modifying = false) {
  const order = board.dockets.get(orderkey);
  const splitview = board.POSTYPE === 'table' ? board.splitview : null;
  if (order) await launch(board, { order, modifying, pickup: selectedType(board) ?? 'dinein', splitview });
}

export async function additionalMenu_modify(board: Board, order: Docket) {
  const isLocked = board.addorder_option?.lockdocket === 'password' && board.gv.user?.shopowner === 'staff';
  const ask = () => askPasscode(board.messages, { header: 'Enter Password', code: board.authdata.codes?.password_manage });
  if (!isLocked || (await askOnce(board.heldInView, 'modify password', ask))) await additionalMenu(board, order, true);
}

/** Order entry is held as long as the board lives, because it waits out of view while its order is paid. */
async function launch(board: Board, errand: Errand) {
  const { gv, shopkey } = board;
  const viewmode = await board.storage.get(entryKeys.viewmode);
  gv.directorder = true;
  return board.dialogs.open(board.held, addorderModal, { ...errand, parent: board, shopkey, viewmode });
}

/** Back from the pay page, the order that was not paid is on the screen again as staff left it. */
export function resumeEntry({ gv, dialogs, held }: Board) {
  if (!gv.addorderModal?.classList.contains('hidetemp')) return;
  if (gv.cart.length) bringBack(gv.addorderModal);
  else dialogs.dismiss(held, addorderModal);
}
