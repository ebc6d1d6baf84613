import { inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { Database, Held, keepWatching, serverTime } from '#platform';
import { type Merged, type SubBill, type Tender, tenderPath, tendersPath } from '#records';

export type FreeTender = Tender & { id: string };

/** What becomes of a tender. The server dates the facts whose order counts. */
export type TenderFacts = Pick<Partial<Tender>, 'refunds' | 'change' | 'tips' | 'off'>;

const withFacts = (tender: FreeTender, { refunds, change, tips, off }: TenderFacts): FreeTender => ({
  ...tender,
  refunds: { ...refunds, ...tender.refunds },
  change: { ...change, ...tender.change },
  tips: { ...tips, ...tender.tips },
  off: tender.off ?? off,
});

/** The server dates those whose order counts. */
export const written = ({ refunds, off, ...facts }: TenderFacts): Merged<Tender> => ({
  ...facts,
  ...(refunds && { refunds: Object.fromEntries(Object.entries(refunds).map(([key, refund]) => [key, { ...refund, at: serverTime() }])) }),
  ...(off && { off: { ...off, at: serverTime() } }),
});

/** The money that is on no bill yet, whichever till has taken it. Followed all the time, so that a bill opens with it at once, also offline. */
@Injectable({ providedIn: 'root' })
export class FreeTenders {
  private readonly db = inject(Database);
  private readonly held = new Held();
  private shopkey = '';
  private heard: FreeTender[] = [];
  private first = Promise.resolve();
  /** As this device has written them. What it hears is a moment behind. */
  private readonly own = new Map<string, FreeTender>();
  /** Those of them that it has yet to hear of. */
  private readonly awaited = new Set<string>();

  readonly changed = new Subject<void>();

  /** Settles with the first answer, which without a connection is the device's own. */
  follow(shopkey: string): Promise<void> {
    if (this.shopkey === shopkey) return this.first;
    this.shopkey = shopkey;
    this.forget([...this.own.keys()]);
    this.heard = [];
    this.first = new Promise(resolve => {
      const next = ({ docs }: { docs: { id: string; data: Tender }[] }) => {
        this.heard = docs.map(({ id, data }) => ({ ...data, id }));
        for (const { id } of docs) this.awaited.delete(id);
        resolve();
        this.changed.next();
      };
      this.held.open('tenders', () => keepWatching(this.db, { collection: tendersPath(shopkey), where: [['bill', '==', null]] }, { next }));
    });
    return this.first;
  }

  of(orderkeys: string[]): FreeTender[] {
    const known = this.heard.map(tender => this.latest(tender));
    const awaited = [...this.awaited].flatMap(id => this.own.get(id) ?? []);
    return [...known, ...awaited].filter(({ orders }) => orders.some(orderkey => orderkeys.includes(orderkey)));
  }

  /** The ids of those that these sub-bills hold. */
  on(bills: SubBill[]): string[] {
    const free = [...this.heard.map(({ id }) => id), ...this.awaited];
    return [...new Set(bills.flatMap(({ paid = [] }) => paid.flatMap(({ tender }) => tender ?? [])))].filter(id => free.includes(id));
  }

  async add(id: string, tender: Tender) {
    this.own.set(id, { ...tender, id });
    this.awaited.add(id);
    await this.db.set(tenderPath(this.shopkey, id), tender).catch((error: unknown) => {
      this.forget([id]);
      throw error;
    });
  }

  know(tender: FreeTender, facts: TenderFacts) {
    this.own.set(tender.id, withFacts(this.latest(tender), facts));
  }

  /** With what this device has written itself. */
  latest(tender: FreeTender) {
    return withFacts(tender, this.own.get(tender.id) ?? {});
  }

  /** They are on a bill now. */
  forget(ids: string[]) {
    for (const id of ids) {
      this.own.delete(id);
      this.awaited.delete(id);
    }
  }
}
