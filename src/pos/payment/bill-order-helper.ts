import { Injectable } from '@angular/core';
import {
  Database,
  errorCode,
  errorText,
  FailureLog,
  Held,
  isUnreachable,
  pause,
  serverTime,
  Timestamp,
  type Transaction,
  Turns,
  unlessSilent,
  type WriteOutcome,
  type Writes,
} from '#platform';
import {
  type Bill,
  billPath,
  type Changes,
  isPaid,
  isVoided,
  moneyText,
  type Order,
  orderPath,
  randomKey,
  type PaidEntry,
  sumOf,
  uuid,
  voidedShopkey,
  type Written,
} from '#records';
import {
  type BillContent,
  BillOutdated,
  billsOfOrders,
  checkPayable,
  holdsPayments,
  keptOf,
  listsOf,
  ordersOn,
  overpaidOn,
  paidByFields,
  paidOn,
  type Payment,
  paymentFields,
  refundFields,
  subBillsOf,
} from '#records/bills';
import { leftText, NO_REFUNDS, paymentsOf, refundableOf, takenOffText, withoutTenders } from '#records/tenders';
import { askOnce, Messages } from '#ui';
import {
  billOf,
  changesIn,
  marksInTurn,
  markTenders,
  paydateOf,
  readStored,
  revisionAfter,
  revisionOn,
  tenderPaths,
  toBeStored,
  writeAmendment,
  writeBill,
} from './bill-writes';
import { removalOf } from './order-voids';
import { checkGiftcards, checkKnownReturns, GiftcardReturned } from './charged-giftcards';
import { LatePayments } from './late-payments';
import { type MergedBill, mergedBill, paymentsBeyond, refundedTwice, takesPlaceOf } from './payatshop/rules/merge';
import { isUnpaid, SavedBills } from './saved-bills';

const LOG_DELAY_MS = 5000;

/** For staff whose till has taken money without a connection. */
const adviceWhen = {
  paid: 'Both bills are in the payment history. If the guests have paid twice, please refund one of them.',
  changed: 'Please check it out again: the payment is on its bill.',
  returned: 'Please check it out again: that money is still due.',
};

/** Other documents, which are stored with the bill or not at all. */
type Alongside = (writes: Writes) => void;

/** A change to the payments of a stored bill, which was made of the one `before`. */
type Amendment = Payment & Required<Pick<Payment, 'before' | 'isAnew'>>;

const CHECK_PAYMENT = 'Please check this payment';

export const changedElsewhere = (ordernoArr: string[]) =>
  `The bill of #${ordernoArr.join(', #')} was also changed on another device. Please check its payments.`;

/** Every write of a bill. Each is stored or queued, or it fails and leaves one entry in `billerror`. */
@Injectable({ providedIn: 'root' })
export class BillOrderHelper {
  /** The changes that wait for their turn on a bill. */
  private readonly turns = new Turns();
  /** The bills that staff are being told to check: a late payment and the change before it may both ask for it. */
  private readonly told = new Held();

  constructor(
    private readonly db: Database,
    private readonly failures: FailureLog,
    private readonly messages: Messages,
    private readonly latePayments: LatePayments,
    private readonly savedBills: SavedBills,
  ) {}

  addBill(data: Written<Bill>, billId?: string | null, alongside?: Alongside): Promise<WriteOutcome> {
    const adding = this.db.batch(writes => {
      writes.set(billPath(billId || uuid()), data);
      alongside?.(writes);
    });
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
  async voidBill(billId: string, known: BillContent, shopkey: string, alongside: Alongside): Promise<WriteOutcome> {
    const stored = await unlessSilent(this.db.current(billPath(billId))).catch(() => undefined);
    const removed = { shopkey: voidedShopkey(shopkey), revision: revisionAfter(stored, known) };
    return this.updateBill(billId, removed, alongside, removalOf(known));
  }

  /**
   * Changes a bill's payments. The access rules turn away a write that has missed another till's: the change is then made on the bill
   * as it is stored by now, and the outcome is that bill. When the connection comes back only later, `mergedLate` gets it.
   */
  async amendBill(change: Amendment, mergedLate: (bill: MergedBill) => void): Promise<MergedBill | undefined> {
    const { billKey, before, data, tbldata } = change;
    const known = await unlessSilent(this.db.current(billPath(billKey))).catch(() => undefined);
    const amendment = { ...change, revision: revisionAfter(known, before) };
    let merged: MergedBill | undefined;
    const send = (isLate: () => boolean) =>
      this.db.batch(
        writes => writeAmendment(writes, amendment, amendment),
        async () => (merged = isLate() ? undefined : await this.catchUp(billKey)),
      );
    await this.logged(billKey, { data, tbldata }, this.noted(amendment, send, mergedLate));
    return merged;
  }

  /** The device notes it until the server has answered. What is refused after `send` has returned is left to `settle`. */
  private async noted(
    payment: Payment,
    send: (isLate: () => boolean) => Promise<WriteOutcome>,
    mergedLate?: (bill: MergedBill) => void,
  ): Promise<WriteOutcome> {
    await this.latePayments.keep(payment);
    let outcome: WriteOutcome | undefined;
    try {
      return (outcome = await send(() => outcome === 'queued'));
    } finally {
      if (outcome === 'queued') void this.settle(payment.billKey).then(bill => bill && mergedLate?.(bill));
      else await this.latePayments.forget(payment);
    }
  }

  /** Makes the change on the stored bill, unless that holds it. */
  private async amendStored(amendment: Payment, isLate: boolean): Promise<MergedBill | undefined> {
    const { billKey, isAnew, revision } = amendment;
    const before = amendment.before!;
    const made = await this.db.transaction(async transaction => {
      const { stored, absorbs } = await readStored(transaction, amendment);
      if (!stored) throw Object.assign(new Error('The bill has been removed.'), { code: 'not-found' });
      if (changesIn(stored).includes(revision!.id)) return undefined;
      const own = withoutTaken(amendment, (await this.lookFor(amendment, transaction)).gone);
      const merged = mergedBill(before, own, stored, isAnew && takesPlaceOf(stored, own, !before.isCompleted));
      writeAmendment(transaction, { ...own, absorbs, revision: revisionOn(stored, revision) }, merged, stored);
      return {
        merged,
        isAstray: isVoided(stored.shopkey) || merged.data.some(overpaidOn),
        onlinepay: !!stored.onlinepay,
        paidAt: stored.createdDate,
      };
    });
    if (!made) return undefined;
    const { merged, isAstray, onlinepay, paidAt } = made;
    const [docket] = merged.tbldata;
    if (merged.unbooked.length) void this.tell('Refund not booked', refundedTwice(docket, merged.unbooked, isLate));
    else if (isLate && isAstray && hasTendered(amendment)) this.tellJoined(amendment);
    const refunds = refundFields(docket.orderinfo, {});
    await this.updateEachOrderPayInfo({ billKey, onlinepay }, listsOf(docket).orderkeyArr, refunds).catch(error =>
      console.warn("The orders' refund figures are out of date.", error),
    );
    // This till has taken a payment off, and opened the orders again. The other has seen to that payment.
    if (before.isCompleted && !isPaidUp(amendment) && isPaidUp(merged))
      await this.write({ billKey, before: { ...merged, isCompleted: false }, data: merged.data, tbldata: merged.tbldata, paidAt });
    return merged;
  }

  /**
   * Each order by itself, so that one that was deleted does not hold up the others. An order whose guests have paid twice shows only the
   * refunds of the bill that it names. One that was paid online names none.
   */
  async updateEachOrderPayInfo(bill: { billKey: string; onlinepay: boolean }, orderkeys: string[], update: Changes<Order>) {
    if (!Object.keys(update).length) return;
    const isOwn = ({ orderinfo: { paid, billKey } }: Order) => (billKey ? billKey === bill.billKey : paid !== 'app-paid' || bill.onlinepay);
    const isDeleted = (orderkey: string) => this.db.get(orderPath(orderkey)).then(order => !order);
    const updating = orderkeys.map(async orderkey => {
      const order = await this.db.current(orderPath(orderkey)).catch(() => undefined);
      if (order && !isOwn(order)) return;
      const isRefunded = order && update['orderinfo.refunded'];
      const instead = isRefunded && (await this.fieldsWhenGivenBack(orderkey, order, bill.billKey, orderkeys));
      await this.db
        .update(orderPath(orderkey), instead || update)
        .catch(async error => (await isDeleted(orderkey)) || Promise.reject(error));
    });
    await Promise.all(updating);
  }

  /**
   * The mark "refunded" takes an order out of the sales. It does not hold for one that is still to be paid, nor for one that its guests have
   * also paid on another bill, which then takes the place of this one. Nothing when the order counts as refunded.
   */
  private async fieldsWhenGivenBack(orderkey: string, { orderinfo, detail }: Order, billKey: string, orderkeys: string[]) {
    if (!orderinfo.paid) return refundFields(NO_REFUNDS, {});
    if (orderinfo.paid !== 'paid') return undefined;
    const bills = await this.db.currentList(billsOfOrders(detail.shopkey, [orderkey])).catch(() => []);
    const other = bills.find(({ id, data: bill }) => {
      // An old one may lack its sub-bills or its docket.
      const [own, parts] = [ordersOn(bill), bill.data ?? []];
      const isPaidBill = !bill.onlinepay && holdsPayments(parts) && parts.every(part => part.paydone);
      return id !== billKey && isPaidBill && own.includes(orderkey) && own.every(key => orderkeys.includes(key));
    });
    if (!other) return undefined;
    const refunds = { ...NO_REFUNDS, ...other.data.tbldata?.[0]?.orderinfo };
    return { ...paidByFields(other.id, other.data), ...refundFields(refunds, {}) };
  }

  /** Fails with `BillOutdated` as `storePayment` would. For whoever must know before taking money from a gift card. */
  async check(payment: Payment) {
    const { orderkeyArr } = listsOf(payment.tbldata[0]);
    checkPayable(payment, await Promise.all(orderkeyArr.map(orderkey => this.db.current(orderPath(orderkey)))));
  }

  /**
   * Stores the bill and marks its orders paid, as they are stored now; without a connection, as the device knows them.
   * Fails with `BillOutdated` or `GiftcardReturned`, or when the database refuses. Then nothing was written, and it can be tried again.
   */
  async storePayment(taken: Payment): Promise<WriteOutcome> {
    // By one name, should the first try arrive and its answer be lost.
    const payment = taken.before ? { ...taken, revision: { id: randomKey() } } : taken;
    const outcome = await this.logged(taken.before ? taken.billKey : 'add', billOf(payment), this.send(payment));
    // It may have been opened before the connection came back.
    if (outcome === 'stored') void this.tellUnfinished(payment);
    return outcome;
  }

  private async send(payment: Payment): Promise<WriteOutcome> {
    const attempt = new AbortController();
    if (!this.db.offline) {
      try {
        // The server must first have what this device queued earlier, which may be the orders themselves.
        const isInStep = await unlessSilent(this.db.delivered().then(() => true));
        if (isInStep && (await unlessSilent(this.store(payment, attempt.signal)))) return 'stored';
      } catch (error) {
        if (!isUnreachable(error)) throw error;
      }
    }
    // It would start over when the connection is back, and write over what has become of the bill since.
    attempt.abort();
    return this.queue(payment);
  }

  /** False when the board has not heard of it. It would offer the orders once more, so the payment is queued as if its answer had been lost. */
  private async store(payment: Payment, attempt: AbortSignal) {
    const { isJoined, overtaken } = await this.write(payment, attempt);
    if (overtaken) throw overtaken;
    if (isJoined) this.tellJoined(payment);
    const paths = [billPath(payment.billKey), ...listsOf(payment.tbldata[0]).orderkeyArr.map(orderPath)];
    const learning = await Promise.all(paths.map(path => this.db.learn(path)));
    return learning.every(Boolean);
  }

  /** A payment that was `overtaken` leaves its orders alone. Its bill is stored all the same once the money has been taken offline. */
  private write(payment: Payment, attempt?: AbortSignal) {
    const { billKey, tbldata, drops = [], paidAt, before, revision } = payment;
    const { orderkeyArr } = listsOf(tbldata[0]);
    const isOwn = (order: Order | undefined) => !!order && isPaid(order) && order.orderinfo.billKey === billKey;
    const isMarked = (order: Order | undefined) => !order || isOwn(order);
    return this.db.transaction(async transaction => {
      attempt?.throwIfAborted();
      const orders = await Promise.all(orderkeyArr.map(orderkey => transaction.get(orderPath(orderkey))));
      const { free, gone } = await this.lookFor(payment, transaction);
      const { stored, absorbs } = before || revision ? await readStored(transaction, payment) : {};
      const bill = toBeStored(payment, stored, orders.some(isOwn) && orders.every(isMarked));
      const isJoined = !!bill && bill.data !== payment.data;
      if (!bill && orders.every(isMarked)) return { isJoined };

      const { tbldata: billed } = bill ?? stored ?? payment;
      const payable = orders.flatMap((data, at) => (data ? [{ id: orderkeyArr[at], data }] : []));
      // Another till's bill holds, which is of other orders too and has not paid all of these: they are to be checked out again.
      const isOfOthers = !orders.every(isMarked) && listsOf(billed[0]).orderkeyArr.some(orderkey => !orderkeyArr.includes(orderkey));
      const overtaken =
        (await checkAll(payment, orders, transaction)) ??
        (isOfOthers || (!paidAt && gone.length) ? new BillOutdated('changed', payable) : undefined);
      const latest = { ...payment, absorbs, revision: (before || revision) && revisionOn(stored, revision) };
      if (bill && (!overtaken || paidAt)) writeBill(transaction, latest, bill, stored);
      // Also where the bill had arrived by itself, and its orders refused their marks.
      if (bill ? !overtaken || paidAt : stored) for (const path of free) transaction.update(path, { bill: billKey });
      if (overtaken) return { isJoined, overtaken };
      for (const { id, data } of payable)
        transaction.update(orderPath(id), paymentFields({ ...payment, tbldata: billed }, data, paydateOf(payment)));
      for (const path of drops) transaction.delete(path);
      return { isJoined, gone };
    });
  }

  /** Those of its tenders that are `gone` were taken off by another till, or put on another bill. */
  private async lookFor(payment: Payment, transaction: Transaction) {
    const { tenders = [], billKey } = payment;
    const paths = tenderPaths(payment);
    const found = await Promise.all(paths.map(path => transaction.get(path)));
    const isFree = (at: number) => found[at]?.bill === null && !found[at].off;
    // One that is not there yet is still on its way from this device.
    const isGone = (at: number) => !!found[at] && !isFree(at) && found[at].bill !== billKey;
    return { free: paths.filter((_, at) => isFree(at)), gone: tenders.filter((_, at) => isGone(at)) };
  }

  /**
   * The money has been taken, so the bill is stored whatever has become of its orders. The access rules turn away the mark
   * "paid" on orders that were changed or paid meanwhile, or whose gift card has got its money back, and a bill that has missed
   * another till's change. `settle` then sees to it, also after a restart.
   */
  private async queue(taken: Payment): Promise<WriteOutcome> {
    const path = billPath(taken.billKey);
    const { orderkeyArr } = listsOf(taken.tbldata[0]);
    const orders = await Promise.all(orderkeyArr.map(orderkey => this.db.cached(orderPath(orderkey))));
    checkPayable(taken, orders);
    checkKnownReturns(taken, orders);
    const known = taken.before && (await this.db.cached(path).catch(() => undefined));
    // An earlier try may have arrived although its answer was lost. The access rules then keep what has been refunded since.
    const revision = { ...revisionAfter(known, taken.before), ...taken.revision };
    const payment = { ...taken, revision, paidAt: taken.paidAt ?? Timestamp.now() };
    const markOrders = (writes: Writes) => {
      writeBill(writes, payment, payment);
      for (const [at, order] of orders.entries())
        if (order) writes.update(orderPath(orderkeyArr[at]), marksInTurn(order, paymentFields(payment, order, payment.paidAt)));
      for (const drop of payment.drops ?? []) writes.delete(drop);
      markTenders(writes, payment);
    };
    return this.noted(payment, async isLate => {
      // Dated by its arrival, then moved to its own day, whose report may be stored: only a change recounts it. By itself, because the
      // orders may refuse their marks.
      const arriving = this.db.batch(writes => writes.set(path, billOf({ ...taken, revision })), leftToNext);
      const dating = this.db.batch(writes => writes.update(path, { createdDate: payment.paidAt }), leftToNext);
      const marking = this.db.batch(markOrders, () => (isLate() ? leftToNext() : this.settlePayment(payment)));
      const [, , outcome] = await Promise.all([arriving, dating, marking]);
      return outcome;
    });
  }

  /** Sees to it that what was queued for a bill reaches it and its orders, and tells staff when another till was faster. Never fails. */
  async settle(billKey: string): Promise<MergedBill | undefined> {
    try {
      await this.db.delivered();
      return await this.catchUp(billKey, true);
    } catch (error) {
      console.warn('A late payment is looked at again when the board is shown.', error);
      return undefined;
    }
  }

  /** Does what the device has noted for a bill, in the order in which it was made: a tender that was taken off again would come back. */
  private catchUp(billKey: string, isLate = false) {
    return this.turns.take(billKey, async () => {
      let merged: MergedBill | undefined;
      for (const payment of await this.latePayments.of(billKey)) {
        try {
          merged = await (payment.paidAt ? this.settlePayment(payment) : this.amendStored(payment, isLate));
        } catch (error) {
          if (!isLate || !['permission-denied', 'not-found'].includes(errorCode(error) ?? '')) throw error;
          this.tellRefused(payment, error);
        }
        await this.latePayments.forget(payment);
      }
      return merged;
    });
  }

  /** Nobody needs to hear of a refund on a bill that was removed meanwhile. */
  private tellRefused(payment: Payment, error: unknown) {
    if (hasTendered(payment))
      this.db.refusedLater.next({ paths: [billPath(payment.billKey)], subject: `the payment of ${numbersOf(payment)}`, error });
  }

  private async settlePayment(payment: Payment) {
    const { isJoined, overtaken, gone = [] } = await this.write(payment);
    if (isJoined) this.tellJoined(payment);
    const missing = sumOf(paymentsOf(payment.data).filter(isAmong(gone)), keptOf);
    if (missing) void this.tell(CHECK_PAYMENT, takenOffText(missing, listsOf(payment.tbldata[0]).ordernoArr));
    if (overtaken) this.tellOvertaken(payment, overtaken);
    else {
      await this.savedBills.close(payment.tbldata[0]);
      await this.tellUnfinished(payment);
    }
    return undefined;
  }

  /** A part had been paid on a bill that this till never saw. Its orders are paid now, so nobody would complete it. Never fails. */
  private async tellUnfinished({ billKey, tbldata: [docket] }: Payment) {
    try {
      const query = billsOfOrders(docket.detail.shopkey, listsOf(docket).orderkeyArr);
      const bills = await this.db.list(query, { serverOnly: true });
      for (const bill of bills) {
        const { id, data } = bill;
        const parts = subBillsOf([bill]);
        if (id === billKey || parts.every(part => part.paydone)) continue;
        const orders = await Promise.all(data.orderkeyArr.map(orderkey => this.db.current(orderPath(orderkey))));
        // The money still counts for one that is unpaid.
        if (orders.some(isUnpaid)) continue;
        // What it had sold before it got more orders stays sold.
        const hasSold = orders.some(order => (order?.orderinfo.billKey ?? id) === id);
        const left = parts.filter(part => !hasSold || !part.paydone);
        const others = subBillsOf(bills.filter(other => other !== bill));
        const amount = sumOf(paymentsBeyond(others, left), refundableOf);
        const ordernoArr = data.ordernoArr ?? orders.flatMap(order => order?.orderinfo.orderno ?? []);
        if (amount) void askOnce(this.told, id, () => this.tell(CHECK_PAYMENT, leftText(amount, ordernoArr)));
      }
    } catch (error) {
      console.warn('Staff do not hear of what may have been paid on another bill.', error);
    }
  }

  private tellJoined({ tbldata }: Payment) {
    const message = changedElsewhere(listsOf(tbldata[0]).ordernoArr);
    void askOnce(this.told, message, () => this.tell(CHECK_PAYMENT, message));
  }

  private tellOvertaken(payment: Payment, error: BillOutdated | GiftcardReturned) {
    const taken = `${moneyText(sumOf(payment.data, paidOn))} was taken for ${numbersOf(payment)} without a connection.`;
    void this.tell(CHECK_PAYMENT, `${taken} ${error.message} ${adviceWhen[error.reason]}`);
  }

  private tell(header: string, message: string) {
    return this.messages.alert({ header, message, backdropDismiss: false });
  }

  private async logged<T>(billId: string, updatedata: object, writing: Promise<T>): Promise<T> {
    try {
      return await writing;
    } catch (failure) {
      const error = { code: errorCode(failure), message: errorText(failure) };
      if (!isOvertaken(failure))
        void pause(LOG_DELAY_MS).then(() => this.failures.record('billerror', { billId, updatedata, error, createdDate: serverTime() }));
      throw failure;
    }
  }
}

const isAmong =
  (tenders: string[]) =>
  ({ tender = '' }: PaidEntry) =>
    tenders.includes(tender);

const withoutTaken = (payment: Payment, gone: string[]): Payment =>
  gone.length
    ? {
        ...payment,
        tenders: payment.tenders?.filter(id => !gone.includes(id)),
        data: payment.data.map(part => withoutTenders(part, isAmong(gone))),
      }
    : payment;

const isPaidUp = ({ data }: BillContent) => data.every(part => part.paydone);

/** Another till was faster. */
const isOvertaken = (error: unknown): error is BillOutdated | GiftcardReturned =>
  error instanceof BillOutdated || error instanceof GiftcardReturned;

/** What refuses the bill by itself refuses it with its orders too. */
const leftToNext = () => Promise.resolve();

const numbersOf = ({ tbldata }: Payment) => `#${listsOf(tbldata[0]).ordernoArr.join(', #')}`;

/** Other changes only give money back. */
const hasTendered = ({ before, data }: Payment) => paymentsBeyond(before?.data ?? [], data).length > 0;

/** Gives the reason when another till was faster. */
async function checkAll(payment: Payment, orders: (Order | undefined)[], transaction: Transaction) {
  try {
    checkPayable(payment, orders);
    await checkGiftcards(payment, transaction);
    return undefined;
  } catch (error) {
    if (isOvertaken(error)) return error;
    throw error;
  }
}
