import { Injectable, Injector } from '@angular/core';
import { deviceKeys } from '#app';
import { Database, DeviceStorage, type StorageKey, Turns } from '#platform';
import type { Payment } from '#records/bills';

const PREFIX = `${deviceKeys.latePayments.name}.`;

/** Each bill has a key of its own: after a day without a connection there may be hundreds. */
const keyOf = (billKey: string): StorageKey<Payment[]> => ({ name: PREFIX + billKey });

/** Payments, and changes of a stored bill's, that the server has yet to answer. The database's queue outlives the app, but nobody hears its refusals then. */
@Injectable({ providedIn: 'root' })
export class LatePayments {
  private readonly turns = new Turns();
  /** Those that the device has no room for. */
  private readonly unkept = new Map<string, Payment[]>();
  private isSettling = false;

  constructor(
    private readonly db: Database,
    private readonly storage: DeviceStorage,
    private readonly injector: Injector,
  ) {}

  /** In the order in which they were made. */
  of(billKey: string) {
    return this.rewrite(billKey, list => list);
  }

  keep(payment: Payment) {
    return this.rewrite(payment.billKey, list => [...list, payment]);
  }

  forget({ billKey, revision }: Payment) {
    return this.rewrite(billKey, list => list.filter(other => other.revision?.id !== revision?.id));
  }

  /** Those from before a restart. Never fails. */
  async settle(shopkey: string) {
    if (this.isSettling) return;
    this.isSettling = true;
    try {
      // Without a connection the script could not be fetched either.
      await this.db.delivered();
      const names = (await this.storage.keys()).filter(name => name.startsWith(PREFIX));
      const helper = names.length && this.injector.get((await import('./bill-order-helper')).BillOrderHelper);
      for (const billKey of names.map(name => name.slice(PREFIX.length))) {
        const [payment] = await this.of(billKey);
        if (helper && payment?.tbldata[0].detail.shopkey === shopkey) await helper.settle(billKey);
      }
    } catch (error) {
      console.warn('Late payments are looked at when the board is shown again.', error);
    } finally {
      this.isSettling = false;
    }
  }

  /** Never fails: a full device must not keep a payment from the database. */
  private rewrite(billKey: string, edit: (list: Payment[]) => Payment[]): Promise<Payment[]> {
    return this.turns.take(billKey, async () => {
      const before = this.unkept.get(billKey) ?? (await this.storage.get(keyOf(billKey))) ?? [];
      const after = edit(before);
      if (after === before) return after;
      this.unkept.set(billKey, after);
      try {
        await (after.length ? this.storage.set(keyOf(billKey), after) : this.storage.remove(keyOf(billKey)));
        this.unkept.delete(billKey);
      } catch (error) {
        console.warn('A payment is in the queue of the database only.', error);
      }
      return after;
    });
  }
}
