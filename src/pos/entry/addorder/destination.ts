// Where the order goes, and for how many guests.
import { paxPopover } from '#ordering/cart';
import { findTable, type OrderType, orderTypeNames, orderTypeOf, type TableCell, tableNickname, tableNumber } from '#records';
import { orderingCell } from '#records/layout';
import { tablenumberModal } from '..';
import type { AddorderPage } from './addorder.page';

const MOST_GUESTS = 100;

const isOrderType = (target: string | number): target is OrderType => target in orderTypeNames;

/** The item detail and the customer's cart read the order's type and table from `gv`. */
export function shareDestination({ gv, pickup, tableno }: AddorderPage) {
  gv.pickup = pickup;
  gv.directorderTable = tableno;
  gv.directorderTableName = gv.directorderTableType = null;
}

/** The cell whose `autoshortno` counts for this order. A type cell has no number, and goes by the type. */
export function cellOf({ parent, tableno, pickup, POSTYPE }: AddorderPage) {
  if (tableno !== null) return findTable(parent.floor.gridTables, tableno);
  return POSTYPE === 'table' ? parent.floor.gridTables.find(cell => cell.tblno === pickup) : undefined;
}

/** With `withType` the order also takes the cell's type. The lines in the cart keep their prices. */
export async function pickTable(page: AddorderPage, withType: boolean) {
  if (page.modifying) return page.presentToast('Cannot move the table while modifying order.');
  const inputs = {
    gridTables: page.parent.floor.gridTables,
    realTables: page.shopdata.realTables,
    POSTYPE: page.POSTYPE,
    addorderOrdertype: withType,
  };
  const { data } = await page.dialogs.open(page.held, tablenumberModal, inputs, { animated: !withType });
  if (data?.item) {
    if (withType) page.pickup = isOrderType(data.item.tblno) ? data.item.tblno : orderTypeOf(data.item.ordertype || 'dinein');
    seatAt(page, data.item);
  } else if (data?.dineinno) {
    page.dineinno = tableNumber(data.dineinno);
    page.selectedtableName = null;
  }
  shareDestination(page);
}

function seatAt(page: AddorderPage, chosen: TableCell) {
  const cell = orderingCell(page.parent.floor.gridTables, chosen);
  const number = tableNumber(cell.tblno);
  if (number === null) page.dineinno = page.tableno = null;
  else if (page.POSTYPE === 'prepay') page.dineinno = number;
  else page.tableno = number;
  page.selectedtableName = number ? tableNickname(cell.name) : null;
  page.gv.selectedtable = cell;
}

export function switchOrderType(page: AddorderPage, target: OrderType | number) {
  const cell = findTable(page.parent.floor.gridTables, target);
  if (cell) seatAt(page, cell);
  else if (isOrderType(target) && target !== page.pickup) {
    page.pickup = target;
    page.tableno = null;
    page.selectedtableName = orderTypeNames[target];
    page.gv.selectedtable = cellOf(page);
  }
  shareDestination(page);
  page.changeCartPrice();
}

export function adjustNumberPeople(page: AddorderPage, up: boolean) {
  const pax = page.pax ?? 0;
  page.paxModified = true;
  if (up ? pax < MOST_GUESTS : pax > 0) page.pax = pax + (up ? 1 : -1);
}

export async function setpax(page: AddorderPage, event: Event) {
  const { data } = await page.dialogs.open(page.held, paxPopover, {}, { event });
  if (!data) return;
  page.paxModified ||= data.pax !== page.pax;
  page.pax = data.pax || null;
}

/** Placing starts one at a table only, and only where staff have chosen a length before. */
export function offersTimer({ shopdata, parent, order, tableno }: AddorderPage) {
  const { syncTimer, lastValue } = parent.timers?.tableTimerOptions ?? {};
  return !order && tableno !== null && !!shopdata.testfeature?.tableTimer && !!syncTimer && !!lastValue;
}

export function toggleTimerStart(page: AddorderPage) {
  page.timerStart = !page.timerStart;
  if (page.timerStart) page.presentToast('Timer will be started with placing order.', 2500, 'bottom', 'danger');
}
