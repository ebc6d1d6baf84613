/** What happens on the board, and which of its concerns hear of it. */
import type { DayOrders } from '#pos/orders';
import type { Board } from '../board';
import { resumeEntry } from './entry/launch';

/** Once, when the user and the device's settings are known, just before the feeds open. */
export function created(board: Board) {
  // WIRE(floor): split view for the width, initGridTable

  // WIRE(hall): "hallMode" and "hallSetting" from the device

  void board.shell.screen.keepAwake(board.awakemode);
}

/** The feeds were opened or opened anew, or a new business day has begun. */
export function started(_board: Board) {
  // WIRE(moves): the bookings count
}

/** Each time the board has come into view. What must end when it is left goes into `heldInView`. */
export function shown(board: Board) {
  // WIRE(floor): release the selected table's "checkout" lock, drop a selection without dockets, panel width

  // WIRE(moves): uberLoginPeriodCheck

  resumeEntry(board);
  board.tableDocketsAPADOrderkeys = [];
}

export function left(board: Board) {
  // WIRE(floor): leave the layout's edit mode

  board.heldInView.releaseAll();
}

/** Before each showing and whenever the window changes; `devWidth` and `devHeight` are new. */
export function resized(_board: Board) {
  // WIRE(floor): grid options, deviceWidthFunc, docketCol_control
}

/** The shop's fields are new. */
export function shopChanged(_board: Board) {
  // WIRE(floor): split view, the layout

  // WIRE(tables): tableTimerOptions, getUniqueQRlist

  // WIRE(hall): hallShopCate
}

/** The orders of `finalStart` to `finalEnd` were asked for. */
export function dayOpened(_board: Board) {
  // WIRE(moves): getWaitlist
}

/** `data` is new. An order is in `added` once, however often its day is opened again; unsent ones have `pending`. */
export function ordersChanged(board: Board, { dockets }: DayOrders) {
  board.ordercount = [0, 1, 2, 3].map(state => dockets.filter(docket => (docket.detail.state ?? 1) === state).length);

  // WIRE(floor): fillTable

  // WIRE(moves): for `added`: checkAutoConfirm; sound and create_newordernoti where isWaitingCustomerOrder

  // WIRE(hall): the serving lists
}

/** `tablecalls` or `flexGroups` is new. */
export function tableMarksChanged(_board: Board) {
  // WIRE(floor): the cells' tablecall and flexgroupcat

  // WIRE(hall): tablecalldata
}

/** A table has newly asked for staff or for its bill. */
export function tableCalled(_board: Board) {
  // WIRE(moves): the sound "clientcallsound"
}

/** Staff have gone to the tab of the new orders. */
export function newOrdersSeen(_board: Board) {
  // WIRE(moves): stop the new-order sound
}
