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
  Turns,
  unlessSilent,
  type WriteOutcome,
  type Writes,
} from '#platform';
import { type Bill, billPath, type Changes, isVoided, orderPath, sumOf, type Tender, uuid, voidedShopkey, type Written } from '#records';
import {
  type BillContent,
  BillOutdated,
  billsOfOrders,
  checkPayable,
  listsOf,
  overpaidOn,
  type Payment,
  paymentFields,
  subBillsOf,
} from '#records/bills';
import { changedElsewhere, leftText, refundableOf, refundedText, withoutTenders } from '#records/tenders';
import { askOnce, Messages } from '#ui';
import {
  billOf,
  changesIn,
  marksInTurn,
  paydateOf,
  readStored,
  revisionAfter,
  revisionOn,
  tenderPaths,
  writeAmendment,
  writeMarks,
} from './bill-writes';
import { checkGiftcards, GiftcardReturned } from './charged-giftcards';
import { removalOf } from './order-voids';
import { type MergedBill, mergedBill, paymentsBeyond, takesPlaceOf } from './payatshop/rules/merge';
import { isUnpaid } from './saved-bills';

const LOG_DELAY_MS = 5000;

/** Other documents, which are stored with the bill or not at all. */
type Alongside = (writes: Writes) => void;

/** A change to the payments of a stored bill, which was made of the one `before`. */
type Amendment = Payment & Required<Pick<Payment, 'before' | 'isAnew'>>;

/** Without its payments where the page has followed them. */
type KnownBill = Pick<BillContent, 'tbldata'> & Partial<BillContent>;

const CHECK_PAYMENT = 'Please check this payment';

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
  ) {}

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
  async voidBill(billId: string, known: KnownBill, shopkey: string, alongside: Alongside): Promise<WriteOutcome> {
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
    let isLate = false;
    const merge = () =>
      this.turns.take(billKey, async () => {
        merged = await this.amendStored(amendment, () => isLate);
        if (merged && isLate) mergedLate(merged);
      });
    const sending = this.db.batch(writes => writeAmendment(writes, amendment), merge, subjectOf(change));
    isLate = (await this.logged(billKey, { data, tbldata }, sending)) === 'queued';
    return isLate ? undefined : merged;
  }

  /** Settles once the changes that were made here are on the bill. */
  async delivered(billKey: string) {
    await this.db.delivered();
    await this.turns.take(billKey, () => Promise.resolve());
  }

  /** Makes the change on the stored bill, unless that holds it. */
  private async amendStored(amendment: Amendment, isLate: () => boolean): Promise<MergedBill | undefined> {
    const { billKey, before, isAnew, revision } = amendment;
    const made = await this.db.transaction(async transaction => {
      const { stored, absorbs } = await readStored(transaction, amendment);
      if (!stored) throw Object.assign(new Error('The bill has been removed.'), { code: 'not-found' });
      if (changesIn(stored).includes(revision!.id)) return undefined;
      const tenders = await Promise.all(tenderPaths(amendment).map(path => transaction.get(path)));
      const own = withoutTaken(
        amendment,
        amendment.tenders?.filter((_, at) => tenders[at] && !isFreeFor(billKey, tenders[at])),
      );
      const merged = mergedBill(before, own, stored, isAnew && takesPlaceOf(stored, own, !before.isCompleted));
      writeAmendment(transaction, { ...own, absorbs, revision: revisionOn(stored, revision) }, merged, stored);
      return {
        merged,
        isAstray: isVoided(stored.shopkey) || merged.data.some(overpaidOn),
      };
    });
    if (!made) return undefined;
    const { merged, isAstray } = made;
    const unbooked = sumOf(merged.unbooked, refund => refund.amount);
    const { ordernoArr } = listsOf(merged.tbldata[0]);
    if (unbooked) void this.tell('Refund not booked', refundedText(unbooked, ordernoArr, isLate()));
    else if (isLate() && isAstray && hasTendered(amendment)) this.tellJoined(amendment);
    return merged;
  }

  /** Fails with `BillOutdated` as `storePayment` would. For whoever must know before taking money from a gift card. */
  async check(payment: Payment) {
    const { orderkeyArr } = listsOf(payment.tbldata[0]);
    checkPayable(payment, await Promise.all(orderkeyArr.map(orderkey => this.db.current(orderPath(orderkey)))));
  }

  /**
   * Stores the bill, unless it was stored before, and marks its orders paid, as they are stored now; without a connection, as the device
   * knows them. Fails with `BillOutdated` or `GiftcardReturned`, or when the database refuses. Then nothing was written, and it can be tried again.
   */
  async storePayment(payment: Payment): Promise<WriteOutcome> {
    const outcome = await this.logged(payment.before ? payment.billKey : 'add', billOf(payment), this.send(payment));
    void this.db.delivered().then(() => this.tellUnfinished(payment));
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
    const { orderkeyArr } = listsOf(payment.tbldata[0]);
    await this.db.transaction(async transaction => {
      attempt.throwIfAborted();
      const [orders, tenders] = await Promise.all([
        Promise.all(orderkeyArr.map(orderkey => transaction.get(orderPath(orderkey)))),
        Promise.all(tenderPaths(payment).map(path => transaction.get(path))),
      ]);
      const found = orders.flatMap((data, at) => (data ? [{ id: orderkeyArr[at], data }] : []));
      checkPayable(payment, orders);
      await checkGiftcards(payment, transaction);
      if (!tenders.every(tender => tender && isFreeFor(payment.billKey, tender))) throw new BillOutdated('changed', found);
      if (!payment.before) transaction.set(billPath(payment.billKey), billOf(payment));
      writeMarks(transaction, payment, orders, order => paymentFields(payment, order, paydateOf(payment)));
    });
    const learning = await Promise.all([billPath(payment.billKey), ...orderkeyArr.map(orderPath)].map(path => this.db.learn(path)));
    return learning.every(Boolean);
  }

  /**
   * The bill by itself, which is refused only if an earlier try has arrived; then the marks, which the access rules turn away when an order
   * or a payment was changed meanwhile. The orders are then open and the money is free, and the cloud sees to the bill.
   */
  private async queue(taken: Payment): Promise<WriteOutcome> {
    const { orderkeyArr } = listsOf(taken.tbldata[0]);
    const orders = await Promise.all(orderkeyArr.map(orderkey => this.db.cached(orderPath(orderkey))));
    checkPayable(taken, orders);
    const paidAt = taken.paidAt ?? Timestamp.now();
    const payment = { ...taken, paidAt };
    const bill = { ...billOf(payment), queued: { clears: !!taken.clears } };
    const leftToCloud = () => Promise.resolve();
    const adding = taken.before ? undefined : this.addBill(bill, taken.billKey, leftToCloud);
    const marking = this.db.batch(
      writes => writeMarks(writes, payment, orders, order => marksInTurn(order, paymentFields(payment, order, paidAt))),
      taken.before ? undefined : leftToCloud,
      subjectOf(taken),
    );
    await adding;
    return marking;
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

  private tell(header: string, message: string) {
    return this.messages.alert({ header, message, backdropDismiss: false });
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

const withoutTaken = (payment: Payment, gone: string[] = []): Payment => ({
  ...payment,
  tenders: payment.tenders?.filter(id => !gone.includes(id)),
  data: gone.length ? payment.data.map(part => withoutTenders(part, ({ tender = '' }) => gone.includes(tender))) : payment.data,
});

/** Another till has neither taken it off nor put it on another bill. */
const isFreeFor = (billKey: string, { bill, off }: Tender) => bill === billKey || (bill === null && !off);

/** Names it to staff, should it be queued and then refused. */
const subjectOf = ({ tbldata: [docket] }: BillContent) => `the payment of #${listsOf(docket).ordernoArr.join(', #')}`;

/** Other changes only give money back. */
const hasTendered = ({ before, data }: Payment) => paymentsBeyond(before?.data ?? [], data).length > 0;
