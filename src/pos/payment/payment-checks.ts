import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Doc, type Held, keepWatching } from '#platform';
import { checksPath, docIn, HOUR_MS, mayRefund, type PaymentCheck } from '#records';
import { askOnce, Messages } from '#ui';

const MOST_AT_ONCE = 10;

/** Tells staff what they must look after, most of it money: on every board, until somebody has tapped "OK" on one. */
@Injectable({ providedIn: 'root' })
export class PaymentChecks {
  private readonly db = inject(Database);
  private readonly gv = inject(GlobalVarService);
  private readonly messages = inject(Messages);
  /** When the message of a refund was read by somebody who may not make it. The board is opened anew after each payment. */
  private readonly read = new Map<string, number>();

  follow(held: Held, shopkey: string) {
    const collection = checksPath(shopkey);
    let waiting: Doc<PaymentCheck>[] = [];
    let shown: Doc<PaymentCheck>[] = [];
    const isShown = ({ id }: Doc<PaymentCheck>) => shown.some(check => check.id === id);

    // In one message, or a hundred of them would keep the board from its staff.
    const tell = async (): Promise<void> => {
      shown = waiting.slice(0, MOST_AT_ONCE);
      if (!shown.length) return;
      const message = shown.map(({ data }) => data.message).join('\n\n');
      const header = shown.length > 1 ? `Please check these ${shown.length}` : 'Please check this';
      const ask = () => this.messages.alert({ header, message, backdropDismiss: false });
      if (!(await askOnce(held, 'checks', ask))) return;
      const { shopowner, shopPermission } = this.gv.user ?? {};
      const settled = shown.filter(({ data }) => !data.isRefund || mayRefund(shopowner, shopPermission));
      for (const check of shown) if (!settled.includes(check)) this.read.set(check.id, Date.now());
      waiting = waiting.filter(check => !isShown(check));
      if (settled.length) void this.db.batch(writes => settled.forEach(({ id }) => writes.delete(docIn(collection, id))));
      await tell();
    };
    const next = ({ docs }: { docs: Doc<PaymentCheck>[] }) => {
      waiting = docs.filter(({ id }) => Date.now() - (this.read.get(id) ?? 0) > HOUR_MS);
      if (held.has('checks') && docs.some(isShown)) return;
      held.release('checks');
      void tell();
    };
    held.open('payment checks', () => keepWatching(this.db, { collection }, { next }));
  }
}
