import { Injectable, Injector } from '@angular/core';
import { deviceKeys } from '#app';
import { Database, DeviceStorage, type StorageKey } from '#platform';
import type { Payment } from '#records/bills';

const PREFIX = `${deviceKeys.latePayments.name}.`;

/** Each payment has a key of its own: after a day without a connection there may be hundreds. */
const keyOf = ({ revision }: Payment): StorageKey<Payment> => ({ name: PREFIX + revision?.id });

/** Payments and refunds that were made without a connection. The database's queue outlives the app, but nobody hears its refusals then. */
@Injectable({ providedIn: 'root' })
export class LatePayments {
  private isSettling = false;

  constructor(
    private readonly db: Database,
    private readonly storage: DeviceStorage,
    private readonly injector: Injector,
  ) {}

  /** Never fails: a full device must not keep the payment from the database. */
  keep(payment: Payment) {
    const warn = (error: unknown) => console.warn('The payment is in the queue of the database only.', error);
    return this.storage.set(keyOf(payment), payment).catch(warn);
  }

  forget(payment: Payment) {
    return this.storage.remove(keyOf(payment));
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
      // A refund comes after its bill, which may be a colleague's that the server does not have yet.
      for (const isRefund of [false, true])
        for (const name of names) {
          const payment = await this.storage.get<Payment>(name);
          const isNext = payment?.tbldata[0].detail.shopkey === shopkey && !payment.paidAt === isRefund;
          if (helper && isNext) await helper.settle(payment);
        }
    } catch (error) {
      console.warn('Late payments are looked at when the board is shown again.', error);
    } finally {
      this.isSettling = false;
    }
  }
}
