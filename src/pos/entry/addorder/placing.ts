// The three ways in which the cart leaves the screen: as a new order, to the pay page, or into an order that exists.
import { Timestamp } from '#platform';
import {
  type BillDocket,
  type CartEntry,
  countsGuestsByTable,
  docIn,
  guestsCounted,
  LineState,
  type OrderLine,
  OrderState,
  tableTimersPath,
} from '#records';
import { adding, LineChangeRefused, type LineEdit, reworking } from '#records/line-changes';
import { storedLine } from '#records/lines';
import { buildStaffOrder, type OrderDraft } from '#records/sale';
import { tellFailure, tellIfQueued } from '#ui';
import type { AddorderPage } from './addorder.page';
import { entryKeys, type MainAction, setAside } from './opening';

const entryOf = ({ gv, surcharge }: AddorderPage): CartEntry => ({ ...gv.cart[0], surcharge, pricedFor: undefined });

const mayPlace = (page: AddorderPage) => !page.onCheckout && page.cartcount() > 0;

const changesTableGuests = (page: AddorderPage) =>
  page.paxModified && countsGuestsByTable(page.shopdata, page.parent.timers?.tableTimerOptions);

function orderOf(page: AddorderPage): OrderDraft {
  const { gv, shopdata: shop, pickup, tableno: table, selectedtableName: tableName, dineinno, comment, pax } = page;
  const autoshortno = gv.selectedtable?.autoshortno;
  const info = {
    comment,
    pax: pax || null,
    shortno: page.takenum ? page.shortno : null,
    autoshortno,
    orderno: page.sentDocket?.orderinfo.orderno,
  };
  return buildStaffOrder({ from: 'entry', entry: entryOf(page), shop, pickup, by: gv.user, table, tableName, dineinno, info }, new Date());
}

function printOnce(page: AddorderPage, order: OrderDraft) {
  page.staffOrders.printIfTaken(order, page.shopdata, page.sentDocket?.detail.item);
  page.sentDocket = order;
}

/** The guest has gone without paying, but the kitchen has the order on paper. */
export function recallDocket({ sentDocket: sent, staffOrders, shopdata }: AddorderPage) {
  if (sent) staffOrders.printIfTaken({ ...sent, detail: { ...sent.detail, item: [] } }, shopdata, sent.detail.item);
}

/** Staff go on at once. The order is stored, or kept by the device until it can be; only a refusal is told. */
export async function checkout(page: AddorderPage) {
  if (!mayPlace(page)) return;
  page.onCheckout = true;
  const { tableno, timerStart, pax, useshortno } = page;
  const orderdata = orderOf(page);
  const id = page.db.newId();
  // On a dead line the board may be shown, or the app end, before the order's answer.
  const noted = page.savedBills.notePlaced(page.shopkey, orderdata.orderinfo.orderno, id);
  const placed = page.staffOrders.place({ id, orderdata, useshortno });
  printOnce(page, orderdata);
  page.sentDocket = undefined;
  page.gv.refreshhomerequire = true;
  if (tableno !== null && pax && changesTableGuests(page)) void seatGuests(page, tableno);
  void page.close({ tableno, timerStart });

  try {
    tellIfQueued(page.messages, (await placed).outcome);
  } catch (error) {
    console.warn('The order was refused.', error);
    void noted.then(undo => undo());
    const refused = `Order #${orderdata.orderinfo.orderno} was not stored. Please enter it again.`;
    page.messages.toast(refused, { color: 'danger', duration: 0, button: 'OK' });
  }
}

/** The cart as the pay page takes it. That page places the order, with its bill. */
export function docketOf(page: AddorderPage, { orderinfo, detail }: OrderDraft): BillDocket {
  return {
    orderinfo: { ...orderinfo, orderdate: Timestamp.now() },
    detail: {
      ...detail,
      dineinno: page.dineinno,
      state: page.shopdata.POS_options?.skipprocess ? OrderState.done : detail.state,
    },
    totalamount: orderinfo.ordertotal,
    calcedtotal: orderinfo.ordertotal,
    timenow: new Date(),
  };
}

export async function prepayNeworder(page: AddorderPage) {
  const { gv } = page;
  if (!page.hasTill) {
    gv.directCheckout = false;
    return page.presentToast('POS features are locked.');
  }
  if (!mayPlace(page)) return;
  page.onCheckout = true;
  const order = orderOf(page);
  const docket = docketOf(page, order);
  gv.tbldata = [docket];
  gv.billdata = gv.billid = null;
  printOnce(page, order);
  if (docket.detail.tableno && changesTableGuests(page)) void seatGuests(page, docket.detail.tableno);

  const opened = await page.nav.navigateForward('/orderrecords/payatshop', { animated: false }).catch(() => false);
  if (opened && gv.addorderModal) setAside(gv.addorderModal);
  page.onCheckout = false;
}

async function seatGuests({ db, shopkey, messages, pax }: AddorderPage, tableno: number) {
  try {
    await db.merge(docIn(tableTimersPath(shopkey), tableno), guestsCounted(pax, new Date()));
  } catch (error) {
    tellFailure(messages, 'The number of guests was not saved.', error);
  }
}

/** The screen stays until the lines are in the order: it may have been paid or cancelled on another device meanwhile. */
export async function placemenu(page: AddorderPage) {
  const { order, gv } = page;
  if (!order || !mayPlace(page)) return;
  page.onCheckout = true;
  const lines = page.lines.map(line => storedLine({ ...line, modified: undefined }));
  const skipped = gv.skipStatusCategory.split(',').flatMap(name => name.trim() || []);
  try {
    const { outcome } = await page.orderLines.change(order.orderkey, {
      place: { tableno: page.tableno, tableName: page.selectedtableName, dineinno: page.dineinno },
      lines: editOf(page, lines),
      stateOf: line => (skipped.includes(line.category ?? '') ? LineState.served : undefined),
    });
    tellIfQueued(page.messages, outcome);
    gv.refreshhomerequire = true;
    await page.close();
  } catch (error) {
    page.onCheckout = false;
    if (error instanceof LineChangeRefused) page.presentToast(error.message, 5000, 'bottom', 'danger');
    else tellFailure(page.messages, 'The order was not changed.', error);
  }
}

function editOf({ modifying, opened }: AddorderPage, lines: OrderLine[]): LineEdit {
  if (!modifying) return adding(lines.map(line => ({ ...line, modified: true })));
  return reworking(opened, lines);
}

export function changeMainButton(page: AddorderPage, action: MainAction) {
  if (action === page.mainActionButton) void page.storage.remove(entryKeys.mainAction);
  else page.storage.save(entryKeys.mainAction, (page.mainActionButton = action));
}
