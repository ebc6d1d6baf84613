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
  unlessSilent,
  type WriteOutcome,
  type Writes,
} from '#platform';
import {
  type Bill,
  billPath,
  type Changes,
  moneyText,
  type Order,
  orderPath,
  OrderState,
  randomKey,
  sumOf,
  uuid,
  type Written,
} from '#records';
import { BillOutdated, checkPayable, listsOf, paidOn, type Payment, paymentFields } from '#records/bills';
import { Messages } from '#ui';
import { checkGiftcards, checkKnownReturns, GiftcardReturned } from './charged-giftcards';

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
  /** The bill holds the payments that the changes started from. */
  isMadeOf(bill: Bill): boolean;
  /** What to write instead, when it does not. */
  mergedWith(stored: Bill): Changes<Bill>;
  /** That has been stored: at once, or when the connection came back. */
  merged(): void;
}

const NO_SUCH_REVISION = 'missed';
const revisionOf = (bill: Bill | undefined) => bill?.revision?.id ?? null;

/** Every write of a bill. Each is stored or queued, or it fails and leaves one entry in `billerror`. */
@Injectable({ providedIn: 'root' })
export class BillOrderHelper {
  constructor(
    private readonly db: Database,
    private readonly failures: FailureLog,
    private readonly messages: Messages,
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
    const write = (writes: Writes, changes: Changes<Bill>, after?: string | null) => {
      writes.update(path, { ...changes, revision: { id: randomKey(), after } });
      alongside(writes);
    };
    const merge = async () => {
      await this.db.transaction(async transaction => {
        const stored = await transaction.get(path);
        write(transaction, stored ? amendment.mergedWith(stored) : amendment.changes);
      });
      amendment.merged();
    };
    const known = await unlessSilent(this.db.current(path)).catch(() => undefined);
    const after = !known || amendment.isMadeOf(known) ? revisionOf(known) : NO_SUCH_REVISION;
    const amending = this.db.batch(writes => write(writes, amendment.changes, after), merge);
    return this.logged(billId, amendment.changes, amending);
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
  storePayment(payment: Payment, alongside?: Alongside): Promise<WriteOutcome> {
    return this.logged(payment.isRepeated ? payment.billKey : 'add', billOf(payment), this.send(payment, alongside));
  }

  private async send(payment: Payment, alongside?: Alongside): Promise<WriteOutcome> {
    const attempt = new AbortController();
    if (!this.db.offline) {
      try {
        // The server must first have what this device queued earlier, which may be the orders themselves.
        const isInStep = await unlessSilent(this.db.delivered().then(() => true));
        if (isInStep && (await unlessSilent(this.store(payment, alongside, attempt.signal).then(() => true)))) return 'stored';
      } catch (error) {
        if (!isUnreachable(error)) throw error;
      }
    }
    // It would start over when the connection is back, and write over what has become of the bill since.
    attempt.abort();
    return this.queue(payment, alongside);
  }

  private store(payment: Payment, alongside?: Alongside, attempt?: AbortSignal) {
    const { orderkeyArr } = listsOf(payment.tbldata[0]);
    return this.db.transaction(async transaction => {
      attempt?.throwIfAborted();
      const orders = await Promise.all(orderkeyArr.map(orderkey => transaction.get(orderPath(orderkey))));
      checkPayable(payment, orders);
      const stored = payment.revision && (await transaction.get(billPath(payment.billKey)));
      // It had arrived before, and has been refunded since: here or on another till.
      const isAmended = !!stored?.revision && stored.revision.id !== payment.revision?.id;
      if (!isAmended) {
        await checkGiftcards(payment, transaction);
        transaction.set(billPath(payment.billKey), billOf(payment));
      }
      orders.forEach(
        (order, at) => order && transaction.update(orderPath(orderkeyArr[at]), paymentFields(payment, order, paydateOf(payment))),
      );
      alongside?.(transaction);
    });
  }

  /**
   * The money has been taken, so the bill is stored whatever has become of its orders. The access rules turn away the mark
   * "paid" on orders that were changed or paid meanwhile, or whose gift card has got its money back; staff are told, and the
   * next "Check Out" takes up this bill again.
   */
  private async queue(taken: Payment, alongside?: Alongside): Promise<WriteOutcome> {
    // An earlier try may have arrived although its answer was lost. The access rules then keep what has been refunded since.
    const revision = taken.isRepeated ? undefined : { id: randomKey(), after: null };
    const payment = { ...taken, revision, paidAt: Timestamp.now() };
    const { orderkeyArr } = listsOf(payment.tbldata[0]);
    const orders = await Promise.all(orderkeyArr.map(orderkey => this.db.cached(orderPath(orderkey))));
    checkPayable(payment, orders);
    checkKnownReturns(payment, orders);
    const markOrders = (writes: Writes) => {
      writes.set(billPath(payment.billKey), billOf(payment));
      for (const [at, order] of orders.entries())
        if (order) writes.update(orderPath(orderkeyArr[at]), { ...paymentFields(payment, order, payment.paidAt), ...inTurn(order) });
      alongside?.(writes);
    };
    let isQueued = false;
    const recover = () =>
      this.store(payment, alongside).catch(error => {
        if (!isQueued || !isOvertaken(error)) throw error;
        this.tellOvertaken(payment, error);
      });
    // Dated by its arrival, then moved to its own day, whose report may be stored: only a change recounts it. By itself, because the
    // orders may refuse their marks.
    const path = billPath(payment.billKey);
    const arriving = this.db.batch(writes => writes.set(path, billOf({ ...taken, revision })), leftToNext);
    const dating = this.db.batch(writes => writes.update(path, { createdDate: payment.paidAt }), leftToNext);
    const [, , outcome] = await Promise.all([arriving, dating, this.db.batch(markOrders, recover)]);
    isQueued = outcome === 'queued';
    return outcome;
  }

  private tellOvertaken({ data, tbldata }: Payment, error: BillOutdated | GiftcardReturned) {
    const taken = `${moneyText(sumOf(data, paidOn))} was taken for #${listsOf(tbldata[0]).ordernoArr.join(', #')} without a connection.`;
    const message = `${taken} ${error.message} ${adviceWhen[error.reason]}`;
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

/** What refuses the bill by itself refuses it with its orders too, and that is told. */
const leftToNext = () => Promise.resolve();

const paydateOf = ({ paidAt }: Payment) => paidAt ?? serverTime();

function billOf(payment: Payment): Written<Bill> {
  const { data, tbldata, revision } = payment;
  const shopkey = tbldata[0].detail.shopkey;
  return { data, shopkey, tbldata, createdDate: paydateOf(payment), ...listsOf(tbldata[0]), ...(revision && { revision }) };
}

/** Has the access rules treat the write as a queued change of the lines. */
function inTurn({ lineChanges, orderinfo, detail }: Order): Changes<Order> {
  if (detail.state === OrderState.cancelled) return {};
  const ids = [...(lineChanges?.ids ?? []), randomKey()];
  return { lineChanges: { ids, time: serverTime(), queued: true, allowPaid: !!orderinfo.paid } };
}
