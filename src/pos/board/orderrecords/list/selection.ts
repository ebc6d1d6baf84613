/*
 * Decides which dockets the board's list shows, by writing the choice into fields of the shared
 * board that listedDockets then reads. A bill's limit beats an order type, that beats a table, and
 * the states count last, so a tab must clear the other three before its own states take effect;
 * both tab handlers do this through showStates. Two fields hold a state to go back to:
 * saveSelState while a table or type is chosen, saveSelectedstate while the done filter is in use.
 */
import { OrderState, type PseudoTable } from '#records';
import { whileShown } from '#ui';
import type { Board } from '../../board';
import { PAGE_SIZE } from '../board-state';
import * as events from '../events';
import { boardKeys } from '../board-keys';

const FILTER_NOTICE_MS = 1500;

/**
 * Gives false and changes nothing in edit mode, so a caller can tell a refused choice. The current
 * state is put aside here because clearSelected falls back on it.
 */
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
  // Restores the saved state only where the current one is empty; a state chosen in the meantime
  // stays.
  board.selectedstate ||= board.saveSelState;
}

/** The list starts afresh for another table or cell: its first cards, no bill's limit, no done filter. */
export function resetList(board: Board) {
  board.loadCount = PAGE_SIZE;
  board.payArr = [];
  if (board.donefilterMore) {
    board.donefilterMore = false;
    // With nothing saved the current state stays. The saved one is then dropped, or the next use
    // of the done filter would keep it through its ??=.
    board.selectedstate = board.saveSelectedstate ?? board.selectedstate;
    board.saveSelectedstate = null;
  }
  board.contentResetScroll();
}

/**
 * The states are compared as whole strings, so '1,9' and '9,1' would not count as the same tab.
 */
export const stateTabs = {
  neworder: { label: 'New Order', states: '1,9', state: OrderState.new, icon: 'notifications' },
  preparing: { label: 'Preparing', states: '2', state: OrderState.preparing, icon: 'flame' },
  ready: { label: 'Ready', states: '3', state: OrderState.ready, icon: 'bag-check' },
  done: { label: 'Done', states: '0,-1', state: OrderState.done, icon: 'checkmark-done' },
};
export type StateTab = keyof typeof stateTabs;

function showStates(board: Board, tab: StateTab, states: string) {
  board.loadCount = PAGE_SIZE;
  // A bill's limit goes before every tab, which would then seem dead.
  board.payArr = [];
  board.saveSelectedstate = null;
  board.selectedtableName = '';
  // Must come before the assignment below: clearSelected refills an empty state, which would undo
  // the '' of a second tap in prepayPOStabclick.
  board.clearSelected();
  board.selectedstate = states;
  if (tab === 'neworder') events.newOrdersSeen(board);
}

export function POSONtabClick(board: Board, tab: StateTab) {
  const { states } = stateTabs[tab];
  // Read before showStates, which makes the two equal and would turn every tap into a second one.
  const isSecondTap = board.selectedstate === states;
  showStates(board, tab, states);
  if (isSecondTap && board.POSTYPE === 'table' && !board.splitview) board.scrollToReceipts();
  else board.scrollToFirstDocket();
}

/**
 * A second tap switches the tab off: with '2' selected, tapping "Preparing" leaves ''.
 */
export function prepayPOStabclick(board: Board, tab: StateTab) {
  const { states } = stateTabs[tab];
  showStates(board, tab, board.selectedstate === states ? '' : states);
  board.scrollToFirstDocket();
}

/**
 * From '0,-1', "cancelled" gives '-1' and the same again gives '0,-1'. The state saved first
 * survives changes between the two kinds, because ??= does not overwrite it.
 */
export function selectDoneFilter(board: Board, kind: 'done' | 'cancelled') {
  const states = kind === 'done' ? '0' : '-1';
  board.paidfilter = null;
  board.saveSelectedstate ??= board.selectedstate;
  board.selectedstate = board.selectedstate === states ? stateTabs.done.states : states;
}

/**
 * Goes round from null to 'paid' to 'unpaid' and back to null.
 */
export function selectPayFilter(board: Board) {
  board.selectedstate = stateTabs.done.states;
  board.paidfilter = board.paidfilter === 'unpaid' ? null : board.paidfilter ? 'unpaid' : 'paid';
}

/**
 * Opening merely sets the flag. Closing also drops the pay filter and, through showStates, the
 * saved state, and lands on '0,-1'.
 */
export function toggleDoneFilter(board: Board) {
  board.donefilterMore = !board.donefilterMore;
  if (board.donefilterMore) return;
  board.paidfilter = null;
  showStates(board, 'done', stateTabs.done.states);
}

export function filteringAction(board: Board, store: boolean) {
  board.showOngoingorder = !board.showOngoingorder;
  if (store) board.storage.save(boardKeys.showOngoingorder, board.showOngoingorder);
  const message = board.showOngoingorder ? 'Display ongoing orders only' : 'Display all orders';
  const notice = board.messages.loading(message, { spinner: false, duration: FILTER_NOTICE_MS, backdropDismiss: true });
  whileShown(board.heldInView, 'filter notice', notice);
  board.getdata(board.finalStart);
}

/** The dockets of one bill, one order type, one table or some states: the first of these that is chosen. */
export function listedDockets({ data, tableMatch, payArr, filterType, selectedtable, selectedstate }: Board) {
  if (payArr.length) return tableMatch.transform(data, 'orderinfo.ordernoArr', payArr);
  if (filterType) return tableMatch.transform(data, 'orderinfo.pickup', filterType);
  if (selectedtable) return tableMatch.transform(data, 'detail.tableno', selectedtable);
  // The matches become a set so that the filter below can add stateless orders while keeping the
  // order of data.
  const listed = new Set(tableMatch.transform(data, 'detail.state', selectedstate));
  // An order without a state would otherwise be on no tab at all.
  return data.filter(docket => listed.has(docket) || (docket.detail.state == null && selectedstate === stateTabs.neworder.states));
}
