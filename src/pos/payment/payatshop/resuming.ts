import { inject } from '@angular/core';
import { keepWatchingDoc, within } from '#platform';
import { type Bill, deepCopy, isCurrentBill, isPaid, isSameTable, type TempBill, tempBillPath } from '#records';
import { billsOfOrders, listsOf } from '#records/bills';
import { haveSamePrices, named, restoredLines, termsOf, workedOut } from '#records/tenders';
import { whileShown } from '#ui';
import { goesWithDocket, isOfDocket, type Prices, SavedBills } from '../saved-bills';
import { PayPart } from './pay-part';
import type { Rebuilding } from './rebuilding';

const SLOW_READ_MS = 400;
/** The page waits no longer for what other tills have done. On a dead line, the device's own copy answers after two seconds. */
const SERVER_PATIENCE_MS = 3000;

/** The latest, with those of other orders: staff may have opened a table's orders one by one. */
function joinedOrders<Entry extends Prices>(entries: Entry[]): Entry | undefined {
  return entries.reduceRight<Entry | undefined>((later, saved) => {
    if (!later) return saved;
    const [docket, own] = [later.tbldata[0], saved.tbldata[0]];
    if (isOfDocket(saved, docket)) return later;
    const [orders, ownOrders] = [listsOf(docket), listsOf(own)];
    const joined = {
      ...docket,
      orderkeyArr: [...orders.orderkeyArr, ...ownOrders.orderkeyArr],
      ordernoArr: [...orders.ordernoArr, ...ownOrders.ordernoArr],
      detail: { ...docket.detail, item: [...docket.detail.item, ...own.detail.item] },
    };
    return { ...later, tbldata: [joined], bill: [...later.bill, ...saved.bill] };
  }, undefined);
}

/** Resumes a bill that was left before it was completed: its prices and splits come back, and those of other tills are followed. */
export class Resuming extends PayPart {
  private readonly savedBills = inject(SavedBills);

  /** The one that was applied or written last. */
  savedBill?: TempBill;
  /** The table's saved bill is that of other orders. */
  tableHasOtherBill = false;
  /** The orders of the latest discount or charge for a whole bill. */
  private repriced: string[] = [];
  /** The saved bill was found on the server, and stays there whatever the shop has chosen since. */
  private staysOnServer = false;

  constructor(private readonly rebuilding: Rebuilding) {
    super();
  }

  get hasSavedBill() {
    return !!this.savedBill?.bill.length;
  }

  /** Orders that may belong on this bill: staff have given them a discount or charge together with its own. */
  get candidates() {
    return this.money.undecided(this.repriced);
  }

  private get table() {
    const { orderinfo, detail } = this.sale.docket;
    return (!this.billRecord.isNewOrder && orderinfo.pickup === 'dinein' && detail.tableno) || null;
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

  async load() {
    this.savedBill = undefined;
    await this.loadbill();
    await this.loadFromServer();
    if (!this.savedBill) await this.loadPlaced();
  }

  async loadbill() {
    const { docket } = this.sale;
    const table = this.savesOnServer ? null : this.savingTable;
    const entries = await this.held.latest('device bill', this.savedBills.onDevice(docket.detail.shopkey));
    const ofTable = entries.find(saved => isSameTable(saved.tableno, table));
    this.tableHasOtherBill = !!ofTable && !isOfDocket(ofTable, docket);
    const saved = joinedOrders(entries.filter(saved => (saved === ofTable ? isOfDocket : goesWithDocket)(saved, docket)));
    // What was saved here meanwhile is on the page.
    if (saved && !this.savedBill) this.sale.whenFree('own bill', () => this.applyBillChanges(saved));
  }

  /** The shop may have kept its bills there when this one was saved. */
  async loadFromServer() {
    const { held, savedBills, table } = this;
    const { docket } = this.sale;
    if (!table) return;
    const showLoading = () => whileShown(held, 'reading', this.messages.loading('Loading Bill', { duration: 8000 }));
    if (this.savesOnServer) held.after('slow saved bill', SLOW_READ_MS, showLoading);
    const reading = within(SERVER_PATIENCE_MS, savedBills.onServer(docket.detail.shopkey, table)).catch(() => undefined);
    const saved = await held.latest('saved bill now', reading);
    held.release('slow saved bill', 'reading');
    if (!this.savesOnServer && saved && isOfDocket(saved, docket)) this.staysOnServer = true;
    if (!this.savesOnServer) return;
    // The live query is a moment behind.
    if (saved && isOfDocket(saved, docket)) this.sale.whenFree('catch up', () => this.applyBillChanges(saved));
    this.loadTempBill();
  }

  /** Orders that were placed before all was paid have left prices and splits on bills, which pay nothing. */
  private async loadPlaced() {
    const { sale, held, db, payments } = this;
    const { orderkeyArr } = listsOf(sale.docket);
    if (!orderkeyArr.length) return;
    const reading = db.currentList(billsOfOrders(sale.docket.detail.shopkey, orderkeyArr)).catch(() => []);
    const found = await held.latest('placed bills', reading);
    const orderkeys = found.flatMap(({ data }) => data.orderkeyArr);
    const orders = await held.latest('orders of the bills', this.currentOrders(orderkeys));
    const pays = ({ orderkeyArr }: Bill) => orders.some((order, at) => order && isPaid(order) && orderkeyArr.includes(orderkeys[at]));
    // An old bill may lack its sub-bills or its docket.
    const placed = found.filter(({ data }) => !data.onlinepay && !data.queued && data.data?.length && !pays(data));
    const adopting = placed.map(async ({ id, data: { data, tbldata, orderkeyArr } }) => ({
      tbldata,
      bill: await payments.adopt(id, data, orderkeyArr),
    }));
    const entries = await held.latest('payments of an earlier version', Promise.all(adopting));
    const prices = joinedOrders(entries.filter(({ tbldata }) => tbldata?.length));
    if (!prices) return;
    sale.whenFree('placed bill', () => {
      if (!this.savedBill && !this.billRecord.isStored) this.applyPrices(prices);
    });
  }

  /** Follows the server's copy. */
  loadTempBill() {
    const { sale, held, db } = this;
    const next = (saved: TempBill | undefined) => {
      const isCurrent = !!saved && isCurrentBill(saved, Date.now());
      if (isCurrent && !isOfDocket(saved, sale.docket)) return void this.noticeOther(saved);
      held.release('other bill');
      this.tableHasOtherBill = false;
      if (isCurrent) sale.whenFree('catch up', () => this.applyBillChanges(saved));
    };
    held.open('server bill', () => keepWatchingDoc(db, tempBillPath(sale.docket.detail.shopkey, this.savingTable!), { next }));
  }

  /** One that a till has saved after another was paid for everything does not keep the next guests' bill from its place. */
  private async noticeOther(other: TempBill) {
    if (!this.held.has('other bill')) this.tableHasOtherBill = true;
    this.tableHasOtherBill = await this.held.latest('other bill', this.savedBills.isOpen(other));
  }

  /** Unless the page has newer ones. */
  applyBillChanges(saved: TempBill) {
    const { sale, payments } = this;
    if (this.billRecord.isStored || (saved.priced ?? 1) <= (this.savedBill?.priced ?? 0)) return;
    const [first] = saved.bill;
    this.repriced = first && termsOf(first).length ? listsOf(saved.tbldata[0]).orderkeyArr : [];
    // Without them, this bill would get the whole of it. Once it is known where they belong, all is loaded again.
    if (this.candidates.length) return sale.ordersChanged();
    // Its money names the order that it was taken for.
    if (saved.unplaced) [sale.billKey, sale.newOrderKey] = [saved.unplaced.billKey, saved.unplaced.orderkey];
    this.savedBill = saved;
    const name = String(saved.saveddate.time);
    void payments.adopt(name, saved.bill);
    this.applyPrices({ ...saved, bill: named(name, saved.bill) });
  }

  private applyPrices(saved: Prices) {
    const { sale, money, rebuilding } = this;
    const { splitbill: before, keptBill } = sale;
    const isReset = !saved.bill.length;
    const lines = isReset ? sale.docket.detail.item : saved.tbldata[0].detail.item;
    const earlier = { lines, bills: isReset ? [rebuilding.billAsOrdered()] : saved.bill };
    const ordered = deepCopy(sale.docket);
    sale.docket.detail.item = restoredLines(earlier, ordered);
    const bills = workedOut(earlier, money.counted, ordered, sale.exemptions);
    sale.replaceBills(bills);
    sale.keptBill = bills;
    sale.leaveModes();
    if (!haveSamePrices(before, keptBill) && !haveSamePrices(before, bills)) rebuilding.askToRepeat();
    sale.billChanged();
  }
}
