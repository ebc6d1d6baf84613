import { inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { Database, Held, keepWatching } from '#platform';
import { type PaidEntry, type Tender, tenderPath, tendersPath } from '#records';
import type { TakenTender } from '#records/tenders';

/** What becomes of a tender. */
export type TenderFacts = Pick<Partial<Tender>, 'refunds' | 'change' | 'tips' | 'off'>;

const withFacts = (tender: TakenTender, { refunds, change, tips, off }: TenderFacts): TakenTender => ({
  ...tender,
  refunds: { ...refunds, ...tender.refunds },
  change: { ...change, ...tender.change },
  tips: { ...tips, ...tender.tips },
  off: tender.off ?? off,
});

/** Nonsense that somebody has stored among them must not keep the tills from their bills. */
const isTender = ({ data: { orders, entries } }: { data: Partial<Tender> }) =>
  Array.isArray(orders) && Array.isArray(entries) && entries.every(Boolean);

/** The money that is on no bill yet, whichever till has taken it. Followed all the time, so that a bill opens with it at once, also offline. */
@Injectable({ providedIn: 'root' })
export class FreeTenders {
  private readonly db = inject(Database);
  private readonly held = new Held();
  private shopkey = '';
  private heard: TakenTender[] = [];
  private first = Promise.resolve();
  /** As this device has written them. What it hears is a moment behind. */
  private readonly own = new Map<string, TakenTender>();
  /** Those of them that it has yet to hear of. */
  private readonly awaited = new Set<string>();

  /** The `paidLogId`s of the gift cards that it has charged. Their tenders were written before that, and say "unpaid" for good. */
  readonly charged = new Set<string>();

  readonly changed = new Subject<void>();

  /** Settles with the first answer, which without a connection is the device's own. */
  follow(shopkey: string): Promise<void> {
    if (this.shopkey === shopkey) return this.first;
    this.shopkey = shopkey;
    this.forget([...this.own.keys()]);
    this.heard = [];
    this.first = new Promise(resolve => {
      const next = ({ docs }: { docs: { id: string; data: Tender }[] }) => {
        this.heard = docs.filter(isTender).map(({ id, data }) => ({ ...data, id }));
        for (const { id } of docs) this.awaited.delete(id);
        resolve();
        this.changed.next();
      };
      this.held.open('tenders', () => keepWatching(this.db, { collection: tendersPath(shopkey), where: [['bill', '==', null]] }, { next }));
    });
    return this.first;
  }

  get all(): TakenTender[] {
    const awaited = [...this.awaited].flatMap(id => this.own.get(id) ?? []);
    return [...this.heard, ...awaited].map(tender => this.latest(tender));
  }

  of(orderkeys: string[]) {
    return this.all.filter(({ orders }) => orders.some(orderkey => orderkeys.includes(orderkey)));
  }

  /** As `Database.batch`: `recover` hears of a refusal, now or later, and `subject` names the payment to staff. */
  async add(id: string, tender: Tender, recover: (error: unknown) => Promise<unknown>, subject?: string) {
    this.own.set(id, { ...tender, id });
    this.awaited.add(id);
    const refused = (error: unknown) => {
      this.forget([id]);
      return recover(error);
    };
    await this.db.batch(writes => writes.set(tenderPath(this.shopkey, id), tender), refused, subject);
  }

  know(tender: TakenTender, facts: TenderFacts) {
    this.own.set(tender.id, withFacts(this.latest(tender), facts));
  }

  /** With what this device has written itself. */
  latest(tender: TakenTender) {
    return withFacts({ ...tender, entries: this.withCharges(tender.entries) }, this.own.get(tender.id) ?? {});
  }

  withCharges(entries: PaidEntry[]): PaidEntry[] {
    return entries.map(entry => (entry.paidLogId && this.charged.has(entry.paidLogId) ? { ...entry, status: 'paid' } : entry));
  }

  /** They are on a bill now. */
  forget(ids: string[]) {
    for (const id of ids) {
      this.own.delete(id);
      this.awaited.delete(id);
    }
  }
}
