import { inject } from '@angular/core';
import { Database, type Freshness, type Held, keepWatchingDoc, unlessSilent, within } from '#platform';
import { isCurrentBill, isEqual, isSameTable, roundToCent, type SubBill, sumOf, type TempBill, tempBillPath } from '#records';
import { BillOutdated, billsOfOrders, listsOf, subBillsOf } from '#records/bills';
import { isChargedFee, NO_REFUNDS, paymentsOf, tenderedBeyond } from '#records/tenders';
import { Messages, whileShown } from '#ui';
import { BillOrderHelper, changedElsewhere } from '../bill-order-helper';
import { goesWithDocket, isOfDocket, isResetOf, SavedBills } from '../saved-bills';
import type { Books } from './books';
import type { Rebuilding } from './rebuilding';
import { nameOf, timesOf } from './rules/merge';
import type { Sale } from './sale';
import type { Till } from './till';

const SLOW_READ_MS = 400;
/** The page waits no longer for what other tills have done. On a dead line, the device's own copy answers after two seconds. */
const SERVER_PATIENCE_MS = 3000;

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

/** Without what came and went with the payments. */
const totalsAsAdjusted = (bills: SubBill[]) =>
  bills.map(bill => {
    const fees = bill.adjusttotal?.filter(adjust => isChargedFee(bill, adjust));
    return roundToCent(bill.total + (bill.refundedFromTotal ?? 0) - sumOf(fees, fee => fee.amount));
  });

const haveSameTotals = (one: SubBill[], other: SubBill[]) => isEqual(totalsAsAdjusted(one), totalsAsAdjusted(other));

/** Brings back what was saved for these orders, and follows what other tills save for them. */
export class Recall {
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly savedBills = inject(SavedBills);
  private readonly orderHelper = inject(BillOrderHelper);

  /** The saved bill that was applied or written last, and a newer one from another till that is yet to be applied. */
  savedBill?: TempBill;
  savedElsewhere?: TempBill;
  /** The table's saved bill is that of other orders. */
  tableHasOtherBill = false;
  /** The device holds the tenders beyond the kept bill's, in case the app ends. */
  hasDraft = false;
  /** The saved bill was found on the server, and stays there whatever the shop has chosen since. */
  private staysOnServer = false;

  constructor(
    private readonly sale: Sale,
    private readonly till: Till,
    private readonly books: Books,
    private readonly rebuilding: Rebuilding,
    private readonly held: Held,
  ) {}

  get hasSavedBill() {
    return !!this.savedBill;
  }

  private get table() {
    const { orderinfo, detail } = this.sale.docket;
    return (!this.books.isNewOrder && orderinfo.pickup === 'dinein' && detail.tableno) || null;
  }

  /** The table that the bill is saved under. Any other bill is saved on the device, under its order. */
  get savingTable() {
    const { POSTYPE, POS_options } = this.till;
    return this.staysOnServer || (POSTYPE === 'table' && !POS_options.skipTempbill) ? this.table : null;
  }

  get savesOnServer() {
    return (this.staysOnServer || this.till.POS_options.tempbilllocation === 'server') && this.savingTable !== null;
  }

  /** The shop wants no bills saved. */
  get isSkipped() {
    return !!this.till.POS_options.skipTempbill && !this.savesOnServer;
  }

  async loadbill() {
    const { sale } = this;
    const table = this.savesOnServer ? null : this.savingTable;
    const entries = await this.held.latest('device bill', this.keptOnDevice());
    const draft = entries.findLast(saved => saved.draftOf && isOfDocket(saved, sale.docket));
    if (draft) this.resume(draft);

    const ofTable = entries.find(saved => isSameTable(saved.tableno, table));
    this.tableHasOtherBill = !!ofTable && !isOfDocket(ofTable, sale.docket);
    const saved = joinedOrders(
      entries.filter(saved => !saved.draftOf && (saved === ofTable ? isOfDocket : goesWithDocket)(saved, sale.docket)),
    );
    if (saved && !this.isApplied(saved)) {
      this.applyBillChanges(saved);
      if (this.savesOnServer) this.leaveToServer();
    } else if (draft) sale.checkpaid();
  }

  /** What was waiting for a connection comes back from the server, or from what the database remembers of it. */
  private async keptOnDevice() {
    const { db, savedBills } = this;
    const { shopkey } = this.sale.docket.detail;
    const entries = await savedBills.onDevice(shopkey);
    if (!entries.some(saved => saved.unsentOf)) return entries;
    if (!db.offline) await unlessSilent(savedBills.deliver(shopkey));
    const delivered = await savedBills.onDevice(shopkey);
    // A draft that is new by now is this page's own.
    return [...entries.filter(saved => saved.draftOf), ...delivered.filter(saved => !saved.draftOf && !saved.unsentOf)];
  }

  /** Puts the page back as it was when the app ended. What has been saved since is then applied as on any open page. */
  private resume(draft: TempBill) {
    const { bill, saveddate } = draft.draftOf!;
    this.sale.noteChange(bill);
    this.takeUpSaved(draft);
    this.sale.keptBill = bill;
    this.savedBill = saveddate && { ...draft, saveddate };
    this.hasDraft = true;
    this.till.presentToast('The payments that were taken earlier are on the bill again.', 4000);
  }

  /** The shop may have kept its bills there when this one was saved. */
  async loadFromServer() {
    const { held, savedBills, table } = this;
    const { docket } = this.sale;
    if (!table) return;
    const showLoading = () => whileShown(held, 'reading', this.messages.loading('Loading Bill', { duration: 8000 }));
    // Nobody should take the whole sum while a line that has just died is waited for. In other shops there is hardly ever one to find.
    if (this.savesOnServer) held.after('slow saved bill', SLOW_READ_MS, showLoading);
    // The device may remember one that has gone into the bill of some of its orders. Its payments would count once more.
    // `followBilled` takes them off too, but seconds later, and until then staff could ask the guests for the wrong sum.
    const reading = within(SERVER_PATIENCE_MS, savedBills.onServer(docket.detail.shopkey, table)).catch(() => undefined);
    const saved = await held.latest('saved bill now', reading);
    held.release('slow saved bill', 'reading');
    if (!this.savesOnServer && saved && isOfDocket(saved, docket)) {
      this.staysOnServer = true;
      this.leaveToServer();
    }
    if (this.savesOnServer) this.loadTempBill();
  }

  /** The server has yet to learn of the payments that this device has brought back. */
  private leaveToServer() {
    this.sale.keptBill = this.sale.keptBill.map(bill => ({ ...bill, paid: undefined }));
  }

  /** Follows the server's copy. */
  loadTempBill() {
    const { sale, held, db } = this;
    const path = tempBillPath(sale.docket.detail.shopkey, this.savingTable!);
    const notice = (saved: TempBill | undefined) => {
      const counts = !!saved && isCurrentBill(saved, Date.now());
      if (counts && !isOfDocket(saved, sale.docket)) return void this.noticeOther(saved);
      held.release('other bill');
      this.tableHasOtherBill = false;
      // What waits there from before may have been reset by now.
      this.savedElsewhere = isResetOf(saved, this.savedBill?.saveddate.time) || (counts && !this.isApplied(saved)) ? saved : undefined;
      if (this.savedElsewhere) this.books.whenFree('catch up', () => this.catchUp());
    };
    const next = (saved: TempBill | undefined, { fromCache }: Freshness) => {
      notice(saved);
      if (!fromCache || db.offline) this.followBilled(saved);
    };
    held.open('server bill', () => keepWatchingDoc(db, path, { next }));
  }

  private isApplied(saved: TempBill) {
    return timesOf(this.savedBill).includes(saved.saveddate.time);
  }

  /** One that a till has saved after another was paid for everything does not keep the next guests' bill from its place. */
  private async noticeOther(other: TempBill) {
    if (!this.held.has('other bill')) this.tableHasOtherBill = true;
    this.tableHasOtherBill = await this.held.latest('other bill', this.savedBills.isOpen(other));
  }

  /** Takes in what another till has saved, or that it has reset the saved bill. */
  catchUp() {
    const saved = this.savedElsewhere;
    this.savedElsewhere = undefined;
    if (saved?.saveddate) this.applyBillChanges(saved);
    else if (saved && !this.books.storedBill) this.takeOffSaved(this.sale.keptBill);
  }

  applyBillChanges(saved: TempBill) {
    const { sale, till } = this;
    if (this.books.storedBill || !saved.bill?.length) return;
    // What was refunded or reversed here would come back as paid.
    if (paymentsOf(tenderedBeyond(sale.splitbill, sale.keptBill)).length)
      return till.presentToast('This bill was also saved on another device. Please check its payments there.', 5000);
    const { splitbill: before, keptBill } = sale;
    sale.noteChange(saved.bill);
    this.takeUpSaved(saved);
    if (!haveSameTotals(before, keptBill) && !haveSameTotals(before, sale.splitbill)) this.rebuilding.askToRepeat();
    this.savedBill = saved;
    sale.checkpaid();
  }

  private takeUpSaved(saved: TempBill) {
    const [docket] = saved.tbldata;
    this.rebuilding.takeUp({ lines: docket.detail.item, bills: saved.bill }, this.sale.keptBill);
    this.rebuilding.takeRefunds(docket.orderinfo);
    if (saved.unplaced) [this.sale.billKey, this.sale.newOrderKey] = [saved.unplaced.billKey, saved.unplaced.orderkey];
  }

  /** Nothing is left of the saved bill, but what has been tendered or refunded here since stays. */
  private takeOffSaved(known: SubBill[], savedBill?: TempBill) {
    const { sale, rebuilding } = this;
    if (!haveSameTotals(sale.splitbill, sale.keptBill)) rebuilding.askToRepeat();
    const bills = [rebuilding.billAsOrdered()];
    const { orderinfo, detail } = sale.docket;
    rebuilding.takeUp({ lines: detail.item, bills }, known);
    if (orderinfo.refundcount && !paymentsOf(sale.splitbill).some(entry => entry.refunded)) Object.assign(orderinfo, NO_REFUNDS);
    this.savedBill = savedBill;
    sale.checkpaid();
  }

  private followBilled(saved?: TempBill) {
    const { books, held } = this;
    books.whenFree('billed', async () => {
      const takeOff = await held.latest('billed', this.findBilled(saved));
      if (books.isBusy) this.followBilled(saved);
      else if (!books.storedBill) takeOff?.();
    });
  }

  /**
   * What was saved for all orders may be on the bill of some of them by now, or have been saved again for those only. It would count once
   * more for the others: the answer takes it off this page. When every order here is paid, there is none, and "Done" says so. Never fails.
   */
  async findBilled(saved?: TempBill) {
    const { db, savedBill, rebuilding, sale } = this;
    const { docket, billKey, splitbill: data, tbldata } = sale;
    if (!savedBill || this.books.storedBill) return undefined;
    const query = billsOfOrders(docket.detail.shopkey, listsOf(savedBill.tbldata[0]).orderkeyArr);
    const bills = await within(SERVER_PATIENCE_MS, db.currentList(query)).catch(() => []);
    const isKept = !!saved && isOfDocket(saved, docket);
    const others = [...subBillsOf(bills.filter(({ id }) => id !== billKey)), ...((!isKept && saved?.bill) || [])];
    const names = paymentsOf(others).map(nameOf);
    // A voucher, or a tip that was typed in, may look like one that was taken here since: only those that were saved come off.
    const known = [...paymentsOf(sale.keptBill), ...paymentsOf(data).filter(entry => entry.payResponse ?? entry.paidLogId)];
    const billed = known.filter(entry => names.includes(nameOf(entry)));
    if (!billed.length) return undefined;
    const outdated: unknown = await this.orderHelper.check({ billKey, data, tbldata }).catch((error: unknown) => error);
    const orders = outdated instanceof BillOutdated ? outdated.orders : undefined;
    if (orders?.length === 0) return undefined;
    return () => {
      if (orders) rebuilding.renewDocket(orders);
      rebuilding.takeRefunds(docket.orderinfo);
      this.takeOffSaved([{ ...data[0], paid: billed }], isKept ? savedBill : undefined);
      // Without a connection it was this till.
      if (!db.offline) this.till.presentToast(changedElsewhere(listsOf(sale.docket).ordernoArr), 5000);
    };
  }
}
