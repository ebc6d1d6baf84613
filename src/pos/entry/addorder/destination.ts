import { inject } from '@angular/core';
import { GlobalVarService, OrderDestination } from '#app';
import { paxPopover } from '#ordering/cart';
import type { Docket } from '#pos/orders';
import { findTable, isEqual, type OrderType, orderTypeNames, orderTypeOf, type TableCell, tableNickname, tableNumber } from '#records';
import { orderingCell } from '#records/layout';
import { Dialogs } from '#ui';
import { tablenumberModal } from '..';
import type { EntryScreen } from './entry-screen';
import { type EntryShop, NO_OPENER } from './entry-shop';

const MOST_GUESTS = 100;

const isOrderType = (target: string | number): target is OrderType => target in orderTypeNames;

/** Where the order goes, and for how many guests. */
export class Destination {
  private readonly gv = inject(GlobalVarService);
  private readonly orderDestination = inject(OrderDestination);
  private readonly dialogs = inject(Dialogs);

  /** The placed order that lines are added to or, with `modifying`, whose lines are reworked. */
  order?: Docket;
  modifying = false;
  pickup: OrderType = 'dinein';
  tableno: number | null = null;
  selectedtableName: string | null = null;
  /** In a shop where guests pay first, the number on their table. */
  dineinno: number | null = null;
  pax: number | null = null;
  paxModified = false;
  timerStart = false;
  private opened = this.stand;

  constructor(
    private readonly shop: EntryShop,
    private readonly screen: EntryScreen,
  ) {}

  open() {
    const { order } = this;
    if (order) {
      this.tableno = order.detail.tableno ?? null;
      this.dineinno = tableNumber(order.detail.dineinno);
      this.selectedtableName = order.detail.tableName ?? null;
    }
    this.opened = this.stand;
    this.gv.selectedtable = this.cell;
    this.share();
  }

  private get stand() {
    const { tableno, selectedtableName: tableName, dineinno } = this;
    return { tableno, tableName, dineinno };
  }

  /** Where staff send what they add to an order, if not to its own table, which another waiter may change meanwhile. */
  get elsewhere() {
    return isEqual(this.stand, this.opened) ? undefined : this.stand;
  }

  get title() {
    const { pickup, tableno, selectedtableName, order } = this;
    if (pickup === 'dinein' && tableno)
      return `${this.modifying ? 'Modify order' : 'Add menu to'} ${selectedtableName || `Table. ${tableno}`}`;
    if (!order) return `Add a ${orderTypeNames[pickup]} order`;
    const { detail, orderinfo } = order;
    return `Add menu to ${detail.tableName || (detail.tableno ? `Table. ${detail.tableno}` : (orderTypeNames[orderinfo.pickup] ?? 'Dine-in'))}`;
  }

  /** The head of the cart: "Window", "Table. 5", "Dine-in 12", "Takeaway". */
  get place() {
    if (this.selectedtableName) return this.selectedtableName;
    const type = this.order?.orderinfo.pickup ?? this.pickup;
    const word = type === 'dinein' && this.tableno ? 'Table.' : orderTypeNames[type];
    return `${word} ${(this.shop.POSTYPE === 'prepay' ? this.dineinno : null) ?? this.tableno ?? ''}`.trim();
  }

  /** The docket's place in the day. */
  get numindex() {
    const { parent } = this.shop;
    return this.order?.index ?? (parent === NO_OPENER ? undefined : parent.day.data.length + 1);
  }

  /** The cell whose `autoshortno` counts for this order. A type cell has no number, and goes by the type. */
  private get cell() {
    const { gridTables } = this.shop.parent.floor;
    if (this.tableno !== null) return findTable(gridTables, this.tableno);
    return this.shop.POSTYPE === 'table' ? gridTables.find(cell => cell.tblno === this.pickup) : undefined;
  }

  /** The item detail and the customer's cart read the order's type and table from `gv`. */
  private share() {
    this.orderDestination.choose({ directorder: true, pickup: this.pickup, directorderTable: this.tableno });
  }

  /** With `withType` the order also takes the cell's type. The lines in the cart keep their prices. */
  async dineinNumber(withType = false) {
    if (this.modifying) return this.screen.presentToast('Cannot move the table while modifying order.');
    const { parent, shopdata, POSTYPE } = this.shop;
    const inputs = { gridTables: parent.floor.gridTables, realTables: shopdata.realTables, POSTYPE, addorderOrdertype: withType };
    const { data } = await this.dialogs.open(this.screen.held, tablenumberModal, inputs, { animated: !withType });
    if (data?.item) {
      if (withType) this.pickup = isOrderType(data.item.tblno) ? data.item.tblno : orderTypeOf(data.item.ordertype || 'dinein');
      this.seatAt(data.item);
    } else if (data?.dineinno) {
      this.dineinno = tableNumber(data.dineinno);
      this.selectedtableName = null;
    }
    this.share();
  }

  dineinNumber_free() {
    return this.dineinNumber(true);
  }

  private seatAt(chosen: TableCell) {
    const cell = orderingCell(this.shop.parent.floor.gridTables, chosen);
    const number = tableNumber(cell.tblno);
    if (number === null) this.dineinno = this.tableno = null;
    else if (this.shop.POSTYPE === 'prepay') this.dineinno = number;
    else this.tableno = number;
    this.selectedtableName = number ? tableNickname(cell.name) : null;
    this.gv.selectedtable = cell;
  }

  /** To a table, or to another order type. */
  change(target: OrderType | number) {
    const cell = findTable(this.shop.parent.floor.gridTables, target);
    if (cell) this.seatAt(cell);
    else if (isOrderType(target) && target !== this.pickup) {
      this.pickup = target;
      this.tableno = null;
      this.selectedtableName = orderTypeNames[target];
      this.gv.selectedtable = this.cell;
    }
    this.share();
  }

  adjustNumberPeople(up: boolean) {
    const pax = this.pax ?? 0;
    this.paxModified = true;
    if (up ? pax < MOST_GUESTS : pax > 0) this.pax = pax + (up ? 1 : -1);
  }

  async setpax(event: Event) {
    const { data } = await this.dialogs.open(this.screen.held, paxPopover, {}, { event });
    if (!data) return;
    this.paxModified ||= data.pax !== this.pax;
    this.pax = data.pax || null;
  }

  /** Placing starts one at a table only, and only where staff have chosen a length before. */
  get offersTimer() {
    const { shopdata, parent } = this.shop;
    const { syncTimer, lastValue } = parent.timers?.tableTimerOptions ?? {};
    return !this.order && this.tableno !== null && !!shopdata.testfeature?.tableTimer && !!syncTimer && !!lastValue;
  }

  toggleTimerStart() {
    this.timerStart = !this.timerStart;
    if (this.timerStart) this.screen.presentToast('Timer will be started with placing order.', 2500, 'bottom', 'danger');
  }
}
