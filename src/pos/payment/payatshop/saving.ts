import { inject } from '@angular/core';
import { deepCopy, randomKey, type TempBill } from '#records';
import { holdsPayments } from '#records/bills';
import { haveSamePrices } from '#records/tenders';
import { askOnce, tellFailure, whileShown } from '#ui';
import { isOfDocket, SavedBills } from '../saved-bills';
import type { Books } from './books';
import type { Rebuilding } from './rebuilding';
import type { Recall } from './recall';
import type { Taken } from './taken';
import { PayPart } from './pay-part';

const SLOW_SAVE_MS = 1500;
/** Earlier than any change to the prices. */
const AS_ORDERED = 1;

/** Saves the prices and splits of a bill that is left before it is completed, for the table's next "Check Out". */
export class Saving extends PayPart {
  private readonly savedBills = inject(SavedBills);

  constructor(
    private readonly books: Books,
    private readonly taken: Taken,
    private readonly rebuilding: Rebuilding,
    private readonly recall: Recall,
  ) {
    super();
  }

  /** Nothing would be lost if the page were left now. */
  get isSaved() {
    return !this.taken.hasUnsaved && haveSamePrices(this.sale.splitbill, this.sale.keptBill);
  }

  private entryOf(tableno: TempBill['tableno']): TempBill {
    const { tbldata, splitbill, keptBill, billKey, newOrderKey } = this.sale;
    const { savedBill } = this.recall;
    const date = new Date();
    return deepCopy({
      saveddate: { date, time: date.getTime() },
      priced: haveSamePrices(splitbill, keptBill) ? (savedBill?.priced ?? AS_ORDERED) : date.getTime(),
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
    // Money that another till takes for one of the parts finds it by its key.
    const splitbill = sale.splitbill.map(bill => (bill.key ? bill : { ...bill, key: randomKey() }));
    sale.splitbill = splitbill;
    const { savedBill: before } = recall;
    const tableno = recall.tableHasOtherBill ? null : recall.savingTable;
    const entry = this.entryOf(tableno);
    const isRepriced = entry.priced === entry.saveddate.time;
    const overtaken = ({ bill }: TempBill) => isRepriced && !haveSamePrices(bill, splitbill) && this.rebuilding.askToRepeat();
    // Before the write, so that its echo is not taken for another till's.
    recall.savedBill = entry;
    books.saving_tempbill = true;
    held.after('slow save', SLOW_SAVE_MS, () =>
      whileShown(held, 'saving', this.messages.loading('Saving Bill', { backdropDismiss: true })),
    );
    try {
      if (tableno && recall.savesOnServer)
        await savedBills.keepOnServer({ ...entry, tableno, plateitemList: this.till.plateitemList }, overtaken);
      else await savedBills.keepOnDevice(entry);
      sale.keptBill = splitbill;
      this.taken.saved();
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

  /** The other tills show the bill as it was ordered, too. */
  async clearSavedbill() {
    const { sale, books, recall, savedBills } = this;
    const { shopkey, tableno } = sale.docket.detail;
    const isTables = recall.savedBill && tableno && !sale.paidbefore && !recall.tableHasOtherBill && !books.isNewOrder;
    const dropping = [savedBills.dropOf(sale.docket)];
    if (isTables && recall.savesOnServer)
      dropping.push(savedBills.keepOnServer({ ...this.entryOf(tableno), tableno, bill: [], priced: Date.now() }));
    else if (isTables) dropping.push(savedBills.drop(shopkey, tableno));
    this.forget();
    await Promise.all(dropping);
  }

  /** The stored bill holds what was saved. */
  async dropBilled() {
    this.forget();
    await this.savedBills.close(this.sale.docket);
  }

  private forget() {
    this.recall.savedBill = undefined;
    this.taken.saved();
    this.sale.keptBill = this.sale.splitbill;
  }
}
