import { inject } from '@angular/core';
import { Database, deleteField, type Held, keepWatchingDoc } from '#platform';
import { ordersOfDay } from '#pos/orders';
import {
  type Bill,
  billPath,
  businessDay,
  cashinoutPath,
  type Changes,
  deepCopy,
  docIn,
  type Order,
  orderPath,
  OrderState,
  type SubBill,
} from '#records';
import { type BillContent, cashOutsOf, listsOf, refundFields, type StoredBill, withPaidCheck } from '#records/bills';
import { haveSamePayments, paymentsOf } from '#records/tenders';
import { Messages, tellFailure } from '#ui';
import { BillOrderHelper, changedElsewhere } from '../bill-order-helper';
import { FreeTenders } from '../free-tenders';
import { type MergedBill, mergedBill } from './rules/merge';
import type { Sale } from './sale';
import type { Till } from './till';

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

/** The bill as it is in the database: opened again, completed by itself, or placed half paid. */
export class Books {
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly orderHelper = inject(BillOrderHelper);
  private readonly free = inject(FreeTenders);

  /** Unset while the database has none. */
  storedBill?: StoredBill;
  /** A stored bill that was reset; completing writes over it. */
  previousbillid?: string | null;
  /** The stored bill had been completed, and a payment was then taken off it here. */
  isOwedAgain = false;
  /** Unfinished bills of the same orders, which go when this one is stored. */
  absorbedBills: string[] = [];
  saving_tempbill = false;

  constructor(
    private readonly sale: Sale,
    private readonly till: Till,
    private readonly held: Held,
  ) {}

  /** The order is paid before it is placed. */
  get isNewOrder() {
    return !this.storedBill && !this.sale.docket.orderkeyArr?.length;
  }

  /** Money has been taken or given back that the stored bill does not know of. A bill that was only reset has none. */
  get hasUnstoredPayments() {
    const { storedBill, previousbillid, sale } = this;
    const isKnown = !storedBill || haveSamePayments(sale.splitbill, storedBill.data);
    return !isKnown && (!previousbillid || paymentsOf(sale.splitbill).length > 0);
  }

  /** The sub-bill that a card is paying must stay where it is until the terminal has answered, and one that has changed until it is stored. */
  get isBusy() {
    return this.sale.cardPayClicked || this.sale.onCheckout || this.saving_tempbill || this.hasUnstoredPayments;
  }

  whenFree(name: string, action: () => void) {
    this.held.release(name);
    if (this.isBusy) this.held.after(name, 500, () => this.whenFree(name, action));
    else action();
  }

  /** Once something is owed on it again, it is to be completed again too. */
  noteStored({ data, tbldata }: BillContent, isCompleted: boolean) {
    const isPaid = this.sale.onlinepay || data.every(part => part.paydone);
    this.storedBill = { data, tbldata: deepCopy(tbldata), isCompleted: isCompleted && isPaid };
  }

  /** A refund on another till shows here at once, so that nothing is given back twice. */
  followStoredBill() {
    const { sale } = this;
    this.noteStored({ data: sale.splitbill, tbldata: sale.tbldata }, true);
    const next = (bill: Bill | undefined, { pending }: { pending: boolean }) => {
      const isBusy = sale.onCheckout || this.saving_tempbill || this.previousbillid || this.hasUnstoredPayments;
      if (!bill?.data?.length || pending || isBusy || haveSamePayments(bill.data, sale.splitbill)) return;
      this.show(bill);
      this.noteStored({ data: sale.splitbill, tbldata: sale.tbldata }, !!this.storedBill?.isCompleted);
    };
    this.held.open('stored bill', () => keepWatchingDoc(this.db, billPath(sale.billKey), { next }));
  }

  /** Whether another till had changed the bill. Both changes are then on the page, for staff to look at before they complete it. */
  async takeInOthers(): Promise<boolean> {
    const { storedBill, absorbedBills, db } = this;
    const { splitbill, billKey } = this.sale;
    if (!storedBill || absorbedBills.length) return false;
    const stored = await db.current(billPath(billKey)).catch(() => undefined);
    const isNews = !!stored && [storedBill.data, splitbill].every(known => !haveSamePayments(stored.data, known));
    if (isNews) await this.amend();
    return isNews;
  }

  /** Writes the sub-bills as they are now, and the refunds to the orders. Staff are told when it answers false. */
  async amend(): Promise<boolean> {
    const { sale, orderHelper, absorbedBills: absorbs } = this;
    const { billKey } = sale;
    const before = this.storedBill!;
    const own: BillContent = { data: sale.splitbill, tbldata: deepCopy(sale.tbldata) };
    const [docket] = own.tbldata;
    const refunds = refundFields(docket.orderinfo, before.tbldata[0].orderinfo);
    // An unfinished bill may have grown by what the table has ordered since.
    const isAnew = !!this.previousbillid || (!before.isCompleted && !sale.paidbefore);

    this.saving_tempbill = true;
    try {
      const tenders = this.free.on(own.data);
      const merged = await orderHelper.amendBill({ ...own, billKey, before, absorbs, isAnew, tenders }, late =>
        this.takeIn(own, late, before.isCompleted),
      );
      this.free.forget(tenders);
      this.absorbedBills = [];
      // An earlier change, made offline, may have been merged with another till's meanwhile.
      this.noteStored(mergedBill(before, own, this.storedBill!), before.isCompleted);
      if (merged) this.takeIn(own, merged, before.isCompleted);
      else await orderHelper.updateEachOrderPayInfo(sale, listsOf(docket).orderkeyArr, refunds);
      if (before.isCompleted && !this.storedBill!.isCompleted) {
        this.isOwedAgain = true;
        await this.reopenOrders();
      }
      return true;
    } catch (error) {
      this.storedBill = before;
      tellFailure(this.messages, 'The bill was not saved.', error);
      return false;
    } finally {
      this.saving_tempbill = false;
    }
  }

  /** Money is due again for the orders that the bill had paid. They are back on the board, and at their table unless others sit there by now. */
  private async reopenOrders() {
    const { db, till } = this;
    const { docket, billKey } = this.sale;
    const { orderkeyArr } = listsOf(docket);
    const day = businessDay(new Date(), till.shop.resettime);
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
  private takeIn(own: BillContent, merged: MergedBill, wasCompleted: boolean) {
    const { sale } = this;
    if ([own.data, sale.splitbill].some(known => haveSamePayments(merged.data, known))) return;
    this.show(mergedBill(own, { data: sale.splitbill, tbldata: sale.tbldata }, merged));
    this.noteStored(merged, wasCompleted);
    if (!merged.unbooked.length) this.till.presentToast(changedElsewhere(listsOf(sale.docket).ordernoArr), 5000);
  }

  private show({ data, tbldata }: BillContent) {
    const { sale } = this;
    sale.noteChange(data);
    sale.splitbill = data.map(withPaidCheck);
    sale.splitselected = Math.min(sale.splitselected, data.length);
    Object.assign(sale.docket, deepCopy(tbldata[0]));
  }

  // Cash that was given back leaves a record in the cash list, so that the drawer adds up.

  cashOutPath(id: string) {
    return docIn(cashinoutPath(this.sale.docket.detail.shopkey), id);
  }

  /** Of payments that are dropped. What the stored bill holds goes when that is written: it may keep them for another till's sake. */
  takeBackCashOuts(bills: SubBill[]) {
    const stored = cashOutsOf(this.storedBill?.data ?? []);
    const own = new Set(cashOutsOf(bills).filter(id => !stored.includes(id)));
    return Promise.all([...own].map(id => this.takeBackCashOut(id)));
  }

  takeBackCashOut(id: string) {
    return this.db.delete(this.cashOutPath(id)).catch(error => tellFailure(this.messages, 'The cash-out record was not removed.', error));
  }
}
