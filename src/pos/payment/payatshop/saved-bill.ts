// A bill that is left before it is completed, and comes back when its orders are opened again.
import { type Doc, type Freshness, keepWatchingDoc, unlessSilent, within, type WriteOutcome } from '#platform';
import { docketOf, tableBillDocket } from '#pos/orders';
import {
  deepCopy,
  isCurrentBill,
  isEqual,
  isSameTable,
  type Order,
  type OrderInfo,
  type PaidEntry,
  roundToCent,
  type SubBill,
  sumOf,
  type TempBill,
  tempBillPath,
} from '#records';
import { BillOutdated, billsOfOrders, holdsPayments, listsOf, subBillsOf, withPaidCheck } from '#records/bills';
import { askOnce, tellFailure, whileShown } from '#ui';
import { dateText } from '#ui/date-text';
import { changedElsewhere } from '../bill-order-helper';
import { goesWithDocket, isOfDocket, isResetOf, savedNow } from '../saved-bills';
import type { PayatshopPage } from './payatshop.page';
import { isChargedFee, newSubBill } from './percentages';
import { withChangeDue } from './rules/cash';
import { asOrdered } from './rules/counter-lines';
import { nameOf, timesOf } from './rules/merge';
import { NO_REFUNDS } from './rules/refund';
import {
  type EarlierBill,
  haveSamePayments,
  paymentsOf,
  restoredBill,
  restoredLines,
  tenderedBeyond,
  withPaymentsOf,
} from './rules/restore';
import { haveSameParts } from './rules/split';
import { hasUnstoredPayments, noteChange } from './stored-bill';

const SLOW_SAVE_MS = 1500;
const SLOW_READ_MS = 400;
/** The page waits no longer for what other tills have done. On a dead line, the device's own copy answers after two seconds. */
const SERVER_PATIENCE_MS = 3000;

const tableOf = ({ docket, isNewOrder }: PayatshopPage) =>
  (!isNewOrder && docket.orderinfo.pickup === 'dinein' && docket.detail.tableno) || null;

/** The table that the bill is saved under. Any other bill is saved on the device, under its order. */
const savingTable = (page: PayatshopPage) =>
  page.staysOnServer || (page.POSTYPE === 'table' && !page.POS_options.skipTempbill) ? tableOf(page) : null;

export const savesOnServer = (page: PayatshopPage) =>
  (page.staysOnServer || page.POS_options.tempbilllocation === 'server') && savingTable(page) !== null;

/** What was waiting for a connection comes back from the server, or from what the database remembers of it. */
async function keptOnDevice({ db, savedBills, docket }: PayatshopPage) {
  const entries = await savedBills.onDevice(docket.detail.shopkey);
  if (!entries.some(saved => saved.unsentOf)) return entries;
  if (!db.offline) await unlessSilent(savedBills.deliver(docket.detail.shopkey));
  const delivered = await savedBills.onDevice(docket.detail.shopkey);
  // A draft that is new by now is this page's own.
  return [...entries.filter(saved => saved.draftOf), ...delivered.filter(saved => !saved.draftOf && !saved.unsentOf)];
}

/** The latest, with those of other orders: staff may have opened a table's orders one by one. */
function joinedOrders(entries: TempBill[]): TempBill | undefined {
  return entries.reduceRight<TempBill | undefined>((later, saved) => {
    if (!later) return saved;
    const [docket, own] = [later.tbldata[0], saved.tbldata[0]];
    if (isOfDocket(saved, docket)) return later;
    const [orders, ownOrders] = [listsOf(docket), listsOf(own)];
    const { refundcount, refundreason } = (docket.orderinfo.refundcount ? docket : own).orderinfo;
    const joined = {
      ...docket,
      // What was refunded of both is added up on the page.
      orderinfo: { ...docket.orderinfo, refundcount, refundreason },
      orderkeyArr: [...orders.orderkeyArr, ...ownOrders.orderkeyArr],
      ordernoArr: [...orders.ordernoArr, ...ownOrders.ordernoArr],
      detail: { ...docket.detail, item: [...docket.detail.item, ...own.detail.item] },
    };
    return { ...later, holds: [...timesOf(later), ...timesOf(saved)], tbldata: [joined], bill: [...later.bill, ...saved.bill] };
  }, undefined);
}

/** The shop may have kept its bills there when this one was saved. */
export async function loadFromServer(page: PayatshopPage) {
  const { held, savedBills, docket } = page;
  const table = tableOf(page);
  if (!table) return;
  const showLoading = () => whileShown(held, 'reading', page.messages.loading('Loading Bill', { duration: 8000 }));
  // Nobody should take the whole sum while a line that has just died is waited for. In other shops there is hardly ever one to find.
  if (savesOnServer(page)) held.after('slow saved bill', SLOW_READ_MS, showLoading);
  // The device may remember one that has gone into the bill of some of its orders. Its payments would count once more.
  // `followBilled` takes them off too, but seconds later, and until then staff could ask the guests for the wrong sum.
  const reading = within(SERVER_PATIENCE_MS, savedBills.onServer(docket.detail.shopkey, table)).catch(() => undefined);
  const saved = await held.latest('saved bill now', reading);
  held.release('slow saved bill', 'reading');
  if (!savesOnServer(page) && saved && isOfDocket(saved, docket)) {
    page.staysOnServer = true;
    leaveToServer(page);
  }
  if (savesOnServer(page)) page.loadTempBill();
}

/** The server has yet to learn of the payments that this device has brought back. */
const leaveToServer = (page: PayatshopPage) => (page.keptBill = page.keptBill.map(bill => ({ ...bill, paid: undefined })));

export async function loadFromDevice(page: PayatshopPage) {
  const table = savesOnServer(page) ? null : savingTable(page);
  const entries = await page.held.latest('device bill', keptOnDevice(page));
  const draft = entries.findLast(saved => saved.draftOf && isOfDocket(saved, page.docket));
  if (draft) resume(page, draft);

  const ofTable = entries.find(saved => isSameTable(saved.tableno, table));
  page.tableHasOtherBill = !!ofTable && !isOfDocket(ofTable, page.docket);
  const saved = joinedOrders(
    entries.filter(saved => !saved.draftOf && (saved === ofTable ? isOfDocket : goesWithDocket)(saved, page.docket)),
  );
  if (saved && !isApplied(page, saved)) {
    page.applyBillChanges(saved);
    if (savesOnServer(page)) leaveToServer(page);
  } else if (draft) page.checkpaid();
}

const isApplied = (page: PayatshopPage, saved: TempBill) => timesOf(page.savedBill).includes(saved.saveddate.time);

/** Puts the page back as it was when the app ended. What has been saved since is then applied as on any open page. */
function resume(page: PayatshopPage, draft: TempBill) {
  const { bill, saveddate } = draft.draftOf!;
  noteChange(page, bill);
  takeUpSaved(page, draft);
  page.keptBill = bill;
  page.savedBill = saveddate && { ...draft, saveddate };
  page.hasDraft = true;
  page.presentToast('The payments that were taken earlier are on the bill again.', 4000);
}

/** A tender is on the device's disk from the moment it is taken, so that it outlives the app. A stored bill learns of it at once. */
export function keepTenders(page: PayatshopPage) {
  const { storedBill, splitbill, keptBill, savedBill } = page;
  if (storedBill) {
    const isTendered = paymentsOf(tenderedBeyond(storedBill.data, splitbill)).some(entry => !entry.refunded);
    if (isTendered && !page.onCheckout) void page.keepPayments();
  } else if (haveSamePayments(splitbill, keptBill)) void dropDraft(page);
  else if (listsOf(page.docket).ordernoArr.length) {
    page.hasDraft = true;
    page.savedBills
      .keepOnDevice({ ...entryOf(page, null), draftOf: { bill: keptBill, saveddate: savedBill?.saveddate } })
      .catch(error => console.warn('The payment is known to this page only.', error));
  }
}

export async function dropDraft(page: PayatshopPage) {
  if (!page.hasDraft) return;
  page.hasDraft = false;
  await page.savedBills.dropDraft(page.docket);
}

export function followServerCopy(page: PayatshopPage) {
  const path = tempBillPath(page.docket.detail.shopkey, savingTable(page)!);
  const notice = (saved: TempBill | undefined) => {
    const counts = !!saved && isCurrentBill(saved, Date.now());
    if (counts && !isOfDocket(saved, page.docket)) return void noticeOther(page, saved);
    page.held.release('other bill');
    page.tableHasOtherBill = false;
    // What waits there from before may have been reset by now.
    page.savedElsewhere = isResetOf(saved, page.savedBill?.saveddate.time) || (counts && !isApplied(page, saved)) ? saved : undefined;
    if (page.savedElsewhere) whenFree(page, 'catch up', () => catchUp(page));
  };
  const next = (saved: TempBill | undefined, { fromCache }: Freshness) => {
    notice(saved);
    if (!fromCache || page.db.offline) followBilled(page, saved);
  };
  page.held.open('server bill', () => keepWatchingDoc(page.db, path, { next }));
}

/** One that a till has saved after another was paid for everything does not keep the next guests' bill from its place. */
async function noticeOther(page: PayatshopPage, other: TempBill) {
  if (!page.held.has('other bill')) page.tableHasOtherBill = true;
  page.tableHasOtherBill = await page.held.latest('other bill', page.savedBills.isOpen(other));
}

/** The sub-bill that a card is paying must stay where it is until the terminal has answered, and one that has changed until it is stored. */
export const isBusy = (page: PayatshopPage) => page.cardPayClicked || page.onCheckout || page.saving_tempbill || hasUnstoredPayments(page);

export function whenFree(page: PayatshopPage, name: string, action: () => void) {
  page.held.release(name);
  if (isBusy(page)) page.held.after(name, 500, () => whenFree(page, name, action));
  else action();
}

/** Takes in what another till has saved, or that it has reset the saved bill. */
export function catchUp(page: PayatshopPage) {
  const saved = page.savedElsewhere;
  page.savedElsewhere = undefined;
  if (saved?.saveddate) page.applyBillChanges(saved);
  else if (saved && !page.storedBill) takeOffSaved(page, page.keptBill);
}

/**
 * What was saved for all orders may be on the bill of some of them by now, or have been saved again for those only. It would count once
 * more for the others: the answer takes it off this page. When every order here is paid, there is none, and "Done" says so. Never fails.
 */
export async function findBilled(page: PayatshopPage, saved?: TempBill) {
  const { db, docket, savedBill, billKey, splitbill: data, tbldata } = page;
  if (!savedBill || page.storedBill) return undefined;
  const query = billsOfOrders(docket.detail.shopkey, listsOf(savedBill.tbldata[0]).orderkeyArr);
  const bills = await within(SERVER_PATIENCE_MS, db.currentList(query)).catch(() => []);
  const isKept = !!saved && isOfDocket(saved, docket);
  const others = [...subBillsOf(bills.filter(({ id }) => id !== billKey)), ...((!isKept && saved?.bill) || [])];
  const names = paymentsOf(others).map(nameOf);
  // A voucher, or a tip that was typed in, may look like one that was taken here since: only those that were saved come off.
  const known = [...paymentsOf(page.keptBill), ...paymentsOf(data).filter(entry => entry.payResponse ?? entry.paidLogId)];
  const billed = known.filter(entry => names.includes(nameOf(entry)));
  if (!billed.length) return undefined;
  const outdated: unknown = await page.orderHelper.check({ billKey, data, tbldata }).catch((error: unknown) => error);
  const orders = outdated instanceof BillOutdated ? outdated.orders : undefined;
  if (orders?.length === 0) return undefined;
  return () => {
    if (orders) renewDocket(page, orders);
    takeRefunds(page, docket.orderinfo);
    takeOffSaved(page, [{ ...data[0], paid: billed }], isKept ? savedBill : undefined);
    // Without a connection it was this till.
    if (!db.offline) page.presentToast(changedElsewhere(listsOf(page.docket).ordernoArr), 5000);
  };
}

function followBilled(page: PayatshopPage, saved?: TempBill) {
  whenFree(page, 'billed', async () => {
    const takeOff = await page.held.latest('billed', findBilled(page, saved));
    if (isBusy(page)) followBilled(page, saved);
    else if (!page.storedBill) takeOff?.();
  });
}

/** Takes back what the counter did to the docket, and gives a bill of it that nobody has worked on. */
export function billAsOrdered(page: PayatshopPage) {
  const { orderinfo, detail } = page.docket;
  detail.item = asOrdered(detail.item);
  return newSubBill(detail.item, orderinfo.surcharge, page.exemptions);
}

/** Without what came and went with the payments. */
const totalsAsAdjusted = (bills: SubBill[]) =>
  bills.map(bill => {
    const fees = bill.adjusttotal?.filter(adjust => isChargedFee(bill, adjust));
    return roundToCent(bill.total + (bill.refundedFromTotal ?? 0) - sumOf(fees, fee => fee.amount));
  });

const haveSameTotals = (one: SubBill[], other: SubBill[]) => isEqual(totalsAsAdjusted(one), totalsAsAdjusted(other));

/** Nothing is left of the saved bill, but what has been tendered or refunded here since stays. */
function takeOffSaved(page: PayatshopPage, known: SubBill[], savedBill?: TempBill) {
  if (!haveSameTotals(page.splitbill, page.keptBill)) askToRepeat(page);
  const bills = [billAsOrdered(page)];
  const { orderinfo, detail } = page.docket;
  takeUp(page, { lines: detail.item, bills }, known);
  if (orderinfo.refundcount && !paymentsOf(page.splitbill).some(entry => entry.refunded)) Object.assign(orderinfo, NO_REFUNDS);
  page.savedBill = savedBill;
  page.checkpaid();
}

/** A discount or split that was made here and not stored has gone. */
export const askToRepeat = (page: PayatshopPage) =>
  page.presentToast('Another device has changed this bill. Please make your last discount or split again.', 5000);

export function applySaved(page: PayatshopPage, saved: TempBill) {
  if (page.storedBill || !saved.bill?.length) return;
  // What was refunded or reversed here would come back as paid.
  if (paymentsOf(tenderedBeyond(page.splitbill, page.keptBill)).length)
    return page.presentToast('This bill was also saved on another device. Please check its payments there.', 5000);
  const { splitbill: before, keptBill } = page;
  noteChange(page, saved.bill);
  takeUpSaved(page, saved);
  if (!haveSameTotals(before, keptBill) && !haveSameTotals(before, page.splitbill)) askToRepeat(page);
  page.savedBill = saved;
  page.checkpaid();
}

function takeUpSaved(page: PayatshopPage, saved: TempBill) {
  const [docket] = saved.tbldata;
  takeUp(page, { lines: docket.detail.item, bills: saved.bill }, page.keptBill);
  takeRefunds(page, docket.orderinfo);
  if (saved.unplaced) [page.billKey, page.newOrderKey] = [saved.unplaced.billKey, saved.unplaced.orderkey];
}

/** Puts an earlier bill in place of the one in work, and onto it the tenders here that are not among the `known`. */
export function takeUp(page: PayatshopPage, earlier: EarlierBill, known: SubBill[]) {
  // A payment may have been brought back both here and there, and refunded there. Only a tip that was typed in has nothing to be known by.
  const names = paymentsOf(earlier.bills).map(nameOf);
  const isThere = (entry: PaidEntry) => (entry.payResponse || !entry.tip) && names.includes(nameOf(entry));
  const { splitbill: before, splitselected } = page;
  const onBoth = before.map(bill => ({ ...bill, paid: bill.paid?.filter(isThere) }));
  const tendered = tenderedBeyond([...known, ...onBoth], before);
  rebuild(page, earlier);
  page.keptBill = page.splitbill;
  const isSplitAsBefore = haveSameParts(before, page.splitbill);
  const open = Math.max(
    page.splitbill.findIndex(bill => !bill.paydone),
    0,
  );
  for (const [at, part] of page.splitbill.entries()) {
    const own = isSplitAsBefore ? [tendered[at]] : at === open ? tendered : [];
    if (!paymentsOf(own).length) continue;
    const bill = withPaidCheck(withPaymentsOf(own, part));
    const due = withChangeDue(bill);
    page.setBill(at, due);
    if (due !== bill) page.opencashdrawer();
  }
  // Cash that is being entered stays: emptied under the cashier's hand, "Pay Cash" would book the exact amount and show no change. So does
  // the guest who is paying, also when another till was paid for that part: it would be booked on the next guest's.
  page.leaveModes();
  page.splitselected = isSplitAsBefore ? splitselected : open + 1;
  page.updateCustomserScreen();
}

/** Makes the docket of its orders as they are now, oldest first. */
export function renewDocket(page: PayatshopPage, orders: Doc<Order>[]) {
  const { orderkeyArr, indexArr } = page.docket;
  const indexOf = (id: string) => indexArr?.[orderkeyArr?.indexOf(id) ?? 0];
  page.tbldata = [tableBillDocket(orders.map(({ id, data }) => docketOf(id, data, indexOf(id))).reverse(), new Date())];
}

/** A docket that was made anew of its orders may lack them. */
export function takeRefunds({ docket }: PayatshopPage, { refundcount, refundamount, refunded, refundreason }: OrderInfo) {
  if (refundcount !== undefined) Object.assign(docket.orderinfo, { refundcount, refundamount, refunded, refundreason });
}

/** Fits the sub-bills to the lines that the docket has now. */
export function rebuild(page: PayatshopPage, earlier: EarlierBill) {
  const ordered = deepCopy(page.docket);
  page.docket.detail.item = restoredLines(earlier, ordered);
  page.splitbill = restoredBill(earlier, ordered, page.exemptions);
  page.splitselected = 1;
}

function entryOf(page: PayatshopPage, tableno: TempBill['tableno']): TempBill {
  const { tbldata, splitbill, isNewOrder, billKey, newOrderKey, savedBill } = page;
  return deepCopy({
    saveddate: savedNow(),
    holds: timesOf(savedBill),
    tbldata,
    tableno,
    bill: splitbill,
    plateCounting: false,
    ...(isNewOrder && { unplaced: { billKey, orderkey: newOrderKey } }),
  });
}

/** The guests may have been moved since "Check Out". */
export async function followTable(page: PayatshopPage) {
  const { docket, savedBills } = page;
  const seat = savingTable(page) && (await savedBills.movedTo(docket));
  if (!seat) return;
  docket.detail.tableno = seat.tableno;
  docket.orderinfo.pickup = seat.pickup;
  const table = savingTable(page);
  const other = table && (await savedBills.find(docket.detail.shopkey, table));
  page.tableHasOtherBill = !!other && !isOfDocket(other, docket) && (await savedBills.isOpen(other));
  if (savesOnServer(page)) followServerCopy(page);
  else page.held.release('server bill');
}

/** Says whether the bill is kept now; staff are told when it is not. */
export async function save(page: PayatshopPage): Promise<boolean> {
  await followTable(page);
  catchUp(page);
  const { splitbill, keptBill, savedBill: before } = page;
  // The table's place may be taken by the payments of its other orders.
  const tableno = page.tableHasOtherBill ? null : savingTable(page);
  const entry = entryOf(page, tableno);
  // Before the write, so that its echo is not taken for another till's.
  page.savedBill = entry;
  page.saving_tempbill = true;
  page.held.after('slow save', SLOW_SAVE_MS, () =>
    whileShown(page.held, 'saving', page.messages.loading('Saving Bill', { backdropDismiss: true })),
  );
  try {
    if (tableno && savesOnServer(page)) {
      const ofTable = { ...entry, tableno, plateitemList: page.plateitemList };
      await page.savedBills.keepOnServer(ofTable, before, keptBill);
    } else await page.savedBills.keepOnDevice(entry);
    page.keptBill = splitbill;
    keepTenders(page);
    return true;
  } catch (error) {
    page.savedBill = before;
    tellFailure(page.messages, 'The bill was not saved.', error);
    return false;
  } finally {
    page.saving_tempbill = false;
    page.held.release('slow save', 'saving');
  }
}

/** As `save`, but a table's entry is written over only when staff agree. */
export async function saveOnDevice(page: PayatshopPage): Promise<boolean> {
  const table = savingTable(page);
  const question = { header: 'Paid data exist', message: 'Do you want to overwrite?', ok: 'Yes' };
  const isTaken = table && (await page.savedBills.find(page.docket.detail.shopkey, table));
  if (isTaken && !(await askOnce(page.held, 'overwrite', () => page.messages.confirm(question)))) return false;
  page.tableHasOtherBill = false;
  return save(page);
}

/** After a payment or a refund: an unplaced order that holds no money any more is not worth coming back to. */
export const saveUnfinished = (page: PayatshopPage) =>
  page.isNewOrder && !holdsPayments(page.splitbill) ? dropSaved(page).then(() => true) : save(page);

export async function dropSaved(page: PayatshopPage) {
  const { docket, savedBills, savedBill } = page;
  const { shopkey, tableno } = docket.detail;
  // Other guests may be sitting there by now, with a saved bill of their own. And one that this page does not know may hold payments.
  const isTables = savedBill && tableno && !page.paidbefore && !page.tableHasOtherBill && !page.isNewOrder;
  // What was taken up for an order that another till was then paid for is on this page too.
  const dropping = [savedBills.dropOf(docket, timesOf(savedBill))];
  if (isTables && savesOnServer(page)) savedBills.discard({ ...entryOf(page, tableno), tableno }, savedBill);
  else if (isTables) dropping.push(savedBills.drop(shopkey, tableno));
  page.savedBill = page.savedElsewhere = undefined;
  page.keptBill = page.splitbill;
  await Promise.all(dropping);
}

/** The stored bill holds what was saved. Another till may have saved more, so the server's copy goes when the payment has arrived. */
export async function dropBilled(page: PayatshopPage, outcome: WriteOutcome) {
  if (!savesOnServer(page) || page.paidbefore) return page.clearSavedbill();
  const { bill, saveddate } = page.savedBill ?? {};
  page.savedBill = page.savedElsewhere = undefined;
  page.keptBill = page.splitbill;
  await page.savedBills.dropOf(page.docket);
  if (outcome === 'stored') void page.savedBills.close(page.docket, bill, saveddate?.time);
}

export async function askToDiscard(page: PayatshopPage) {
  const question = {
    header: 'Remove Saved Bill',
    subHeader: dateText(page.savedBill?.saveddate.time, 'h:mm a, E d/MMM/yyyy'),
    message: 'Would you like to discard progressed payment?',
    ok: 'Yes, Discard',
  };
  if (await askOnce(page.held, 'discard', () => page.messages.confirm(question))) page.resetFunc();
}
