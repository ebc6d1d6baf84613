import type { Board } from '../../board';
import { toolsPopover } from '../../more/opening';
import type { BoardTool } from '../../more/tool-rows';
import { switchOff } from '../alerts/auto-confirm';
import { toggleAwake, toggleHallMode } from './device-switches';

const tools: Record<BoardTool, (board: Board) => unknown> = {
  search: board => board.history(),
  prev: board => board.yesterday(),
  next: board => board.tomorrow(),
  calendar: board => board.openDatepicker(),
  refresh: refreshScreen,
  splitview: board => board.splitviewFunc(),
  opendrawer: board => board.openCashdrawerFeature(),
  surcharge: board => board.surcharge(),
  gridEditmode: board => board.toggleGridEditmode(),
  maxtable: board => board.tablenumbersetting(),
  shortno: board => board.shortno(),
  booking: board => board.navCtrl.navigateForward('/bookinglist'),
  waitlist: board => board.navCtrl.navigateForward('/queuesetting'),
  roster: board => board.openRoster(),
  preparing_time: board => board.setPreparingTimeCustomer(),
  preparing_time_quick: board => board.quickPreparingTimeCustomer(),
  hallMode: toggleHallMode,
  awakemode: toggleAwake,
  filter: board => board.filteringAction(true),
  autoorderconfirm: board => board.autoorderconfirmAlert(),
  autoorderconfirm_off: board => switchOff(board, 'ordermanagement_autoconfirmOFFtoggle'),
  tblorderpwd: board => board.setOrderCode(),
  viewbillmode: board => board.toggleCustomerscreen(),
};

export async function showmore(board: Board, event?: Event) {
  const { gv, POSTYPE, shownext, showcashdrawer, splitview, showSplitview, confirmedBooking, needConfirmBooking } = board;
  const { awakemode, hallMode, hallSetting, showOngoingorder, setTableorderPassword, favTools, preparingTime } = board;
  const inputs = {
    ...{ POSTYPE, shownext, showcashdrawer, splitview, showSplitview, confirmedBooking, needConfirmBooking },
    ...{ awakemode, hallMode, hallSetting, showOngoingorder, setTableorderPassword, favTools, preparingTime },
    autoorderconfirm: !!gv.autoorderconfirm,
    viewbillmode: !!gv.viewbillmode,
  };
  const { data } = await board.dialogs.open(board.heldInView, toolsPopover, inputs, { event });
  if (data) await tools[data.val](board);
}

function refreshScreen(board: Board) {
  board.beforeShow();
  board.start();
  board.presentToast('Refreshed Screen');
}
