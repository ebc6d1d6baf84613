import { Injectable } from '@angular/core';
import {
  Database,
  errorCode,
  errorText,
  FailureLog,
  isUnreachable,
  pause,
  serverTime,
  Timestamp,
  type Transaction,
  unlessSilent,
  type WriteOutcome,
  type Writes,
} from '#platform';
import {
  type Bill,
  billPath,
  type Changes,
  isPaid,
  moneyText,
  type Order,
  orderPath,
  OrderState,
  randomKey,
  sumOf,
  uuid,
  type Written,
} from '#records';
import { type BillContent, BillOutdated, checkPayable, listsOf, paidOn, type Payment, paymentFields, refundFields } from '#records/bills';
import { Messages } from '#ui';
import { dropCashOuts } from './cash-outs';
import { checkGiftcards, checkKnownReturns, GiftcardReturned } from './charged-giftcards';
import { LatePayments } from './late-payments';
import { mergedBill, paymentsBeyond, refundedTwice } from './payatshop/rules/merge';
import { haveSamePayments } from './payatshop/rules/restore';
import { SavedBills } from './saved-bills';

const LOG_DELAY_MS = 5000;

/** For staff whose till has taken money without a connection. */
const adviceWhen = {
  paid: 'Both bills are in the payment history. If the guests have paid twice, please refund one of them.',
  changed: 'Please check it out again: the payment is on its bill.',
  returned: 'Please check it out again: that money is still due.',
};

/** Other documents, which are stored with the bill or not at all. */
type Alongside = (writes: Writes) => void;

export interface Amendment {
  changes: Changes<Bill>;
  /** Other stored bills, which go into this one. */
  absorbs: string[];
  /** The bill as the changes found it, and as they leave it. */
  before: BillContent;
  own: BillContent;
  /** What to write instead, when another till has changed its payments meanwhile. */
  mergedWith(stored: Bill): Changes<Bill>;
  /** That has been stored: at once, or when the connection came back. */
  merged(): void;
}

const NO_SUCH_REVISION = 'missed';
const revisionOf = (bill: Bill | undefined) => bill?.revision?.id ?? null;

export const changedElsewhere = (ordernoArr: string[]) =>
  `The bill of #${ordernoArr.join(', #')} was also changed on another device. Please check its payments.`;

/** Every write of a bill. Each is stored or queued, or it fails and leaves one entry in `billerror`. */
@Injectable({ providedIn: 'root' })
export class BillOrderHelper {
  /** The revisions of queued payments whose arrival is being waited for. */
  private readonly settling = new Set<string>();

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

  updateBill(billId: string, updatedata: Changes<Bill>, alongside?: Alongside): Promise<WriteOutcome> {
    const updating = this.db.batch(writes => {
      writes.update(billPath(billId), updatedata);
      alongside?.(writes);
    });
    return this.logged(billId, updatedata, updating);
  }

  /** Changes a bill's payments. The access rules turn away a write that has missed another till's, and it is then merged with that. */
  async amendBill(billId: string, amendment: Amendment, alongside: Alongside): Promise<WriteOutcome> {
    const path = billPath(billId);
    const { before, own } = amendment;
    const id = randomKey();
    const write = (writes: Writes, changes: Changes<Bill>, revision: Bill['revision']) => {
      writes.update(path, { ...changes, revision });
      alongside(writes);
    };
    let merging: Promise<void> | undefined;
    const merge = async () => {
      await this.db.transaction(async transaction => {
        const stored = await storedBill(transaction, billId, amendment.absorbs);
        // By another name: what was queued after the refused write has missed the other till's change too.
        write(transaction, stored ? amendment.mergedWith(stored) : amendment.changes, { id: randomKey() });
      });
      amendment.merged();
    };
    const known = await unlessSilent(this.db.current(path)).catch(() => undefined);
    const after = !known || haveSamePayments(known.data, before.data) ? revisionOf(known) : NO_SUCH_REVISION;
    const amending = this.db.batch(
      writes => write(writes, amendment.changes, { id, after }),
      () => (merging = merge()),
    );
    const outcome = await this.logged(billId, amendment.changes, amending);
    // A tender could have been taken off again by then, and would come back.
    if (outcome === 'queued' && !paymentsBeyond(before.data, own.data).length)
      await this.keepRefund({ ...own, billKey: billId, before, revision: { id } }, () => merging);
    return outcome;
  }

  /** For `settle`, should the app end before the server has answered. */
  private async keepRefund(late: Payment, merging: () => Promise<void> | undefined) {
    const { id } = late.revision!;
    this.settling.add(id);
    await this.latePayments.keep(late);
    const answered = this.db.delivered().then(merging);
    void answered.then(
      () => this.latePayments.forget(late),
      () => this.settling.delete(id),
    );
  }

  /** Refunds on a stored bill from before a restart, which may have been turned away. */
  private async refundLate({ billKey, before, data, tbldata, revision }: Payment) {
    const path = billPath(billKey);
    const merged = await this.db.transaction(async transaction => {
      const stored = await transaction.get(path).catch(error => {
        // Of the shop's staff, only some may read a bill that was voided meanwhile.
        if (errorCode(error) !== 'permission-denied') throw error;
      });
      if (!stored || !before || stored.revision?.id === revision?.id) return undefined;
      const gone = paymentsBeyond(stored.data, data);
      const own = data.map(bill => ({ ...bill, paid: bill.paid?.filter(entry => !gone.includes(entry)) }));
      const merged = mergedBill(before, { data: own, tbldata }, stored);
      if (haveSamePayments(merged.data, stored.data)) return merged;
      transaction.update(path, { data: merged.data, tbldata: merged.tbldata, updatedDate: serverTime(), revision: { id: randomKey() } });
      dropCashOuts(transaction, stored.shopkey, before.data, merged.data);
      return merged;
    });
    if (!merged) return;
    const [docket] = merged.tbldata;
    await this.updateEachOrderPayInfo(listsOf(docket).orderkeyArr, refundFields(docket.orderinfo, {}));
    if (merged.unbooked.length) this.tellLate(refundedTwice(docket, merged.unbooked, true));
  }

  /** Each order by itself, so that one that was deleted does not hold up the others. */
  async updateEachOrderPayInfo(orderkeys: string[], update: Changes<Order>) {
    if (!Object.keys(update).length) return;
    const isDeleted = (orderkey: string) => this.db.get(orderPath(orderkey)).then(order => !order);
    const updating = orderkeys.map(orderkey =>
      this.db.update(orderPath(orderkey), update).catch(async error => (await isDeleted(orderkey)) || Promise.reject(error)),
    );
    await Promise.all(updating);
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
  storePayment(payment: Payment): Promise<WriteOutcome> {
    return this.logged(payment.before ? payment.billKey : 'add', billOf(payment), this.send(payment));
  }

  private async send(payment: Payment): Promise<WriteOutcome> {
    const attempt = new AbortController();
    if (!this.db.offline) {
      try {
        // The server must first have what this device queued earlier, which may be the orders themselves.
        const isInStep = await unlessSilent(this.db.delivered().then(() => true));
        if (isInStep && (await unlessSilent(this.store(payment, attempt.signal).then(() => true)))) return 'stored';
      } catch (error) {
        if (!isUnreachable(error)) throw error;
      }
    }
    // It would start over when the connection is back, and write over what has become of the bill since.
    attempt.abort();
    return this.queue(payment);
  }

  private async store(payment: Payment, attempt?: AbortSignal) {
    const { overtaken } = await this.write(payment, attempt);
    if (overtaken) throw overtaken;
  }

  /** A payment that was `overtaken` leaves its orders alone. Its bill is stored all the same once the money has been taken offline. */
  private write(payment: Payment, attempt?: AbortSignal) {
    const { billKey, tbldata, drops = [], paidAt } = payment;
    const { orderkeyArr } = listsOf(tbldata[0]);
    const isOwn = (order: Order | undefined) => !!order && isPaid(order) && order.orderinfo.billKey === billKey;
    const isMarked = (order: Order | undefined) => !order || isOwn(order);
    return this.db.transaction(async transaction => {
      attempt?.throwIfAborted();
      const orders = await Promise.all(orderkeyArr.map(orderkey => transaction.get(orderPath(orderkey))));
      const bill = await toBeStored(payment, transaction, orders.some(isOwn) && orders.every(isMarked));
      const isJoined = !!bill && bill.data !== payment.data;
      if (!bill && orders.every(isMarked)) return { isJoined };

      const overtaken = await checkAll(payment, orders, transaction);
      // A transaction has missed nothing, and so names no revision that it comes after.
      const latest = { ...payment, revision: payment.revision && { id: payment.revision.id } };
      if (bill && (!overtaken || paidAt)) writeBill(transaction, latest, bill);
      if (overtaken) return { isJoined, overtaken };
      for (const [at, order] of orders.entries())
        if (order) transaction.update(orderPath(orderkeyArr[at]), paymentFields(payment, order, paydateOf(payment)));
      for (const path of drops) transaction.delete(path);
      return { isJoined };
    });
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
    const isMadeOf = !known || haveSamePayments(known.data, taken.before!.data);
    // An earlier try may have arrived although its answer was lost. The access rules then keep what has been refunded since.
    const revision = { id: randomKey(), after: isMadeOf ? revisionOf(known) : NO_SUCH_REVISION };
    const payment = { ...taken, revision, paidAt: Timestamp.now() };
    const markOrders = (writes: Writes) => {
      writeBill(writes, payment, payment);
      for (const [at, order] of orders.entries())
        if (order) writes.update(orderPath(orderkeyArr[at]), { ...paymentFields(payment, order, payment.paidAt), ...inTurn(order) });
      for (const drop of payment.drops ?? []) writes.delete(drop);
    };
    await this.latePayments.keep(payment);
    let isQueued = false;
    try {
      // Dated by its arrival, then moved to its own day, whose report may be stored: only a change recounts it. By itself, because the
      // orders may refuse their marks.
      const arriving = this.db.batch(writes => writes.set(path, billOf({ ...taken, revision })), leftToNext);
      const dating = this.db.batch(writes => writes.update(path, { createdDate: payment.paidAt }), leftToNext);
      const marking = this.db.batch(markOrders, () => (isQueued ? leftToNext() : this.store(payment)));
      const [, , outcome] = await Promise.all([arriving, dating, marking]);
      isQueued = outcome === 'queued';
      return outcome;
    } finally {
      if (isQueued) void this.settle(payment);
      else await this.latePayments.forget(payment);
    }
  }

  /** Sees to it that a queued payment or refund reaches its bill and its orders, and tells staff when another till was faster. Never fails. */
  async settle(payment: Payment) {
    const { id } = payment.revision!;
    if (this.settling.has(id)) return;
    this.settling.add(id);
    try {
      await this.db.delivered();
      if (payment.paidAt) await this.settlePayment(payment);
      else await this.refundLate(payment);
    } catch (error) {
      this.settling.delete(id);
      // After any other failure the board tries again.
      if (errorCode(error) !== 'permission-denied') return;
      this.db.refusedLater.next({ paths: [billPath(payment.billKey)], subject: `the payment of ${numbersOf(payment)}`, error });
    }
    await this.latePayments.forget(payment);
  }

  private async settlePayment(payment: Payment) {
    const { isJoined, overtaken } = await this.write(payment);
    if (isJoined) this.tellLate(changedElsewhere(listsOf(payment.tbldata[0]).ordernoArr));
    if (overtaken) this.tellOvertaken(payment, overtaken);
    else await this.savedBills.close(payment.tbldata[0], payment.saved);
  }

  private tellOvertaken(payment: Payment, error: BillOutdated | GiftcardReturned) {
    const taken = `${moneyText(sumOf(payment.data, paidOn))} was taken for ${numbersOf(payment)} without a connection.`;
    this.tellLate(`${taken} ${error.message} ${adviceWhen[error.reason]}`);
  }

  private tellLate(message: string) {
    void this.messages.alert({ header: 'Please check this payment', message, backdropDismiss: false });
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

/** Another till was faster. */
const isOvertaken = (error: unknown): error is BillOutdated | GiftcardReturned =>
  error instanceof BillOutdated || error instanceof GiftcardReturned;

/** What refuses the bill by itself refuses it with its orders too. */
const leftToNext = () => Promise.resolve();

const paydateOf = ({ paidAt }: Payment) => paidAt ?? serverTime();

/** The stored bill, with the payments of those that go into it. */
async function storedBill(transaction: Transaction, billKey: string, absorbs: string[] = []): Promise<Bill | undefined> {
  const [bill, ...others] = await Promise.all([billKey, ...absorbs].map(id => transaction.get(billPath(id))));
  return bill && { ...bill, data: [bill, ...others].flatMap(other => other?.data ?? []) };
}

/** The bill with what another till has changed meanwhile; nothing when the database has it already, or had it until its order was cancelled. */
async function toBeStored(payment: Payment, transaction: Transaction, hasArrived: boolean): Promise<BillContent | undefined> {
  const { billKey, before, revision, absorbs } = payment;
  const stored = (before || revision) && (await storedBill(transaction, billKey, absorbs));
  if (!stored) return revision && hasArrived ? undefined : payment;
  if (revision && revision.id === stored.revision?.id) return undefined;
  // Of a first bill, an earlier try had arrived. It may have been refunded since: here or on another till.
  if (!before) return stored.revision ? undefined : payment;
  return mergedBill(before, payment, stored, true);
}

function writeBill(writes: Writes, payment: Payment, { data, tbldata }: BillContent) {
  writes.set(billPath(payment.billKey), billOf({ ...payment, data, tbldata }));
  for (const id of payment.absorbs ?? []) writes.delete(billPath(id));
}

const numbersOf = ({ tbldata }: Payment) => `#${listsOf(tbldata[0]).ordernoArr.join(', #')}`;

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

function billOf(payment: Payment): Written<Bill> {
  const { data, tbldata, before, revision = before && { id: randomKey() } } = payment;
  const shopkey = tbldata[0].detail.shopkey;
  return { data, shopkey, tbldata, createdDate: paydateOf(payment), ...listsOf(tbldata[0]), ...(revision && { revision }) };
}

/** Has the access rules treat the write as a queued change of the lines. */
function inTurn({ lineChanges, orderinfo, detail }: Order): Changes<Order> {
  if (detail.state === OrderState.cancelled) return {};
  const ids = [...(lineChanges?.ids ?? []), randomKey()];
  return { lineChanges: { ids, time: serverTime(), queued: true, allowPaid: !!orderinfo.paid } };
}
