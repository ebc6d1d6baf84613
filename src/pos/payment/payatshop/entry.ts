import { type Bill, type BillDocket, deepCopy, uuid } from '#records';
import type { PayatshopPage } from './payatshop.page';
import { newSubBill } from './percentages';

/** Makes the bill in work of what another screen has left in `gv`. */
export function enter(page: PayatshopPage) {
  const { gv } = page;
  if (gv.billdata) reopen(page, gv.billdata);
  else begin(page, gv.tbldata ?? []);
  if (!page.tbldata.length) return void page.nav.navigateBack('/orderrecords');

  const { doneAndProcessdone, dineinOnlyCAP } = page.POS_options;
  if (doneAndProcessdone && dineinOnlyCAP && page.docket.orderinfo.pickup !== 'dinein') page.POS_options.doneAndProcessdone = false;
  page.updateCustomserScreen();
  // WIRE(bills): look for the table's saved bill, or the order's unfinished one
}

function reopen(page: PayatshopPage, bill: Bill) {
  const { gv } = page;
  const { orderkeyArr, ordernoArr } = bill;
  page.tbldata = gv.tbldata = deepCopy(bill.tbldata ?? []).map(docket => ({ orderkeyArr, ordernoArr, ...docket }));
  page.splitbill = deepCopy(bill.data);
  page.splitselected = 1;
  page.paidbefore = true;
  page.billKey = gv.billid ?? page.billKey;
  page.billdate = bill.createdDate;
  page.onlinepay = !!bill.onlinepay;
  page.orderkeyArr = orderkeyArr;
  page.preorderno = ordernoArr?.[0];
  page.balanceAccountID = page.tbldata[0]?.orderinfo.piid?.split('##')[2];
  gv.billdata = null;
}

function begin(page: PayatshopPage, dockets: BillDocket[]) {
  page.billKey = uuid();
  page.gv.billid = null;
  // A copy, since the opener's lines are those of its cart or its live orders.
  page.tbldata = deepCopy(dockets);
  if (!dockets.length) return;

  const { orderinfo, detail } = page.docket;
  if (page.POSTYPE === 'prepay' || page.gv.directCheckout) page.preorderno = orderinfo.orderno;
  page.comment = orderinfo.comment;
  page.splitbill = [newSubBill(deepCopy(detail.item), orderinfo.surcharge, page.exemptions)];
  page.splitselected = 1;
}
