import { Injectable, Injector } from '@angular/core';
import { deviceKeys } from '#app';
import { Database, DeviceStorage, type StorageKey, Turns } from '#platform';
import type { Payment } from '#records/bills';

const LATE = deviceKeys.latePayments as StorageKey<Payment[]>;

/** Payments that were taken without a connection. The database's queue outlives the app, but nobody hears its refusals then. */
@Injectable({ providedIn: 'root' })
export class LatePayments {
  private readonly turns = new Turns();

  constructor(
    private readonly db: Database,
    private readonly storage: DeviceStorage,
    private readonly injector: Injector,
  ) {}

  keep(payment: Payment) {
    return this.rewrite(list => [...list, payment]);
  }

  forget({ revision }: Payment) {
    return this.rewrite(list => list.filter(other => other.revision?.id !== revision?.id));
  }

  /** Those from before a restart. Never fails. */
  async settle(shopkey: string) {
    const late = ((await this.storage.get(LATE)) ?? []).filter(({ tbldata }) => tbldata[0].detail.shopkey === shopkey);
    if (!late.length) return;
    try {
      // Without a connection the script could not be fetched either.
      await this.db.delivered();
      const { BillOrderHelper } = await import('./bill-order-helper');
      for (const payment of late) await this.injector.get(BillOrderHelper).settle(payment);
    } catch (error) {
      console.warn('Late payments are looked at when the board is shown again.', error);
    }
  }

  /** Never fails: a full device must not keep the payment from the database. */
  private rewrite(edit: (list: Payment[]) => Payment[]) {
    const work = async () => this.storage.set(LATE, edit((await this.storage.get(LATE)) ?? []));
    return this.turns.take('list', work).catch(error => console.warn('The payment is in the queue of the database only.', error));
  }
}
