import { inject, Injectable } from '@angular/core';
import { NewOrderPrints } from '#app/auto-confirm';
import {
  Database,
  DeviceClock,
  errorCode,
  errorText,
  FailureLog,
  pause,
  serverTime,
  Timestamp,
  type WriteOutcome,
  type Writes,
} from '#platform';
import {
  type Bill,
  billPath,
  type Changes,
  isPaid,
  type Order,
  orderPath,
  randomKey,
  type Tender,
  toDate,
  uuid,
  voidedShopkey,
  type Written,
} from '#records';
import { type BillContent, BillOutdated, checkPayable, endsUnconfirmed, listsOf, numbersText, type Payment } from '#records/bills';
import { isOff } from '#records/tenders';
import { billOf, tenderPaths, updateEachOrderPayInfo } from './bill-writes';
import { checkGiftcards, GiftcardReturned } from './charged-giftcards';
import { removalOf } from './order-voids';

const LOG_DELAY_MS = 5000;

/** Other documents, which are stored with the bill or not at all. */
type Alongside = (writes: Writes) => void;

/** Every write of a bill. Each is stored or queued, or it fails and leaves one entry in `billerror`. */
@Injectable({ providedIn: 'root' })
export class BillOrderHelper {
  private readonly db = inject(Database);
  private readonly clock = inject(DeviceClock);
  private readonly failures = inject(FailureLog);
  private readonly newOrderPrints = inject(NewOrderPrints);

  addBill(data: Written<Bill>, billId?: string | null, recover?: () => Promise<unknown>): Promise<WriteOutcome> {
    const adding = this.db.batch(writes => writes.set(billPath(billId || uuid()), data), recover);
    return this.logged('add', data, adding);
  }

  /** `subject` names it to staff, should it be queued and then refused. */
  updateBill(billId: string, updatedata: Changes<Bill>, alongside?: Alongside, subject?: string): Promise<WriteOutcome> {
    const fill = (writes: Writes) => {
      writes.update(billPath(billId), updatedata);
      alongside?.(writes);
    };
    return this.logged(billId, updatedata, this.db.batch(fill, undefined, subject));
  }

  /** With its orders, or not at all: the access rules turn it away when another till has changed its payments since they were `known`. */
  voidBill(billId: string, known: Pick<Bill, 'tbldata' | 'revision'>, shopkey: string, alongside: Alongside): Promise<WriteOutcome> {
    const revision = { id: randomKey(), after: known.revision?.id ?? null };
    return this.updateBill(billId, { shopkey: voidedShopkey(shopkey), revision }, alongside, removalOf(known));
  }

  /** Fails with `BillOutdated` as `storePayment` would. For whoever must know before taking money from a gift card. */
  async check(payment: Payment) {
    const { orderkeyArr } = listsOf(payment.tbldata[0]);
    checkPayable(payment, await Promise.all(orderkeyArr.map(orderkey => this.db.current(orderPath(orderkey)))));
  }

  /**
   * Stores the bill, and marks its orders paid, as they are stored now; without a connection, as the device
   * knows them. Fails with `BillOutdated` or `GiftcardReturned`, or when the database refuses. Then nothing was written, and it can be tried again.
   */
  storePayment(payment: Payment): Promise<WriteOutcome> {
    return this.logged('add', billOf(payment), this.send(payment));
  }

  private async send(payment: Payment): Promise<WriteOutcome> {
    const { orderkeyArr } = listsOf(payment.tbldata[0]);
    let found: (Order | undefined)[] = [];
    const isStored = await this.db.transactionNow(async transaction => {
      const [orders, tenders] = await Promise.all([
        Promise.all(orderkeyArr.map(orderkey => transaction.get(orderPath(orderkey)))),
        Promise.all(tenderPaths(payment).map(path => transaction.get(path))),
      ]);
      const payable = orders.flatMap((data, at) => (data ? [{ id: orderkeyArr[at], data }] : []));
      checkPayable(payment, orders);
      await checkGiftcards(payment, transaction);
      if (!tenders.every(tender => tender && isFreeFor(payment.billKey, tender))) throw new BillOutdated('changed', payable);
      transaction.set(billPath(payment.billKey), billOf(payment));
      updateEachOrderPayInfo(transaction, payment, orders);
      found = orders;
      return true;
    });
    if (!isStored) return this.queue(payment, found);
    this.printUnconfirmed(payment, found);
    const learning = orderkeyArr.map(orderkey => this.db.learn(orderPath(orderkey), isPaid));
    const isHeard = (await Promise.all([this.db.learn(billPath(payment.billKey)), ...learning])).every(Boolean);
    // The board would offer the orders once more, so the payment is queued as if its answer had been lost.
    return isHeard ? 'stored' : this.queue(payment, found);
  }

  /**
   * The bill by itself, which is refused only if an earlier try has arrived; then the marks, which the access rules turn away when an order
   * or a payment was changed meanwhile. The orders are then open and the money is free, and the cloud sees to the bill. `found` are the orders
   * as a transaction had them whose answer was lost: the device may know them as done by now.
   */
  private async queue(taken: Payment, found: (Order | undefined)[]): Promise<WriteOutcome> {
    const { orderkeyArr } = listsOf(taken.tbldata[0]);
    const orders = await Promise.all(orderkeyArr.map(orderkey => this.db.cached(orderPath(orderkey))));
    checkPayable(taken, orders);
    // Nobody pays before ordering: with a device's clock set back, the cash would be in no report of the day.
    const ordered = orders.map(order => Number(toDate(order?.orderinfo.orderdate)) || 0);
    const payment = { ...taken, paidAt: taken.paidAt ?? Timestamp.fromMillis(Math.max(Number(this.clock.now()), ...ordered)) };
    const bill = billOf(payment);
    const leftToCloud = () => Promise.resolve();
    // One that was stored before gets its new prices and payments.
    const adding = taken.paidAt
      ? this.db.batch(writes => writes.update(billPath(taken.billKey), bill), leftToCloud)
      : this.addBill({ ...bill, queued: { clears: !!taken.clears } }, taken.billKey, leftToCloud);
    const marking = this.db.batch(writes => updateEachOrderPayInfo(writes, payment, orders, true), leftToCloud, subjectOf(taken));
    await adding;
    this.printUnconfirmed(taken, found.length ? found : orders);
    return marking;
  }

  private printUnconfirmed(payment: Payment, orders: (Order | undefined)[]) {
    const { orderkeyArr } = listsOf(payment.tbldata[0]);
    for (const [at, order] of orders.entries())
      if (order && endsUnconfirmed(payment, order)) this.newOrderPrints.printConfirmed(order.detail.shopkey, orderkeyArr[at], order);
  }

  private async logged<T>(billId: string, updatedata: object, writing: Promise<T>): Promise<T> {
    try {
      return await writing;
    } catch (failure) {
      const error = { code: errorCode(failure), message: errorText(failure) };
      // Another till was faster.
      if (!(failure instanceof BillOutdated || failure instanceof GiftcardReturned))
        void pause(LOG_DELAY_MS).then(() => this.failures.record('billerror', { billId, updatedata, error, createdDate: serverTime() }));
      throw failure;
    }
  }
}

/** Another till has neither taken it off nor put it on another bill. */
const isFreeFor = (billKey: string, tender: Tender) => tender.bill === billKey || (tender.bill === null && !isOff(tender));

/** Names it to staff, should it be queued and then refused. */
const subjectOf = ({ tbldata: [docket] }: BillContent) => `the payment of ${numbersText(listsOf(docket).ordernoArr)}`;
