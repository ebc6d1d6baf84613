import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Held, Timestamp } from '#platform';
import { inCents, type PaidEntry, randomKey, referenceOf, roundToCent, type SubBill, type Tender, tenderPath } from '#records';
import { listsOf } from '#records/bills';
import { entriesOf, haveSamePayments, keptOn, paymentsOf, type Refund, tipOf, workedOut } from '#records/tenders';
import { Messages, tellFailure } from '#ui';
import { type FreeTender, FreeTenders, type TenderFacts } from '../free-tenders';
import type { Books } from './books';
import { refundedTwice } from './rules/merge';
import type { Sale } from './sale';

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
    tender: _tender,
    ...taken
  } = entry;
  return taken;
}

class RefundedElsewhere extends Error {}

/** The money on an unfinished bill. Each payment is stored when it is taken, and then counts on every till. */
export class Taken {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly free = inject(FreeTenders);

  /** Taken here since the bill was last saved. "Just exit" takes them off. */
  private readonly unsaved = new Set<string>();

  constructor(
    private readonly sale: Sale,
    private readonly books: Books,
    private readonly held: Held,
  ) {}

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
    sale.countRefunds();
    sale.checkpaid();
  }

  /** Those that the bill holds, and that are on no other yet. */
  get billed() {
    return this.free.on(this.sale.splitbill);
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

  private add(id: string, entries: PaidEntry[], { key, adjusttotal }: SubBill) {
    const keys = entries.flatMap(({ adjustkey = [] }) => adjustkey);
    const fees = adjusttotal?.filter(adjust => adjust.key && keys.includes(adjust.key));
    const refunds = entries[0].refundRecord?.map(record => [
      record.refundKey ?? randomKey(),
      { amount: Number(record.transactionAmount), record, at: Timestamp.now() },
    ]);
    const tender: Tender = {
      orders: this.orders,
      entries: entries.map(asTaken),
      ...(fees?.length && { fees }),
      part: key,
      takenAt: Timestamp.now(),
      till: this.gv.user?.uid ?? '',
      ...(refunds?.length && { refunds: Object.fromEntries(refunds) }),
      bill: null,
    };
    this.unsaved.add(id);
    this.free.add(id, tender).catch((error: unknown) => this.refused(id, error));
  }

  /** It was not taken: no till would know of it. */
  private refused(id: string, error: unknown) {
    this.unsaved.delete(id);
    tellFailure(this.messages, 'The payment was not stored. Please take it again.', error);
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

  /** On the line, the second of two tills hears of the first before it gives the money back too. */
  async refund(id: string, refund: Refund) {
    const tender = this.all.find(one => one.id === id);
    if (!tender) return;
    const { amount, record, reason } = refund;
    const booked = { amount, record: { ...record, ...(reason && { reason }) }, at: Timestamp.now() };
    // A terminal has given it back already.
    const isByHand = !tender.entries[0].payResponse?.eftPOSType;
    const check = (stored: FreeTender) => {
      if (inCents(amount) > inCents(keptOn(stored))) throw new RefundedElsewhere();
    };
    try {
      await this.free.note(tender, { refunds: { [record.refundKey ?? randomKey()]: booked } }, isByHand ? check : undefined);
    } catch (error) {
      this.takeIn();
      if (!(error instanceof RefundedElsewhere)) return tellFailure(this.messages, 'The payment was not changed.', error);
      const message = refundedTwice(this.sale.docket, [refund], false);
      void this.messages.alert({ header: 'Refund not booked', message, backdropDismiss: false });
    }
  }

  takeOff(ids: (string | undefined)[], why: string) {
    for (const tender of this.all) {
      if (!ids.includes(tender.id) || tender.off) continue;
      this.note(tender, { off: { why, knew: Object.keys(tender.refunds ?? {}), at: Timestamp.now() } });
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
    this.free.note(tender, facts).catch((error: unknown) => tellFailure(this.messages, 'The payment was not changed.', error));
  }
}
