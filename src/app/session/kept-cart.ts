import { inject, Injectable } from '@angular/core';
import { type StorageKey, TabStorage } from '#platform';
import { type CartEntry, HOUR_MS } from '#records';
import type { OrderDraft } from '#records/sale';
import { GlobalVarService } from '../global-var.service';

interface KeptLines {
  entry: CartEntry;
  count: number;
  wishes?: object;
  /** Who was signed in, if anybody. */
  uid?: string;
  /** Milliseconds. */
  since: number;
}

const LINES: StorageKey<KeptLines> = { name: 'cart' };
/** The order that this tab sent last, until it knows that the shop has it. */
export const UNCONFIRMED_ORDER: StorageKey<{ id: string; orderdata: OrderDraft }> = { name: 'unconfirmedOrder' };

const LASTS_MS = 12 * HOUR_MS;

/** The copy of a customer's cart that outlives a reload. Phones also reload a tab that was only in the background. */
@Injectable({ providedIn: 'root' })
export class KeptCart {
  private readonly gv = inject(GlobalVarService);
  private readonly tab = inject(TabStorage);

  /** What the customer has typed beside the lines. It goes with them. */
  wishes?: object;

  /** Without an entry nothing is kept. Nor are the lines that staff enter: they would come back as a customer's. */
  keep(entry: CartEntry | undefined, count: number) {
    const { directorder, user } = this.gv;
    if (!entry) this.wishes = undefined;
    this.tab.save(LINES, entry && !directorder ? { entry, count, wishes: this.wishes, uid: user?.uid, since: Date.now() } : null);
  }

  async read(): Promise<KeptLines | undefined> {
    const kept = await this.tab.get(LINES);
    return kept && Date.now() - kept.since < LASTS_MS ? kept : undefined;
  }

  emptyCart() {
    Object.assign(this.gv, { cart: [], cartcount: 0 });
    this.wishes = undefined;
    // The tab may remember more, such as a deposit that is being paid.
    for (const key of [LINES, UNCONFIRMED_ORDER]) this.tab.remove(key).catch(error => console.warn('The tab keeps its cart.', error));
  }
}
