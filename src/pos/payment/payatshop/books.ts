import { inject } from '@angular/core';
import { Database, type Held, keepWatchingDoc } from '#platform';
import { type Bill, billPath, cashinoutPath, deepCopy, docIn, type SubBill, tenderPath } from '#records';
import { type BillContent, cashOutsOf, listsOf, type StoredBill, withPaidCheck } from '#records/bills';
import { caughtUp, changedElsewhere, haveSamePayments, named, paymentsOf, refundFigures } from '#records/tenders';
import { Messages, tellFailure } from '#ui';
import { BillOrderHelper } from '../bill-order-helper';
import { FreeTenders } from '../free-tenders';
import { type MergedBill, mergedBill } from './rules/merge';
import type { Sale } from './sale';
import type { Till } from './till';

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

  /** Its orders are yet to be paid. Tills change it as a whole, where a bill that has paid its orders follows its payments. */
  get isHalfPaid() {
    return !!this.storedBill && !this.storedBill.isCompleted && !this.isOwedAgain;
  }

  noteStored({ data, tbldata }: BillContent, isCompleted: boolean) {
    const isPaid = this.sale.onlinepay || data.every(part => part.paydone);
    this.storedBill = { data, tbldata: deepCopy(tbldata), isCompleted: isCompleted && isPaid };
  }

  /** What another till gives back or takes shows here at once, so that nothing is given back twice. */
  followStoredBill() {
    const { sale, held } = this;
    this.noteStored({ data: sale.splitbill, tbldata: sale.tbldata }, true);
    const next = async (bill: Bill | undefined): Promise<void> => {
      if (!bill?.data?.length) return;
      const { splitbill } = sale;
      const latest = await held.latest('latest payments', this.latestOf(bill));
      if (sale.splitbill !== splitbill) return next(bill);
      if (this.isBusy || this.previousbillid || haveSamePayments(latest.data, splitbill)) return;
      this.show(latest);
      this.noteStored({ data: sale.splitbill, tbldata: sale.tbldata }, !!this.storedBill?.isCompleted);
    };
    held.open('stored bill', () => keepWatchingDoc(this.db, billPath(sale.billKey), { next: bill => void next(bill) }));
  }

  /** The bill follows its payments a moment later, and those that were changed here without a connection perhaps a day later. */
  private async latestOf({ data, tbldata: [docket] }: BillContent): Promise<BillContent> {
    const { db, sale, free } = this;
    const bills = named(sale.billKey, data);
    const ids = new Set(paymentsOf([...bills, ...sale.splitbill]).flatMap(({ tender }) => tender ?? []));
    const reading = [...ids].map(async id => {
      const tender = await db.current(tenderPath(docket.detail.shopkey, id)).catch(() => undefined);
      return tender?.bill === sale.billKey ? [free.latest({ ...tender, id })] : [];
    });
    const latest = caughtUp(bills, (await Promise.all(reading)).flat());
    return { data: latest, tbldata: [{ ...docket, orderinfo: { ...docket.orderinfo, ...refundFigures(docket.orderinfo, latest) } }] };
  }

  /** Whether another till had changed the bill. Both changes are then on the page, for staff to look at before they complete it. */
  async takeInOthers(): Promise<boolean> {
    const { storedBill, absorbedBills, db } = this;
    const { splitbill, billKey } = this.sale;
    if (!storedBill || !this.isHalfPaid || absorbedBills.length) return false;
    const stored = await db.current(billPath(billKey)).catch(() => undefined);
    const isNews = !!stored && [storedBill.data, splitbill].every(known => !haveSamePayments(stored.data, known));
    if (isNews) await this.amend();
    return isNews;
  }

  /** Writes the sub-bills of a half-paid bill as they are now. Staff are told when it answers false. */
  async amend(): Promise<boolean> {
    if (!this.isHalfPaid) return true;
    const { sale, orderHelper, absorbedBills: absorbs } = this;
    const { billKey } = sale;
    const before = this.storedBill!;
    const own: BillContent = { data: sale.splitbill, tbldata: deepCopy(sale.tbldata) };
    // An unfinished bill may have grown by what the table has ordered since.
    const isAnew = !!this.previousbillid || !sale.paidbefore;

    this.saving_tempbill = true;
    try {
      const tenders = this.free.on(own.data);
      const merged = await orderHelper.amendBill({ ...own, billKey, before, absorbs, isAnew, tenders }, late => this.takeIn(own, late));
      this.free.forget(tenders);
      this.absorbedBills = [];
      // An earlier change, made offline, may have been merged with another till's meanwhile.
      this.noteStored(mergedBill(before, own, this.storedBill!), false);
      if (merged) this.takeIn(own, merged);
      return true;
    } catch (error) {
      this.storedBill = before;
      tellFailure(this.messages, 'The bill was not saved.', error);
      return false;
    } finally {
      this.saving_tempbill = false;
    }
  }

  /** Shows the bill as it was merged with another till's, and keeps what has been done here since `own`. */
  private takeIn(own: BillContent, merged: MergedBill) {
    const { sale } = this;
    if ([own.data, sale.splitbill].some(known => haveSamePayments(merged.data, known))) return;
    this.show(mergedBill(own, { data: sale.splitbill, tbldata: sale.tbldata }, merged));
    this.noteStored(merged, false);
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
