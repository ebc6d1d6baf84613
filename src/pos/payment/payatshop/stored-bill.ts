// A bill that is in the database already: opened again, completed by itself, or placed half paid.
import { deleteField, keepWatchingDoc } from '#platform';
import { ordersOfDay } from '#pos/orders';
import { type Bill, billPath, businessDay, type Changes, deepCopy, type Order, orderPath, OrderState, type SubBill } from '#records';
import { type BillContent, listsOf, refundFields, withPaidCheck } from '#records/bills';
import { tellFailure } from '#ui';
import { changedElsewhere } from '../bill-order-helper';
import type { PayatshopPage } from './payatshop.page';
import { type MergedBill, mergedBill, nameWithChange } from './rules/merge';
import { haveSamePayments, paymentsOf } from './rules/restore';

const UNPAID: Changes<Order> = {
  'orderinfo.paid': null,
  'orderinfo.paydate': deleteField(),
  'orderinfo.billKey': deleteField(),
  'orderinfo.groupbill': deleteField(),
  'orderinfo.orderkeyArr': deleteField(),
  'orderinfo.ordernoArr': deleteField(),
  'orderinfo.stateArr': deleteField(),
  'detail.processdone': null,
};

/** An older order does not name its bill. */
const isPaidBy = ({ orderinfo, detail }: Order, billKey: string) =>
  orderinfo.paid === 'paid' && (orderinfo.billKey ?? billKey) === billKey && detail.state !== OrderState.cancelled;

/** Once something is owed on it again, it is to be completed again too. */
export function noteStored(page: PayatshopPage, { data, tbldata }: BillContent, isCompleted: boolean) {
  const isPaid = page.onlinepay || data.every(part => part.paydone);
  page.storedBill = { data, tbldata: deepCopy(tbldata), isCompleted: isCompleted && isPaid };
}

/** Money has been taken or given back that the stored bill does not know of. A bill that was only reset has none. */
export function hasUnstoredPayments({ storedBill, splitbill, previousbillid }: PayatshopPage) {
  return !!storedBill && !haveSamePayments(splitbill, storedBill.data) && (!previousbillid || paymentsOf(splitbill).length > 0);
}

/** A refund on another till shows here at once, so that nothing is given back twice. */
export function followStoredBill(page: PayatshopPage) {
  noteStored(page, { data: page.splitbill, tbldata: page.tbldata }, true);
  const next = (bill: Bill | undefined, { pending }: { pending: boolean }) => {
    const { storedBill, splitbill } = page;
    const isBusy = page.onCheckout || page.saving_tempbill || page.previousbillid || hasUnstoredPayments(page);
    if (!bill?.data?.length || pending || isBusy || haveSamePayments(bill.data, splitbill)) return;
    show(page, bill);
    noteStored(page, { data: page.splitbill, tbldata: page.tbldata }, !!storedBill?.isCompleted);
  };
  page.held.open('stored bill', () => keepWatchingDoc(page.db, billPath(page.billKey), { next }));
}

/** Whether another till had changed the bill. Both changes are then on the page, for staff to look at before they complete it. */
export async function takeInOthers(page: PayatshopPage): Promise<boolean> {
  const { storedBill, absorbedBills, billKey, splitbill, db } = page;
  if (!storedBill || absorbedBills.length) return false;
  const stored = await db.current(billPath(billKey)).catch(() => undefined);
  const isNews = !!stored && [storedBill.data, splitbill].every(known => !haveSamePayments(stored.data, known));
  if (isNews) await amend(page);
  return isNews;
}

/** Writes the sub-bills as they are now, and the refunds to the orders. Staff are told when it answers false. */
export async function amend(page: PayatshopPage): Promise<boolean> {
  const { orderHelper, billKey, absorbedBills: absorbs } = page;
  const before = page.storedBill!;
  const own: BillContent = { data: page.splitbill, tbldata: deepCopy(page.tbldata) };
  const [docket] = own.tbldata;
  const refunds = refundFields(docket.orderinfo, before.tbldata[0].orderinfo);
  // An unfinished bill may have grown by what the table has ordered since.
  const isAnew = !!page.previousbillid || (!before.isCompleted && !page.paidbefore);

  page.saving_tempbill = true;
  try {
    const merged = await orderHelper.amendBill({ ...own, billKey, before, absorbs, isAnew }, late =>
      takeIn(page, own, late, before.isCompleted),
    );
    page.absorbedBills = [];
    // An earlier change, made offline, may have been merged with another till's meanwhile.
    noteStored(page, mergedBill(before, own, page.storedBill!), before.isCompleted);
    if (merged) takeIn(page, own, merged, before.isCompleted);
    else await orderHelper.updateEachOrderPayInfo(page, listsOf(docket).orderkeyArr, refunds);
    if (before.isCompleted && !page.storedBill!.isCompleted) {
      page.isOwedAgain = true;
      await reopenOrders(page);
    }
    return true;
  } catch (error) {
    page.storedBill = before;
    tellFailure(page.messages, 'The bill was not saved.', error);
    return false;
  } finally {
    page.saving_tempbill = false;
  }
}

/** Money is due again for the orders that the bill had paid. They are back on the board, and at their table unless others sit there by now. */
async function reopenOrders({ db, docket, shop, billKey }: PayatshopPage) {
  const { orderkeyArr } = listsOf(docket);
  const day = businessDay(new Date(), shop.resettime);
  const isFree = async (table: number) => {
    const atTable = db.currentList(ordersOfDay({ shopkey: docket.detail.shopkey, day, ongoingOnly: true, table }));
    return (await atTable.catch(() => [])).every(({ id }) => orderkeyArr.includes(id));
  };
  const reopen = async (orderkey: string) => {
    const order = await db.current(orderPath(orderkey)).catch(() => undefined);
    if (!order || !isPaidBy(order, billKey)) return;
    const { tableno, tablenowas } = order.detail;
    const returns = order.orderinfo.pickup === 'dinein' && !tableno && tablenowas && (await isFree(tablenowas));
    await db.update(orderPath(orderkey), { ...UNPAID, ...(returns && { 'detail.tableno': tablenowas, 'detail.tablenowas': null }) });
  };
  await Promise.all(orderkeyArr.map(reopen));
}

/** Shows the bill as it was merged with another till's, and keeps what has been done here since `own`. */
function takeIn(page: PayatshopPage, own: BillContent, merged: MergedBill, wasCompleted: boolean) {
  if ([own.data, page.splitbill].some(known => haveSamePayments(merged.data, known))) return;
  show(page, mergedBill(own, { data: page.splitbill, tbldata: page.tbldata }, merged));
  noteStored(page, merged, wasCompleted);
  if (!merged.unbooked.length) page.presentToast(changedElsewhere(listsOf(page.docket).ordernoArr), 5000);
}

/** What this page does not know yet was paid at another till, or earlier, and its change given. To be called before the stored bill is taken up. */
export function noteChange(page: PayatshopPage, stored: SubBill[]) {
  const known = paymentsOf(page.splitbill).map(nameWithChange);
  page.changeGiven.push(
    ...paymentsOf(stored)
      .map(nameWithChange)
      .filter(name => !known.includes(name)),
  );
}

function show(page: PayatshopPage, { data, tbldata }: BillContent) {
  noteChange(page, data);
  page.splitbill = data.map(withPaidCheck);
  page.splitselected = Math.min(page.splitselected, data.length);
  Object.assign(page.docket, deepCopy(tbldata[0]));
}
