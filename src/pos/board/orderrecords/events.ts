/** What happens on the board, and which of its concerns hear of it. */
import { paxPopover } from '#ordering/cart';
import { dockethistoryModal, tablenumberModal, tableTimerOptionModal } from '#pos/entry';
import type { DayOrders } from '#pos/orders';
import { datepickerModal } from '#ui/datepicker';
import type { Board } from '../board';
import { toolsPopover } from '../more/opening';
import { newordernotiModal } from '../newordernoti/opening';
import { preparingtimeModal } from '../preparingtime/opening';
import { announce, takeStraightOrders } from './alerts/new-orders';
import { followWaitlistStar } from './tools/counts';
import { resumeEntry } from './entry/launch';
import { markCallsAndBuffets } from './floor/cells';
import { backFromCheckout } from './floor/checkout';
import { leaveEditMode } from './floor/editing';
import { deviceWidthFunc, fitToWindow, restorePanelwidth } from './floor/split-view';
import * as hall from './hall/feed';
import { chargeLeftovers } from './moves/moves';
import { followLinks, markMerges } from './tables/qr-links';
import { loadTimerOptions } from './tables/timers';

/** A dialog that has not been fetched does not open without a network. Order entry and the hall fetch their own. */
const neededOffline = [
  newordernotiModal,
  preparingtimeModal,
  toolsPopover,
  tablenumberModal,
  paxPopover,
  dockethistoryModal,
  tableTimerOptionModal,
  datepickerModal,
];

/** Once, when the user and the device's settings are known, just before the feeds open. */
export function created(board: Board) {
  deviceWidthFunc(board);
  for (const dialog of neededOffline) dialog.load().catch(() => undefined);
  void loadTimerOptions(board);
  void board.staffOrders.resume();

  void board.shell.screen.keepAwake(board.awakemode);
}

/** The feeds were opened or opened anew, or a new business day has begun. */
export function started(board: Board) {
  board.getbooking();
}

/** Each time the board has come into view. What must end when it is left goes into `heldInView`. */
export function shown(board: Board) {
  backFromCheckout(board);
  void restorePanelwidth(board);

  board.uberLoginPeriodCheck = board.uberLoginCheck();

  resumeEntry(board);
  void board.unplacedOrders.offer(board.heldInView, board.shopkey);
  void board.overtakenBills.settle(board.shopkey);
  void board.savedBills.deliver(board.shopkey);
  void board.latePayments.settle(board.shopkey);
}

export function left(board: Board) {
  leaveEditMode(board);
  if (board.selectmode) board.clearSelectMode();

  board.heldInView.releaseAll();
}

/** Before each showing and whenever the window changes; `devWidth` and `devHeight` are new. */
export function resized(board: Board) {
  fitToWindow(board);
}

/** The shop's fields are new. */
export function shopChanged(board: Board) {
  deviceWidthFunc(board);
  board.initGridTable();

  board.uberLoginPeriodCheck = board.uberLoginCheck();
  followWaitlistStar(board);

  void board.getTableTimer();
  if (board.POS_options?.uQRcontrol && !board.held.has('table links')) followLinks(board);
  markMerges(board);

  board.delistCatRenew();
}

/** The orders of `finalStart` to `finalEnd` were asked for. */
export function dayOpened(board: Board) {
  board.getWaitlist();
}

/** `data` is new. An order is in `added` once, however often its day is opened again; unsent ones have `pending`. */
export function ordersChanged(board: Board, orders: DayOrders) {
  const { dockets, added } = orders;
  board.ordercount = [0, 1, 2, 3].map(state => dockets.filter(docket => (docket.detail.state ?? 1) === state).length);

  board.fillTable();

  announce(board, added);
  takeStraightOrders(board, orders);
  chargeLeftovers(board, orders);

  hall.takeOrders(board);
}

/** `tablecalls` or `flexGroups` is new. */
export function tableMarksChanged(board: Board) {
  markCallsAndBuffets(board);

  hall.listCalls(board);
}

/** A table has newly asked for staff or for its bill. */
export function tableCalled(board: Board) {
  board.alarm.ringCall();
}

/** Staff have gone to the tab of the new orders. */
export function newOrdersSeen(board: Board) {
  board.alarm.newOrdersSeen();
}
