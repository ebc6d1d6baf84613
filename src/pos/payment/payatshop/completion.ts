// Storing a payment: gift cards and vouchers first, which may refuse; then the bill with its orders.
import type { WriteOutcome } from '#platform';
import { deepCopy, orderPath, OrderState } from '#records';
import { BillOutdated, holdsPayments, listsOf, type Payment, releaseFields } from '#records/bills';
import { askOnce, rich, tellFailure, whileShown } from '#ui';
import { droppedCashOuts } from '../cash-outs';
import { GiftcardReturned } from '../charged-giftcards';
import { leave } from './leaving';
import type { PayatshopPage } from './payatshop.page';
import { paymentsOf } from './rules/restore';
import { catchUp, dropBilled, findBilled, followTable, rebuild, renewDocket, save, saveUnfinished, takeRefunds } from './saved-bill';
import { amend, hasUnstoredPayments, noteStored, takeInOthers } from './stored-bill';
import { dropReturned } from './tenders/settling';

export async function complete(page: PayatshopPage, clears: boolean, stays: boolean) {
  const isOpen = !page.storedBill?.isCompleted;
  const isCooking = !!page.docket.stateArr?.includes(OrderState.preparing);
  if (page.POS_options.finaliseCheckout && isOpen && isCooking && !page.clearDocketAnswered) return page.showClearDocketAlert();
  await checkOut(page, stays, () => (isOpen || page.previousbillid ? pay(page, clears) : update(page)));
}

export async function askToClearDocket(page: PayatshopPage) {
  const question = {
    header: 'Clear The Docket',
    message: rich`There are still dockets in preparing.<br />Would you like to clear the table?`,
  };
  if (!(await askOnce(page.held, 'clear docket', () => page.messages.confirm(question)))) return;
  page.clearDocketAnswered = true;
  await page.done(!!page.POS_options.finaliseCheckout);
}

/** In a shop that stores a bill as soon as it is paid, and for "Done & Back" when that has not happened. */
export function completeByItself(page: PayatshopPage, stays: boolean) {
  if (page.isNewOrder) return page.placeorder(stays);
  const { doneAndProcessdone, finaliseCheckout } = page.POS_options;
  return page.done(page.POSTYPE !== 'prepay' && !!(doneAndProcessdone || finaliseCheckout), stays);
}

export async function doneAndBack(page: PayatshopPage) {
  if (!page.storedBill?.isCompleted || hasUnstoredPayments(page) || page.previousbillid) return completeByItself(page, false);
  if (!page.onCheckout) await leave(page);
}

/** Runs one way of storing at a time, and leaves the page when it has worked. */
export async function checkOut(page: PayatshopPage, stays: boolean, store: () => Promise<boolean>) {
  if (page.onCheckout) return;
  page.onCheckout = true;
  if (page.gv.autoBackWhenAllPaid) page.showLoadingOnBack();
  const isStored = await page.writes.take('bill', store).finally(() => page.held.release('completing'));
  // The button stays busy while the page slides away.
  if (isStored && (!stays || page.gv.autoBackWhenAllPaid)) await leave(page);
  else page.onCheckout = false;
}

export function showCompleting(page: PayatshopPage) {
  whileShown(page.held, 'completing', page.messages.loading('Completing...', { duration: 8000 }));
}

/** Money has moved: the stored bill learns of it, and an unfinished one is saved, so that it outlives a crash. */
export function keepPayments(page: PayatshopPage) {
  const store = () => (!page.storedBill ? saveUnfinished(page) : page.refundGiftcardArr.length ? update(page) : amend(page));
  return page.writes.take('bill', async () => {
    const isKept = await store();
    // Staff who have only changed how a bill was paid need not complete it once more.
    if (isKept && page.isOwedAgain && page.allpaid) await pay(page, false);
    return isKept;
  });
}

/** The bill is saved first, so that after a crash nothing is charged that no bill knows of. */
export async function settleTenders(page: PayatshopPage, orderkeyArr: string[], ordernoArr: string[]): Promise<boolean> {
  const isSaved = !page.storedBill && holdsGiftcardsOrVouchers(page) && (await save(page));
  const isSettled = await page.giftcardPay(orderkeyArr, ordernoArr);
  if (isSaved && !isSettled) await saveUnfinished(page);
  return isSettled;
}

export const holdsGiftcardsOrVouchers = (page: PayatshopPage) =>
  paymentsOf(page.splitbill).some(({ type }) => type === 'GiftCard' || type === 'Voucher');

/** For a bill whose orders are paid already. */
export async function update(page: PayatshopPage) {
  const { orderkeyArr, ordernoArr } = listsOf(page.docket);
  return (await settleTenders(page, orderkeyArr, ordernoArr)) && amend(page);
}

export async function pay(page: PayatshopPage, clears: boolean): Promise<boolean> {
  await followTable(page);
  catchUp(page);
  const takeOff = await findBilled(page);
  takeOff?.();
  if (takeOff || (await takeInOthers(page))) return false;
  const { orderkeyArr, ordernoArr } = listsOf(page.docket);
  const { billKey, orderHelper } = page;
  let outcome: WriteOutcome;
  const now = (): Payment => ({
    ...{ billKey, clears, data: page.splitbill, tbldata: deepCopy(page.tbldata) },
    ...{
      before: page.storedBill,
      absorbs: page.absorbedBills,
      drops: droppedCashOuts(page.docket.detail.shopkey, page.storedBill?.data, page.splitbill),
    },
    ...{ saved: page.savedBill?.bill, savedTime: page.savedBill?.saveddate.time },
    // Paid in another way, it stays a sale of its own day.
    ...(page.isOwedAgain && { paidAt: page.billdate }),
  });
  try {
    if (holdsGiftcardsOrVouchers(page)) await orderHelper.check(now());
    if (!page.allpaid || !(await settleTenders(page, orderkeyArr, ordernoArr))) return false;
    const payment = now();
    outcome = await orderHelper.storePayment(payment);
    noteStored(page, payment, true);
  } catch (error) {
    if (error instanceof GiftcardReturned) {
      dropReturned(page, error);
      if (!page.storedBill) await saveUnfinished(page);
      else if (!page.storedBill.isCompleted) await amend(page);
    } else if (error instanceof BillOutdated) await catchUpWithOrders(page, error);
    else await keepRefused(page, error);
    return false;
  }
  page.previousbillid = null;
  page.isOwedAgain = false;
  page.absorbedBills = [];
  await dropBilled(page, outcome);
  releaseTable(page);
  return true;
}

/** In a shop that keeps paid dockets on their table, they go with the table's last bill. */
function releaseTable({ gv, db, docket: { detail }, paidbefore }: PayatshopPage) {
  if (paidbefore) return;
  const released = { ...releaseFields(detail), 'detail.processdone': true };
  for (const orderkey of gv.autoRemovePaidDocketWhenDone ? [] : gv.tableDocketsAPADOrderkeys)
    db.update(orderPath(orderkey), released).catch(error => console.warn('A paid docket stays on its table.', error));
}

async function keepRefused(page: PayatshopPage, error: unknown) {
  if (!page.storedBill) await save(page);
  tellFailure(page.messages, 'The payment was not stored.', error);
}

/** The bill is made anew of the orders that can still be paid, and keeps what was tendered. */
async function catchUpWithOrders(page: PayatshopPage, { orders, message }: BillOutdated) {
  if (orders.length) {
    const { orderinfo, detail } = page.docket;
    renewDocket(page, orders);
    takeRefunds(page, orderinfo);
    rebuild(page, { lines: detail.item, bills: page.splitbill });
    page.switchBill(0);
    if (!page.storedBill) await save(page);
  }
  const advice = orders.length
    ? 'The bill has been brought up to date. Please check it before you complete it.'
    : holdsPayments(page.splitbill)
      ? 'Nothing was stored here. If the guests have paid twice, please give this payment back.'
      : 'Nothing was stored here.';
  void askOnce(page.held, 'outdated', () => page.messages.alert({ header: 'Payment not stored', message: `${message} ${advice}` }));
}

/** For this bill only. */
export function toggleClearing({ POS_options, shop, gv }: PayatshopPage) {
  const own = shop.POS_options;
  const mode = !own?.doneAndProcessdone && own?.finaliseCheckout && !gv.directCheckout ? 'finaliseCheckout' : 'doneAndProcessdone';
  POS_options[mode] = !POS_options[mode];
}
