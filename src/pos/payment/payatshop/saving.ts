import { inject } from '@angular/core';
import { deepCopy, isSameTable, type Order, orderPath, randomKey, type TempBill } from '#records';
import { holdsPayments, isUnpaid, listsOf } from '#records/bills';
import { haveSamePrices } from '#records/tenders';
import { askOnce, tellFailure, whileShown } from '#ui';
import { isOfDocket, SavedBills } from '../saved-bills';
import { PayPart } from './pay-part';
import type { Rebuilding } from './rebuilding';
import type { Resuming } from './resuming';

const seatOf = ({ orderinfo, detail }: Order) => ({ tableno: detail.tableno ?? null, pickup: orderinfo.pickup });

const SLOW_SAVE_MS = 1500;
/** Earlier than any change to the prices. */
const AS_ORDERED = 1;

/** Saves the prices and splits of a bill that is left before it is completed, for the table's next "Check Out". */
export class Saving extends PayPart {
  private readonly savedBills = inject(SavedBills);
  private isUnplacedKept = false;

  constructor(
    private readonly rebuilding: Rebuilding,
    private readonly resuming: Resuming,
  ) {
    super();
  }

  /** Nothing would be lost if the page were left now. */
  get isSaved() {
    return !this.payments.unsaved.size && haveSamePrices(this.sale.splitbill, this.sale.keptBill);
  }

  private entryOf(tableno: TempBill['tableno']): TempBill {
    const { tbldata, splitbill, keptBill, billKey, newOrderKey } = this.sale;
    const { savedBill } = this.resuming;
    const date = new Date();
    return deepCopy({
      saveddate: { date, time: date.getTime() },
      priced: haveSamePrices(splitbill, keptBill) ? (savedBill?.priced ?? AS_ORDERED) : date.getTime(),
      tbldata,
      tableno,
      bill: splitbill,
      plateCounting: false,
      ...(this.billRecord.isNewOrder && { unplaced: { billKey, orderkey: newOrderKey } }),
    });
  }

  /** Where the guests have been moved since "Check Out". An order that was paid, cancelled or cleared by itself has left them. */
  private async newSeat() {
    const { docket } = this.sale;
    const reading = listsOf(docket).orderkeyArr.map(orderkey => this.db.cached(orderPath(orderkey)).catch(() => undefined));
    const seats = (await Promise.all(reading)).filter(isUnpaid).map(seatOf);
    const taken = seats.filter(({ tableno, pickup }) => tableno !== null || pickup !== 'dinein');
    const own = seatOf(docket);
    return taken.some(({ tableno, pickup }) => isSameTable(tableno, own.tableno) && pickup === own.pickup) ? undefined : taken[0];
  }

  async followTable() {
    const { resuming, savedBills } = this;
    const { docket } = this.sale;
    const seat = resuming.savingTable && (await this.newSeat());
    if (!seat) return;
    docket.detail.tableno = seat.tableno;
    docket.orderinfo.pickup = seat.pickup;
    const table = resuming.savingTable;
    const other = table && (await savedBills.find(docket.detail.shopkey, table));
    resuming.tableHasOtherBill = !!other && !isOfDocket(other, docket) && (await savedBills.isOpen(other));
    if (resuming.savesOnServer) resuming.loadTempBill();
    else this.held.release('server bill');
  }

  /** Says whether the bill is kept now; staff are told when it is not. */
  async saveTempBill(): Promise<boolean> {
    const { sale, resuming, held, savedBills } = this;
    await this.followTable();
    // Money that another till takes for one of the parts finds it by its key.
    const splitbill = sale.splitbill.map(bill => (bill.key ? bill : { ...bill, key: randomKey() }));
    sale.splitbill = splitbill;
    const { savedBill: before } = resuming;
    const tableno = resuming.tableHasOtherBill ? null : resuming.savingTable;
    const entry = this.entryOf(tableno);
    const isRepriced = entry.priced === entry.saveddate.time;
    const overtaken = ({ bill }: TempBill) => isRepriced && !haveSamePrices(bill, splitbill) && this.rebuilding.askToRepeat();
    // Before the write, so that its echo is not taken for another till's.
    resuming.savedBill = entry;
    sale.begin('save');
    held.after('slow save', SLOW_SAVE_MS, () =>
      whileShown(held, 'saving', this.messages.loading('Saving Bill', { backdropDismiss: true })),
    );
    try {
      if (tableno && resuming.savesOnServer)
        await savedBills.keepOnServer({ ...entry, tableno, plateitemList: this.till.plateitemList }, overtaken);
      else await savedBills.keepOnDevice(entry);
      sale.keptBill = splitbill;
      this.payments.unsaved.clear();
      return true;
    } catch (error) {
      resuming.savedBill = before;
      tellFailure(this.messages, 'The bill was not saved.', error);
      return false;
    } finally {
      sale.end('save');
      held.release('slow save', 'saving');
    }
  }

  /** On this device, where a table's entry is written over only when staff agree. */
  async savebill(): Promise<boolean> {
    const { resuming, savedBills } = this;
    const table = resuming.savingTable;
    const question = { header: 'Paid data exist', message: 'Do you want to overwrite?', ok: 'Yes' };
    const isTaken = table && (await savedBills.find(this.sale.docket.detail.shopkey, table));
    if (isTaken && !(await askOnce(this.held, 'overwrite', () => this.messages.confirm(question)))) return false;
    resuming.tableHasOtherBill = false;
    return this.saveTempBill();
  }

  /** Should the page be reloaded, the board offers the payment of an unplaced order again. Never fails. */
  async keepUnplaced() {
    const { sale, savedBills } = this;
    const wasKept = this.isUnplacedKept;
    this.isUnplacedKept = holdsPayments(sale.splitbill);
    if (this.isUnplacedKept)
      await savedBills.keepOnDevice(this.entryOf(null)).catch(error => console.warn('A reload would lose it.', error));
    // An earlier entry has yet to be loaded.
    else if (wasKept) await savedBills.dropOf(sale.docket);
  }

  /** After a payment or a refund: an unplaced order that holds no money any more is not worth coming back to. */
  async saveUnfinished() {
    if (!this.billRecord.isNewOrder || holdsPayments(this.sale.splitbill)) return this.saveTempBill();
    await this.clearSavedbill();
    return true;
  }

  /** The other tills show the bill as it was ordered, too. */
  async clearSavedbill() {
    const { sale, billRecord, resuming, savedBills } = this;
    const { shopkey, tableno } = sale.docket.detail;
    const isTables = resuming.savedBill && tableno && !sale.paidbefore && !resuming.tableHasOtherBill && !billRecord.isNewOrder;
    const dropping = [savedBills.dropOf(sale.docket)];
    if (isTables && resuming.savesOnServer)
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
    this.resuming.savedBill = undefined;
    this.payments.unsaved.clear();
    this.sale.keptBill = this.sale.splitbill;
  }
}
