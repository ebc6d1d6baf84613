import { inject } from '@angular/core';
import type { Held, WriteOutcome } from '#platform';
import { deepCopy, type TempBill } from '#records';
import { holdsPayments, listsOf } from '#records/bills';
import { haveSamePayments } from '#records/tenders';
import { askOnce, Messages, tellFailure, whileShown } from '#ui';
import { isOfDocket, savedNow, SavedBills } from '../saved-bills';
import type { Books } from './books';
import type { Recall } from './recall';
import { timesOf } from './rules/merge';
import type { Sale } from './sale';
import type { Till } from './till';

const SLOW_SAVE_MS = 1500;

/** Saves a bill that is left before it is completed, for the table's next "Check Out". */
export class Saving {
  private readonly messages = inject(Messages);
  private readonly savedBills = inject(SavedBills);

  constructor(
    private readonly sale: Sale,
    private readonly till: Till,
    private readonly books: Books,
    private readonly recall: Recall,
    private readonly held: Held,
  ) {}

  /** A tender is on the device's disk from the moment it is taken, so that it outlives the app. */
  keepDraft() {
    const { sale, recall, savedBills } = this;
    const { splitbill, keptBill } = sale;
    if (this.books.storedBill) return;
    if (haveSamePayments(splitbill, keptBill)) void this.dropDraft();
    else if (listsOf(sale.docket).ordernoArr.length) {
      recall.hasDraft = true;
      savedBills
        .keepOnDevice({ ...this.entryOf(null), draftOf: { bill: keptBill, saveddate: recall.savedBill?.saveddate } })
        .catch(error => console.warn('The payment is known to this page only.', error));
    }
  }

  async dropDraft() {
    if (!this.recall.hasDraft) return;
    this.recall.hasDraft = false;
    await this.savedBills.dropDraft(this.sale.docket);
  }

  private entryOf(tableno: TempBill['tableno']): TempBill {
    const { tbldata, splitbill, billKey, newOrderKey } = this.sale;
    return deepCopy({
      saveddate: savedNow(),
      holds: timesOf(this.recall.savedBill),
      tbldata,
      tableno,
      bill: splitbill,
      plateCounting: false,
      ...(this.books.isNewOrder && { unplaced: { billKey, orderkey: newOrderKey } }),
    });
  }

  /** The guests may have been moved since "Check Out". */
  async followTable() {
    const { recall, savedBills } = this;
    const { docket } = this.sale;
    const seat = recall.savingTable && (await savedBills.movedTo(docket));
    if (!seat) return;
    docket.detail.tableno = seat.tableno;
    docket.orderinfo.pickup = seat.pickup;
    const table = recall.savingTable;
    const other = table && (await savedBills.find(docket.detail.shopkey, table));
    recall.tableHasOtherBill = !!other && !isOfDocket(other, docket) && (await savedBills.isOpen(other));
    if (recall.savesOnServer) recall.loadTempBill();
    else this.held.release('server bill');
  }

  /** Says whether the bill is kept now; staff are told when it is not. */
  async saveTempBill(): Promise<boolean> {
    const { sale, books, recall, held, savedBills } = this;
    await this.followTable();
    recall.catchUp();
    const { splitbill, keptBill } = sale;
    const { savedBill: before } = recall;
    // The table's place may be taken by the payments of its other orders.
    const tableno = recall.tableHasOtherBill ? null : recall.savingTable;
    const entry = this.entryOf(tableno);
    // Before the write, so that its echo is not taken for another till's.
    recall.savedBill = entry;
    books.saving_tempbill = true;
    held.after('slow save', SLOW_SAVE_MS, () =>
      whileShown(held, 'saving', this.messages.loading('Saving Bill', { backdropDismiss: true })),
    );
    try {
      if (tableno && recall.savesOnServer) {
        const ofTable = { ...entry, tableno, plateitemList: this.till.plateitemList };
        await savedBills.keepOnServer(ofTable, before, keptBill);
      } else await savedBills.keepOnDevice(entry);
      sale.keptBill = splitbill;
      this.keepDraft();
      return true;
    } catch (error) {
      recall.savedBill = before;
      tellFailure(this.messages, 'The bill was not saved.', error);
      return false;
    } finally {
      books.saving_tempbill = false;
      held.release('slow save', 'saving');
    }
  }

  /** On this device, where a table's entry is written over only when staff agree. */
  async savebill(): Promise<boolean> {
    const { recall, savedBills } = this;
    const table = recall.savingTable;
    const question = { header: 'Paid data exist', message: 'Do you want to overwrite?', ok: 'Yes' };
    const isTaken = table && (await savedBills.find(this.sale.docket.detail.shopkey, table));
    if (isTaken && !(await askOnce(this.held, 'overwrite', () => this.messages.confirm(question)))) return false;
    recall.tableHasOtherBill = false;
    return this.saveTempBill();
  }

  /** After a payment or a refund: an unplaced order that holds no money any more is not worth coming back to. */
  async saveUnfinished() {
    if (!this.books.isNewOrder || holdsPayments(this.sale.splitbill)) return this.saveTempBill();
    await this.clearSavedbill();
    return true;
  }

  async clearSavedbill() {
    const { sale, books, recall, savedBills } = this;
    const { savedBill } = recall;
    const { shopkey, tableno } = sale.docket.detail;
    // Other guests may be sitting there by now, with a saved bill of their own. And one that this page does not know may hold payments.
    const isTables = savedBill && tableno && !sale.paidbefore && !recall.tableHasOtherBill && !books.isNewOrder;
    // What was taken up for an order that another till was then paid for is on this page too.
    const dropping = [savedBills.dropOf(sale.docket, timesOf(savedBill))];
    if (isTables && recall.savesOnServer) savedBills.discard({ ...this.entryOf(tableno), tableno }, savedBill);
    else if (isTables) dropping.push(savedBills.drop(shopkey, tableno));
    this.forgetSaved();
    await Promise.all(dropping);
  }

  /** The stored bill holds what was saved. Another till may have saved more, so the server's copy goes when the payment has arrived. */
  async dropBilled(outcome: WriteOutcome) {
    const { sale, recall, savedBills } = this;
    if (!recall.savesOnServer || sale.paidbefore) return this.clearSavedbill();
    const { bill, saveddate } = recall.savedBill ?? {};
    this.forgetSaved();
    await savedBills.dropOf(sale.docket);
    if (outcome === 'stored') void savedBills.close(sale.docket, bill, saveddate?.time);
  }

  private forgetSaved() {
    this.recall.savedBill = this.recall.savedElsewhere = undefined;
    this.sale.keptBill = this.sale.splitbill;
  }
}
