import { inject } from '@angular/core';
import { type Doc, isUnreachable, Timestamp, unlessSilent } from '#platform';
import {
  type Bill,
  inCents,
  type Merged,
  orderPath,
  type PaidEntry,
  type PayResponse,
  randomKey,
  referenceOf,
  roundToCent,
  type SubBill,
  type Tender,
  tenderPath,
} from '#records';
import { listsOf } from '#records/bills';
import {
  caughtUp,
  entriesOf,
  fullRefundOf,
  haveSamePayments,
  named,
  paymentsOf,
  placeOf,
  type Refund,
  refundKeysOn,
  tipOf,
  workedOut,
} from '#records/tenders';
import { tellFailure } from '#ui';
import { type FreeTender, FreeTenders, type TenderFacts, written } from '../free-tenders';
import type { Books } from './books';
import { PayPart } from './pay-part';

/** The same on every till that finds it in an older saved bill. */
const idOf = (entry: PaidEntry) => (entry.tip ? undefined : (referenceOf(entry) ?? entry.paidLogId ?? entry.usageKey)) ?? randomKey();

/** Without what has become of it since, which are facts of their own. */
function asTaken(entry: PaidEntry): PaidEntry {
  const {
    refunded: _refunded,
    refundedSurplus: _surplus,
    fullRefunded: _full,
    refundRecord: _records,
    refundResponse: _response,
    refundReason: _reason,
    cashinoutRef: _cashOut,
    refund: _isRefund,
    tender: _tender,
    payResponse: { refundAmount: _amount, ...payResponse } = {},
    ...taken
  } = entry;
  return entry.payResponse ? { ...taken, payResponse: payResponse as PayResponse } : taken;
}

/** A payment on an older bill may have no document yet. Each till makes the same of it. */
const changeOf = ({ id: _id, ...tender }: FreeTender, facts: TenderFacts, isNew: boolean): Merged<Tender> => ({
  ...(isNew && tender),
  ...written(facts),
  ...(tender.bill && { news: true }),
});

const unlessUnreachable = (error: unknown) => {
  if (!isUnreachable(error)) throw error;
  return undefined;
};

/** The money on the bill in work. Each payment is stored when it is taken, and then counts on every till. */
export class Taken extends PayPart {
  private readonly free = inject(FreeTenders);

  /** Taken here since the bill was last saved. "Just exit" takes them off. */
  private readonly unsaved = new Set<string>();
  /** Taken off here. Nobody can take them off twice. */
  private readonly off = new Set<string>();

  constructor(private readonly books: Books) {
    super();
  }

  private get shopkey() {
    return this.sale.docket.detail.shopkey;
  }

  private get orders() {
    return this.books.isNewOrder ? [this.sale.newOrderKey] : listsOf(this.sale.docket).orderkeyArr;
  }

  get hasUnsaved() {
    return this.unsaved.size > 0;
  }

  /** All that counts for these orders. */
  get all() {
    return this.free.of(this.orders);
  }

  /** The sub-bills of an older saved bill, whose payments another till may have written down already. */
  named(bills: SubBill[]) {
    const ids = this.all.map(({ id }) => id);
    const isKnown = (entry: PaidEntry) => !entry.tender && ids.includes(idOf(entry));
    return bills.map(bill => ({ ...bill, paid: bill.paid?.map(entry => (isKnown(entry) ? { ...entry, tender: idOf(entry) } : entry)) }));
  }

  /** Takes in what the other tills take and give back, and tells when one of them has put some of it on a bill. */
  async follow(billed: () => void) {
    const catchUp = () => {
      const known = this.all.map(({ id }) => id);
      const isBilled = paymentsOf(this.sale.splitbill).some(({ tender }) => tender && !known.includes(tender));
      this.takeIn();
      if (isBilled && !this.books.storedBill) billed();
    };
    // Nothing is begun on a page that has been left meanwhile.
    await this.held.latest('first tenders', this.free.follow(this.shopkey));
    this.takeIn();
    this.held.open('tenders', () => this.free.changed.subscribe(() => this.books.whenFree('tenders changed', catchUp)));
  }

  takeIn() {
    const { sale, books } = this;
    if (books.storedBill || !sale.tbldata.length) return;
    const { docket, splitbill, exemptions } = sale;
    const bills = workedOut({ lines: docket.detail.item, bills: splitbill }, this.all, docket, exemptions);
    if (haveSamePayments(bills, splitbill)) return;
    sale.noteChange(bills);
    sale.splitbill = bills;
    if (bills.length !== splitbill.length)
      sale.splitselected =
        Math.max(
          bills.findIndex(bill => !bill.paydone),
          0,
        ) + 1;
    sale.checkpaid();
  }

  /** Those that the bill holds, and that are on no other yet. */
  get billed() {
    return this.free.on(this.sale.splitbill);
  }

  /** Those that have documents of their own. */
  get onPage() {
    const ids = paymentsOf(this.sale.splitbill).flatMap(({ tender }) => tender ?? []);
    return [...new Set(ids)].filter(id => !id.startsWith(this.sale.billKey));
  }

  /** Another till has completed the orders with just this money, so no guest has paid twice. */
  async isBilled() {
    const { db, shopkey } = this;
    const orders = await Promise.all(this.orders.map(id => db.current(orderPath(id)).catch(() => undefined)));
    const tenders = await Promise.all(this.onPage.map(id => db.current(tenderPath(shopkey, id)).catch(() => undefined)));
    return tenders.every(tender => !!tender?.bill && orders.some(order => order?.orderinfo.billKey === tender.bill));
  }

  /** Of a bill that was stored with its order. */
  async onBill(bill: string) {
    const ids = this.billed;
    this.forget(ids);
    await this.db
      .batch(writes => ids.forEach(id => writes.update(tenderPath(this.shopkey, id), { bill })))
      .catch(error => console.warn('A payment is still looked for.', error));
  }

  /** They are on a bill now. */
  forget(ids: string[]) {
    this.free.forget(ids);
    for (const id of ids) this.unsaved.delete(id);
  }

  /** Stores what has been tendered on the page, and what a later discount has made of its change. */
  keep() {
    const { sale } = this;
    const known = new Map(this.all.map(tender => [tender.id, tender]));
    for (const [at, bill] of sale.splitbill.entries()) {
      const { paid = [], key = randomKey() } = bill;
      for (const entry of paid) if (entry.tender && !entry.tip) this.keepChange(entry, known.get(entry.tender));
      if (paid.every(({ tender }) => tender)) continue;
      const named = [...paid];
      for (const [index, entry] of paid.entries()) {
        if (named[index].tender) continue;
        const tip = tipOf(paid, index);
        const entries = tip ? [entry, tip] : [entry];
        const tender = idOf(entry);
        this.add(tender, entries, { ...bill, key });
        for (const [next, one] of entries.entries()) named[index + next] = { ...one, tender };
      }
      sale.setBill(at, { ...bill, key, paid: named });
    }
  }

  private add(id: string, entries: PaidEntry[], bill: SubBill) {
    const { storedBill } = this.books;
    const tender: Tender = { ...this.tenderOf(entries, bill), ...(storedBill && { bill: this.sale.billKey, news: true }) };
    if (!tender.bill) this.unsaved.add(id);
    const adding = tender.bill ? this.db.set(tenderPath(this.shopkey, id), tender) : this.free.add(id, tender);
    adding.catch((error: unknown) => this.refused({ ...tender, id }, error));
  }

  private tenderOf(entries: PaidEntry[], { key, adjusttotal }: SubBill, orders = this.orders): Tender {
    const keys = entries.flatMap(({ adjustkey = [] }) => adjustkey);
    const fees = adjusttotal?.filter(adjust => adjust.key && keys.includes(adjust.key));
    const refunds = entries[0].refundRecord?.map(record => [
      record.refundKey ?? randomKey(),
      { amount: Number(record.transactionAmount), record, at: Timestamp.now() },
    ]);
    return {
      orders,
      entries: entries.map(asTaken),
      ...(fees?.length && { fees }),
      part: key,
      takenAt: Timestamp.now(),
      till: this.gv.user?.uid ?? '',
      ...(refunds?.length && { refunds: Object.fromEntries(refunds) }),
      bill: null,
    };
  }

  /** On a bill of an earlier version, payments have no documents yet. Answers its sub-bills, which name them. */
  async adopt({ id, data: { data, orderkeyArr } }: Doc<Bill>): Promise<SubBill[]> {
    const bills = named(id, data);
    for (const bill of bills)
      for (const tender of new Set(bill.paid?.flatMap(entry => (entry.tender?.startsWith(id) ? entry.tender : [])))) {
        const entries = bill.paid!.filter(entry => entry.tender === tender);
        const isThere = await this.db.current(tenderPath(this.shopkey, tender)).catch(() => undefined);
        const warn = (error: unknown) => console.warn('Another till was faster.', error);
        if (!isThere) this.free.add(tender, this.tenderOf(entries, bill, orderkeyArr)).catch(warn);
      }
    return bills;
  }

  /** It was not taken: no till would know of it. */
  private refused(tender: FreeTender, error: unknown) {
    this.unsaved.delete(tender.id);
    tellFailure(this.messages, 'The payment was not stored. Please take it again.', error);
    const off = { why: 'refused', knew: Object.keys(tender.refunds ?? {}), at: Timestamp.now() };
    this.sale.splitbill = caughtUp(this.sale.splitbill, [{ ...tender, off }]);
    this.takeIn();
  }

  private keepChange(entry: PaidEntry, tender: FreeTender | undefined) {
    if (!tender) return;
    const [before] = entriesOf(tender);
    const left = roundToCent(before.received - entry.received);
    const given = roundToCent((entry.change ?? 0) - (before.change ?? 0) + left);
    const key = randomKey();
    if (left || given) this.note(tender, { ...(left && { tips: { [key]: left } }), ...(given && { change: { [key]: given } }) });
  }

  /** One that is free, or on the stored bill. */
  private find(id: string | undefined): FreeTender | undefined {
    const { sale, books } = this;
    const free = this.all.find(tender => tender.id === id);
    const [entries] = [sale.splitbill, books.storedBill?.data ?? []]
      .map(bills => paymentsOf(bills).filter(({ tender }) => !!id && tender === id))
      .filter(found => found.length);
    if (free || !entries || !books.storedBill) return free;
    const takenAt = sale.billdate ?? Timestamp.now();
    return { id: id!, orders: this.orders, entries: entries.map(asTaken), takenAt, till: '', bill: sale.billKey };
  }

  /**
   * False when another till has given that money back already. Without a connection that is found out later, and also once the money `hasMoved`.
   */
  async refund({ tender: id }: PaidEntry, { amount, record, reason }: Refund, hasMoved: boolean): Promise<boolean> {
    const { db, sale } = this;
    const tender = this.find(id);
    if (!tender) return true;
    const known = { ...(tender.bill && { bill: tender.bill }), at: Timestamp.now() };
    const refund = { amount, record: { ...record, ...(reason && { reason }) }, ...known };
    const facts = { refunds: { [record.refundKey ?? randomKey()]: refund } };
    const attempt = new AbortController();
    const asking = async () => {
      await db.delivered();
      return db.transaction(async transaction => {
        attempt.signal.throwIfAborted();
        const path = tenderPath(this.shopkey, tender.id);
        const stored = await transaction.get(path);
        const bills = stored ? caughtUp(sale.splitbill, [{ ...stored, id: tender.id }]) : sale.splitbill;
        const { at, index } = placeOf(bills, id);
        const isThere = at >= 0 && inCents(fullRefundOf(bills[at].paid!, index)) >= inCents(amount);
        if (isThere) transaction.merge(path, changeOf(tender, facts, !stored));
        return isThere;
      });
    };
    const isNoted = db.offline || hasMoved ? undefined : await unlessSilent(asking()).catch(unlessUnreachable);
    attempt.abort();
    if (isNoted === undefined) this.note(tender, facts);
    else if (isNoted) this.free.know(tender, facts);
    return isNoted ?? true;
  }

  takeOff(ids: (string | undefined)[], why: string) {
    for (const id of new Set(ids)) {
      const tender = this.find(id);
      if (!tender || tender.off || this.off.has(tender.id)) continue;
      this.off.add(tender.id);
      const knew = [
        ...(tender.bill ? [tender.bill] : []),
        ...Object.keys(tender.refunds ?? {}),
        ...refundKeysOn([...this.sale.splitbill, ...(this.books.storedBill?.data ?? [])]),
      ];
      this.note(tender, { off: { why, knew, at: Timestamp.now() } });
      this.unsaved.delete(tender.id);
    }
  }

  takeOffUnsaved() {
    this.takeOff([...this.unsaved], 'left');
  }

  saved() {
    this.unsaved.clear();
  }

  private note(tender: FreeTender, facts: TenderFacts) {
    this.free.know(tender, facts);
    this.db
      .merge(tenderPath(this.shopkey, tender.id), changeOf(tender, facts, !!tender.bill && tender.id.startsWith(tender.bill)))
      .catch((error: unknown) => tellFailure(this.messages, 'The payment was not changed.', error));
  }
}
