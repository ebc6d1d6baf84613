import { inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { rosterModal } from '#backoffice';
import { toolsPopover } from '../../dialogs';
import type { AutoConfirmSwitch } from '../alerts/auto-confirm-switch';
import { BoardPart } from '../board-part';
import type { BoardDay } from '../feed/board-day';
import type { FloorEditing } from '../floor/floor-editing';
import type { SplitView } from '../floor/split-view';
import type { TableNumbers } from '../floor/table-numbers';
import type { Hall } from '../hall/hall';
import type { DayChoice } from '../header/day-choice';
import type { CashDrawer } from './cash-drawer';
import type { Counts } from './counts';
import type { DeviceSwitches } from './device-switches';
import type { OrderCodes } from './order-codes';
import type { PreparingTimes } from './preparing-times';
import type { Surcharges } from './surcharges';

/** The tools menu, and what each of its tools does. The header shows some of them too. */
export class ToolsMenu extends BoardPart {
  private readonly navCtrl = inject(NavController);

  readonly operations = {
    search: () => this.history(),
    prev: () => this.dayChoice.yesterday(),
    next: () => this.dayChoice.tomorrow(),
    calendar: () => this.dayChoice.openDatepicker(),
    refresh: () => this.dayChoice.refresh(),
    splitview: () => this.split.splitviewFunc(),
    opendrawer: () => this.drawer.openCashdrawerFeature(),
    surcharge: () => this.surcharges.surcharge(),
    gridEditmode: () => this.tableSetting(),
    maxtable: () => this.tableSetting(),
    shortno: () => this.device.shortno(),
    booking: () => this.navCtrl.navigateForward('/bookinglist'),
    waitlist: () => this.navCtrl.navigateForward('/queuesetting'),
    roster: () => this.openRoster(),
    preparing_time: () => this.preparing.setPreparingTimeCustomer(),
    preparing_time_quick: () => this.preparing.quickPreparingTimeCustomer(),
    hallMode: () => this.hall.toggleHallMode(),
    awakemode: () => this.device.toggleAwake(),
    filter: () => this.dayChoice.filteringAction(true),
    autoorderconfirm: () => this.autoConfirm.autoorderconfirmAlert(),
    autoorderconfirm_off: () => this.autoConfirm.switchOff('ordermanagement_autoconfirmOFFtoggle'),
    tblorderpwd: () => this.codes.setOrderCode(),
    viewbillmode: () => this.device.toggleCustomerscreen(),
  };

  constructor(
    readonly split: SplitView,
    readonly day: BoardDay,
    readonly dayChoice: DayChoice,
    private readonly editing: FloorEditing,
    private readonly numbers: TableNumbers,
    readonly counts: Counts,
    readonly drawer: CashDrawer,
    readonly surcharges: Surcharges,
    private readonly preparing: PreparingTimes,
    private readonly codes: OrderCodes,
    private readonly device: DeviceSwitches,
    readonly autoConfirm: AutoConfirmSwitch,
    readonly hall: Hall,
  ) {
    super();
  }

  async showmore(event?: Event) {
    const { POSTYPE, showcashdrawer, setTableorderPassword, favTools, preparingTime } = this.shop;
    const inputs = {
      POSTYPE,
      showcashdrawer,
      setTableorderPassword,
      favTools,
      preparingTime,
      shownext: this.day.shownext,
      showOngoingorder: this.day.showOngoingorder,
      splitview: this.split.splitview,
      showSplitview: this.split.showSplitview,
      confirmedBooking: this.counts.confirmedBooking,
      needConfirmBooking: this.counts.needConfirmBooking,
      awakemode: this.device.awakemode,
      hallMode: this.hall.hallMode,
      hallSetting: this.hall.hallSetting,
      autoorderconfirm: !!this.gv.autoorderconfirm,
      viewbillmode: !!this.gv.viewbillmode,
    };
    const { data } = await this.dialogs.open(this.screen.heldInView, toolsPopover, inputs, { event });
    if (data) await this.operations[data.val]();
  }

  /** By what the shop is now: a menu that was opened while it still loaded has the entry of a shop without tables. */
  private tableSetting() {
    if (!this.shop.shopdata) return this.screen.presentToast('The shop has not loaded yet. Please try again.');
    return this.shop.POSTYPE === 'table' ? this.editing.toggleGridEditmode() : this.numbers.tablenumbersetting();
  }

  openRoster() {
    return this.dialogs.open(this.screen.held, rosterModal, { openedByModal: true });
  }

  gotoresult() {
    return this.navCtrl.navigateForward(['/saleresult', { date: this.day.finalStart.toISOString() }]);
  }

  gotoreport() {
    return this.navCtrl.navigateForward('/orderrecords/summary?target=shop');
  }

  history() {
    return this.navCtrl.navigateForward('/orderrecords/history');
  }
}
