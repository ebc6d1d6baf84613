import { inject, Injectable } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, type Doc, type Held, keepWatching } from '#platform';
import { checksPath, docIn, mayRefund, type PaymentCheck } from '#records';
import { askOnce, Messages } from '#ui';

/** Tells staff what they must look after, most of it money: on every board, until somebody has tapped "OK" on one. */
@Injectable({ providedIn: 'root' })
export class PaymentChecks {
  private readonly db = inject(Database);
  private readonly gv = inject(GlobalVarService);
  private readonly messages = inject(Messages);

  follow(held: Held, shopkey: string) {
    const collection = checksPath(shopkey);
    let shown: string[] = [];
    const tell = async (id: string, { message, isRefund }: PaymentCheck) => {
      const alert = { header: 'Please check this', message, backdropDismiss: false };
      const isRead = await askOnce(held, id, () => this.messages.alert(alert));
      const { shopowner, shopPermission } = this.gv.user ?? {};
      if (isRead && (!isRefund || mayRefund(shopowner, shopPermission))) await this.db.delete(docIn(collection, id));
    };
    const next = ({ docs }: { docs: Doc<PaymentCheck>[] }) => {
      held.release(...shown.filter(id => !docs.some(doc => doc.id === id)));
      shown = docs.map(({ id }) => id);
      for (const { id, data } of docs) void tell(id, data);
    };
    held.open('payment checks', () => keepWatching(this.db, { collection }, { next }));
  }
}
