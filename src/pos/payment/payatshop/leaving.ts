// The way out without a completed payment: back, with or without saving.
import { unlessSilent } from '#platform';
import { isEqual, moneyText, type SubBill, sumOf } from '#records';
import { BillOutdated, billsOfOrders, cashOutsOf, holdsPayments, keptOf, listsOf, subBillsOf } from '#records/bills';
import { askOnce, rich } from '#ui';
import { dropCashOuts } from '../cash-outs';
import { isTaken } from '../saved-bills';
import type { PayatshopPage } from './payatshop.page';
import { withoutMarks } from './rules/adjust';
import { paymentsBeyond, timesOf } from './rules/merge';
import { paymentsOf } from './rules/restore';
import { dropDraft, savesOnServer } from './saved-bill';
import { hasUnstoredPayments } from './stored-bill';
import { takeBackCashOuts } from './tenders/refunding';

const HISTORY = '/orderrecords/history';

/** Also when the device's own back button has taken the page away: none of it may reach the next bill. */
export function forgetHandover({ gv }: PayatshopPage) {
  Object.assign(gv, { tbldata: null, billid: null, tableDocketsAPADOrderkeys: [], ...(gv.backrouter === HISTORY && { backrouter: '' }) });
}

export async function leave(page: PayatshopPage, keepsDraft = false) {
  const isFromHistory = page.paidbefore && page.gv.backrouter === HISTORY;
  forgetHandover(page);
  if (!keepsDraft) await dropDraft(page);
  if (page.isModal) await page.dialogs.close(page);
  else await page.nav.navigateBack(isFromHistory ? HISTORY : '/orderrecords', { animated: isFromHistory });
}

/** No bill will hold the cash that was taken and given back, so the drawer must not count only its way out. */
function leaveUnplaced(page: PayatshopPage) {
  void takeBackCashOuts(page, page.splitbill);
  return leave(page);
}

export async function goBack(page: PayatshopPage) {
  if (page.onCheckout) return;
  if (page.storedBill) {
    const isKept = !hasUnstoredPayments(page) || (await page.keepPayments()) || (await askToLoseChanges(page));
    return isKept ? leave(page) : undefined;
  }
  if (!page.bill) return leave(page);
  const skipTempbill = page.POS_options.skipTempbill && !savesOnServer(page);
  // Staff are not asked about a placed takeaway: what was paid for it is on the bill again when they come back.
  if (skipTempbill || page.docket.orderinfo.pickup === 'pickup') return page.isNewOrder ? leaveNewOrder(page) : leave(page, !skipTempbill);
  return page.backButtonFunc(isEqual(page.splitbill.map(withoutMarks), page.keptBill.map(withoutMarks)));
}

/** Staff are asked only about money that would be forgotten. Once a payment has been saved, the next "Checkout" finds all of them. */
async function leaveNewOrder(page: PayatshopPage) {
  const isKept = !page.savedBill || (await page.keepPayments()) || (await askToLoseChanges(page));
  if (!isKept) return;
  if (page.savedBill) await leave(page);
  else await (holdsPayments(page.splitbill) ? askToPlace : leaveUnplaced)(page);
}

export async function askBeforeLeaving(page: PayatshopPage, isUnchanged: boolean) {
  if (page.isNewOrder) return isUnchanged && !page.savedBill ? leaveUnplaced(page) : askToPlace(page);
  if (isUnchanged && !holdsPayments(page.splitbill) && !cashOutsOf(page.splitbill).length) return leave(page);
  if (await isPaidElsewhere(page)) return leavePaidElsewhere(page, isUnchanged);
  if (isUnchanged) return leave(page);
  if (savesOnServer(page)) return page.saveTempBill(true);

  const answer = await askOnce(page.held, 'leave', () =>
    page.messages.alert({
      header: 'Save changes',
      subHeader: 'to this device',
      message: 'Would you like to save changes?',
      buttons: ['Just exit', 'Save and exit'],
    }),
  );
  if (answer) await (answer === 'Just exit' ? leave(page) : page.savebill(true));
}

/** Staff are asked to give back what is neither on the other device's bill nor counts for an order that is still unpaid. */
async function leavePaidElsewhere(page: PayatshopPage, isUnchanged: boolean) {
  const billed = await billedElsewhere(page);
  const { savedBill, savedBills } = page;
  // An older one may not name its orders.
  const countsForOthers = !!savedBill?.tbldata[0].orderkeyArr?.length && (await savedBills.isOpen(savedBill));
  const known = [...(billed ?? []), ...(countsForOthers ? page.keptBill : [])];
  // Card payments were saved at once, perhaps a moment after the other device was paid.
  const unbilled = billed || !isUnchanged ? paymentsBeyond(known, page.splitbill) : [];
  const owed = sumOf(
    unbilled.filter(entry => isTaken(entry) && !entry.fullRefunded),
    keptOf,
  );
  if (owed > 0) {
    if (!(await askToGiveBack(page, owed))) return;
    // The board would tell them once more.
    if (savedBill && !countsForOthers) await savedBills.leaveGiftcards(timesOf(savedBill));
  }
  if (billed && cashOutsOf(page.splitbill).length) await dropUnbilledCashOuts(page, known);
  void savedBills.tellTakenOff({ bill: page.splitbill, tbldata: page.tbldata }, page.keptBill);
  await leave(page);
}

/** Nobody would open a saved bill of these orders again. */
async function isPaidElsewhere({ orderHelper, billKey, splitbill, tbldata }: PayatshopPage) {
  const error = await orderHelper.check({ billKey, data: splitbill, tbldata }).catch((failure: unknown) => failure);
  return error instanceof BillOutdated && error.reason === 'paid' && !error.orders.length;
}

/** The other device may have taken over payments from here. Nothing when the server does not answer. */
const billedElsewhere = ({ db, docket }: PayatshopPage): Promise<SubBill[] | undefined> =>
  unlessSilent(db.list(billsOfOrders(docket.detail.shopkey, listsOf(docket).orderkeyArr), { serverOnly: true })).then(
    stored => stored && subBillsOf(stored),
    () => undefined,
  );

/** Cash that was taken and given back here is on no bill, so the drawer must not count only its way out. */
async function dropUnbilledCashOuts({ db, docket, splitbill }: PayatshopPage, known: SubBill[]) {
  try {
    await db.batch(writes => dropCashOuts(writes, docket.detail.shopkey, splitbill, known));
  } catch (error) {
    console.warn('The cash list keeps a refund that is on no bill.', error);
  }
}

function askToGiveBack({ held, messages }: PayatshopPage, owed: number) {
  const message = `This order has already been paid on another device. If the guests have paid twice, please give ${moneyText(owed)} back.`;
  return askOnce(held, 'leave', () => messages.confirm({ header: 'Payment not stored', message, ok: 'Just exit' }));
}

async function askToPlace(page: PayatshopPage) {
  const { held, messages } = page;
  if (paymentsOf(page.splitbill).some(({ type }) => type === 'GiftCard')) {
    const message = rich`Gift card payment history exists.<br />First, cancel the gift card payment history.`;
    return void askOnce(held, 'leave', () => messages.alert({ header: 'Gift Card Payment Exist', message }));
  }
  const answer = await askOnce(held, 'leave', () =>
    messages.alert({
      header: 'Order not completed',
      subHeader: 'Would you like to place order?',
      message: 'This payment record will be lost if you leave without placing order',
      buttons: ['Just exit', 'Order and exit'],
    }),
  );
  if (answer === 'Order and exit') return page.placeorder();
  if (!answer) return;
  await page.clearSavedbill();
  await leaveUnplaced(page);
}

/** The page must not become a trap while the database refuses. */
function askToLoseChanges({ held, messages }: PayatshopPage) {
  const question = { header: 'Changes not saved', message: 'They will be lost if you leave now.', ok: 'Just exit' };
  return askOnce(held, 'leave', () => messages.confirm(question));
}
