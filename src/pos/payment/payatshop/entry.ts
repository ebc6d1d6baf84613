import { Platform } from '@ionic/angular/platform';
import { divideitemPopover } from '#pos/entry/divideitem';
import { type Bill, type BillDocket, deepCopy, uuid } from '#records';
import { withPaidCheck } from '#records/bills';
import { leave } from './leaving';
import type { PayatshopPage } from './payatshop.page';
import { newSubBill } from './percentages';
import { loadFromServer } from './saved-bill';
import { dividePopover } from './small-dialogs';
import { followStoredBill } from './stored-bill';
import { giftcardPayModal, paycardModal, voucherPayModal } from './tenders/dialogs';
import { loadUnfinished } from './unfinished-bill';

/** Between these widths, in px, the device's own choice of layout holds. */
const SPLIT_VIEW = { from: 1000, always: 1400 };

/** Makes the bill in work of what another screen has left in `gv`. */
export function enter(page: PayatshopPage) {
  const { gv } = page;
  if (gv.billdata) reopen(page, gv.billdata);
  else begin(page, gv.tbldata ?? []);
  if (!page.tbldata.length || !page.splitbill.length) {
    // An older bill may lack them. Whoever came from the history goes on there.
    if (page.paidbefore) page.presentToast('This bill has no details to show.');
    page.splitbill = [];
    return void leave(page);
  }

  const { doneAndProcessdone, dineinOnlyCAP } = page.POS_options;
  if (doneAndProcessdone && dineinOnlyCAP && page.docket.orderinfo.pickup !== 'dinein') page.POS_options.doneAndProcessdone = false;
  const countsPlates = !page.paidbefore && page.POS_options.autoCountPlates && page.docket.orderinfo.pickup === 'pickup';
  if (countsPlates) page.autoCountPlates();
  page.updateCustomserScreen();
  void page.recoverCardPayments(loadEarlier(page));
}

/** Brings back whatever has been paid on these orders already. */
async function loadEarlier(page: PayatshopPage) {
  page.keptBill = page.splitbill;
  if (page.paidbefore) return followStoredBill(page);
  await page.loadbill();
  await loadFromServer(page);
  await loadUnfinished(page);
}

function reopen(page: PayatshopPage, bill: Bill) {
  const { gv } = page;
  const { orderkeyArr, ordernoArr, stateArr } = bill;
  page.tbldata = gv.tbldata = deepCopy(bill.tbldata ?? []).map(docket => ({ orderkeyArr, ordernoArr, stateArr, ...docket }));
  page.splitbill = deepCopy(bill.data ?? []).map(part => (part.paydone === undefined ? withPaidCheck(part) : part));
  page.splitselected = 1;
  page.paidbefore = true;
  page.billKey = gv.billid ?? page.billKey;
  page.billdate = bill.createdDate;
  page.onlinepay = !!bill.onlinepay;
  page.orderkeyArr = orderkeyArr;
  page.preorderno = ordernoArr?.[0];
  page.balanceAccountID = page.tbldata[0]?.orderinfo.piid?.split('##')[2];
  gv.billdata = gv.billshop = null;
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
  page.platePanelOpened = page.plateitemList.length > 0 && detail.item.some(line => line.selectedPlate);
}

export async function followWidth(page: PayatshopPage) {
  const platform = page.injector.get(Platform);
  let chosen = false;
  const measure = () => (page.splitview = platform.width() > SPLIT_VIEW.always || (chosen && platform.width() >= SPLIT_VIEW.from));
  page.held.open('resize', () => platform.resize.subscribe(measure));
  chosen = (await page.storage.get('splitview')) === true;
  measure();
}

/** A bill must still be split and paid when the network has gone before the first checkout. */
export function fetchDialogsAhead() {
  for (const dialog of [dividePopover, divideitemPopover, paycardModal, giftcardPayModal, voucherPayModal])
    dialog.load().catch(() => undefined);
}
