// An order that is paid before it is placed.
import { errorText, serverTime, unlessSilent } from '#platform';
import { deepCopy, orderCounterPath } from '#records';
import { isCounterLine } from '#records/bills';
import { buildStaffOrder, orderNumber } from '#records/sale';
import { askOnce } from '#ui';
import { checkOut, holdsGiftcardsOrVouchers, pay, settleTenders, update } from './completion';
import type { PayatshopPage } from './payatshop.page';
import { save } from './saved-bill';
import { noteStored } from './stored-bill';

/** Once the order is placed, only its bill changes. */
export function placeOrder(page: PayatshopPage, stays: boolean) {
  return checkOut(page, stays, async () => {
    if (page.isNewOrder) return place(page);
    const isStored = await (page.storedBill?.isCompleted ? update(page) : pay(page, false));
    if (isStored) page.previousbillid = null;
    return isStored;
  });
}

async function place(page: PayatshopPage): Promise<boolean> {
  const { gv, docket, newOrderKey: id } = page;
  const orderno = (docket.orderinfo.orderno ||= page.preorderno ||= await nextOrderNumber(page));
  if (!(await settleTenders(page, [id], [orderno]))) return false;

  const orderdata = orderOf(page);
  const bill = { id: page.billKey, data: page.splitbill, tbldata: deepCopy(page.tbldata) };
  try {
    const { shortno } = await page.staffOrders.place({ id, orderdata, bill, useshortno: page.shop.addorder_option?.useshortno });
    if (shortno) docket.orderinfo.shortno = shortno;
  } catch (error) {
    console.warn('The order was not placed.', error);
    if (holdsGiftcardsOrVouchers(page)) await save(page);
    void askOnce(page.held, 'failed', () =>
      page.messages.alert({ message: 'Failed to place order. Please check your internet or try later.' }),
    );
    return false;
  }
  await page.clearSavedbill();
  Object.assign(docket, { orderkey: id, orderkeyArr: [id], ordernoArr: [orderno], stateArr: [orderdata.detail.state] });
  noteStored(page, bill, page.allpaid);
  Object.assign(gv, { directCheckout: false, cart: [], cartcount: 0 });
  void gv.addorderModal?.dismiss();
  return true;
}

function orderOf({ gv, docket: { orderinfo, detail }, shop, pickup, comment, allpaid, POS_options }: PayatshopPage) {
  const { orderno, pax, shortno, refundcount, refundamount, refunded, refundreason } = orderinfo;
  const autoshortno = orderinfo.autoshortno || gv.selectedtable?.autoshortno;
  return buildStaffOrder(
    {
      from: 'payPage',
      entry: { ...detail, item: detail.item.filter(line => !isCounterLine(line)) },
      shop,
      pickup: orderinfo.pickup ?? pickup,
      by: gv.user,
      table: detail.tableno,
      tableName: detail.tableName,
      dineinno: detail.dineinno,
      clearWhenPaid: !!POS_options.doneAndProcessdone,
      info: {
        orderno,
        pax,
        shortno,
        autoshortno,
        comment,
        paid: allpaid ? 'paid' : null,
        refundcount,
        refundamount,
        refunded,
        refundreason,
      },
    },
    new Date(),
  );
}

/** The platform's next number; when that cannot be had, one from the clock like any other order's. */
async function nextOrderNumber({ db, failures, docket }: PayatshopPage): Promise<string> {
  if (db.offline) return orderNumber(new Date());
  const counting = db.transaction(async transaction => {
    const counter = await transaction.get(orderCounterPath);
    if (!counter) throw new Error('The order counter is missing.');
    transaction.update(orderCounterPath, { count: counter.count + 1 });
    return `${counter.orderprefix ?? ''}${counter.count + 1}`;
  });
  const counted = await unlessSilent(counting).catch(error => {
    void failures.record('orderErrorPayAtShop', { shopkey: docket.detail.shopkey, error: errorText(error), createdDate: serverTime() });
  });
  return counted || orderNumber(new Date());
}
