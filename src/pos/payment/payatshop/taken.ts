import { inject } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Held, serverTime, Timestamp } from '#platform';
import { type Changes, type PaidEntry, randomKey, referenceOf, roundToCent, type SubBill, type Tender, tenderPath } from '#records';
import { listsOf } from '#records/bills';
import { entriesOf, haveSamePayments, type Refund, type TakenTender, tipOf, workedOut } from '#records/tenders';
import { Messages, tellFailure } from '#ui';
import { FreeTenders } from '../free-tenders';
import type { Books } from './books';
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

/** The money on an unfinished bill. Each payment is stored when it is taken, and then counts on every till. */
export class Taken {
  private readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly messages = inject(Messages);
  private readonly free = inject(FreeTenders);

  /** As this page has written them. The live result may be a moment behind. */
  private readonly own = new Map<string, TakenTender>();
  /** Those that the live result has yet to bring. */
  private readonly awaited = new Set<string>();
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

  /** All that counts for these orders, with the latest that was done here. */
  get all(): TakenTender[] {
    const heard = this.free.of(this.orders);
    for (const { id } of heard) this.awaited.delete(id);
    const withOwn = (tender: TakenTender) => {
      const own = this.own.get(tender.id);
      if (!own) return tender;
      const [refunds, change, tips] = [
        { ...own.refunds, ...tender.refunds },
        { ...own.change, ...tender.change },
        { ...own.tips, ...tender.tips },
      ];
      return { ...tender, refunds, change, tips, off: tender.off ?? own.off };
    };
    return [...heard.map(withOwn), ...[...this.awaited].flatMap(id => this.own.get(id) ?? [])];
  }

  /** Takes in what the other tills take and give back. */
  async follow() {
    await this.free.follow(this.shopkey);
    this.takeIn();
    this.held.open('tenders', () => this.free.changed.subscribe(() => this.books.whenFree('tenders changed', () => this.takeIn())));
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
    this.own.set(id, { ...tender, id });
    this.awaited.add(id);
    this.unsaved.add(id);
    this.db.set(tenderPath(this.shopkey, id), tender).catch((error: unknown) => this.refused(id, error));
  }

  /** It was not taken: no till would know of it. */
  private refused(id: string, error: unknown) {
    this.own.delete(id);
    this.awaited.delete(id);
    this.unsaved.delete(id);
    tellFailure(this.messages, 'The payment was not stored. Please take it again.', error);
    this.takeIn();
  }

  private keepChange(entry: PaidEntry, tender: TakenTender | undefined) {
    if (!tender) return;
    const [before] = entriesOf(tender);
    const left = roundToCent(before.received - entry.received);
    const given = roundToCent((entry.change ?? 0) - (before.change ?? 0) + left);
    const key = randomKey();
    if (left || given) this.note(tender, { ...(left && { tips: { [key]: left } }), ...(given && { change: { [key]: given } }) });
  }

  refund(id: string, { amount, record, reason }: Refund) {
    const tender = this.all.find(one => one.id === id);
    const key = record.refundKey ?? randomKey();
    if (tender)
      this.note(tender, { refunds: { [key]: { amount, record: { ...record, ...(reason && { reason }) }, at: Timestamp.now() } } });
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

  /** Adds facts. The server dates those whose order counts. */
  private note(tender: TakenTender, facts: Pick<Partial<Tender>, 'refunds' | 'change' | 'tips' | 'off'>) {
    const { refunds, change, tips, off } = facts;
    this.own.set(tender.id, {
      ...tender,
      refunds: { ...tender.refunds, ...refunds },
      change: { ...tender.change, ...change },
      tips: { ...tender.tips, ...tips },
      off: tender.off ?? off,
    });
    const dated = <Fact extends object>(fact: Fact) => ({ ...fact, at: serverTime() });
    const fields = [
      ...Object.entries(refunds ?? {}).map(([key, refund]) => [`refunds.${key}`, dated(refund)]),
      ...Object.entries(change ?? {}).map(([key, amount]) => [`change.${key}`, amount]),
      ...Object.entries(tips ?? {}).map(([key, amount]) => [`tips.${key}`, amount]),
      ...(off ? [['off', dated(off)]] : []),
    ];
    this.db
      .update(tenderPath(this.shopkey, tender.id), Object.fromEntries(fields) as Changes<Tender>)
      .catch((error: unknown) => tellFailure(this.messages, 'The payment was not changed.', error));
  }
}
