// What sends the guests' orders, and prints them. It is fetched behind the attract screen.
import { OrderChecks, StaffOrders } from '#ordering/cart/checkout';
import type { OrderLine } from '#records';
import { cartEntryOf } from '#records/lines';
import { buildStaffOrder, type OrderDraft } from '#records/sale';
import type { ClienttabletPage } from './clienttablet.page';

/** Sends the orders that were on their way when the tablet was last closed. */
export const resume = ({ injector }: ClienttabletPage) => injector.get(StaffOrders).resume();

/** Nothing when one of the shop's rules stands against the order; the guests have been told which. */
export async function place(page: ClienttabletPage, lines: OrderLine[]) {
  const [checks, staffOrders] = [page.injector.get(OrderChecks), page.injector.get(StaffOrders)];
  const shop = page.shop();
  const orderdata = orderOf(page, lines);
  if (!(await checks.meetsRules(orderdata.detail, page.tableno || null, shop.cart_option))) return undefined;
  const { outcome } = await staffOrders.place({ orderdata });
  staffOrders.printIfTaken(orderdata, shop);
  return outcome;
}

function orderOf(page: ClienttabletPage, item: OrderLine[]): OrderDraft {
  const { gv, shopkey, tableno: table, name, comment } = page;
  const shopdata = page.shop();
  const pickup = page.pickup();
  // An order that arrives late begins as new, so that staff notice it.
  const isLate = gv.networkState?.connected === false && pickup !== 'delivery';
  const shop = isLate ? { POS_options: { displayProcess: shopdata.POS_options?.displayProcess } } : shopdata;
  const entry = { ...cartEntryOf({ shopkey, shopdata }), item };
  const tableName = gv.directorderTableName ? String(gv.directorderTableName) : null;
  const info = { comment, pax: page.tableTimer?.pax || null };
  return buildStaffOrder({ from: 'tablet', entry, shop, pickup, by: { name, contact: '', uid: null }, table, tableName, info }, new Date());
}
