import { inject, Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { Database, Held, keepWatching } from '#platform';
import { type Tender, tendersPath } from '#records';

export type FreeTender = Tender & { id: string };

/** The money that is on no bill yet, whichever till has taken it. Followed all the time, so that a bill opens with it at once, also offline. */
@Injectable({ providedIn: 'root' })
export class FreeTenders {
  private readonly db = inject(Database);
  private readonly held = new Held();
  private shopkey?: string;
  private tenders: FreeTender[] = [];
  private first = Promise.resolve();

  readonly changed = new Subject<void>();

  /** Settles with the first answer, which without a connection is the device's own. */
  follow(shopkey: string): Promise<void> {
    if (this.shopkey === shopkey) return this.first;
    this.shopkey = shopkey;
    this.tenders = [];
    this.first = new Promise(resolve =>
      this.held.open('tenders', () =>
        keepWatching(
          this.db,
          { collection: tendersPath(shopkey), where: [['bill', '==', null]] },
          {
            next: ({ docs }) => {
              this.tenders = docs.map(({ id, data }) => ({ ...data, id }));
              resolve();
              this.changed.next();
            },
          },
        ),
      ),
    );
    return this.first;
  }

  of(orderkeys: string[]) {
    return this.tenders.filter(({ orders }) => orders.some(orderkey => orderkeys.includes(orderkey)));
  }
}
