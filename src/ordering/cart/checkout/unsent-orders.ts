import { inject, Injectable } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { DeviceStorage, type StorageKey } from '#platform';
import type { StaffAttempt } from './staff-orders';

const PREFIX = `${deviceKeys.unsentOrder.name}.`;

/** Each order has a key of its own, so that two tabs never write over each other's. */
const keyOf = (id: string): StorageKey<{ uid?: string; attempt: StaffAttempt }> => ({ name: PREFIX + id });

/** The staff's orders of which this device does not know yet that the server has them. They outlive the app. */
@Injectable({ providedIn: 'root' })
export class UnsentOrders {
  private readonly gv = inject(GlobalVarService);
  private readonly storage = inject(DeviceStorage);

  keep(attempt: StaffAttempt) {
    this.storage.save(keyOf(attempt.id), { uid: this.gv.user?.uid, attempt });
  }

  forget({ id }: StaffAttempt) {
    return this.storage.remove(keyOf(id));
  }

  /** Oldest first. Nobody may place an order in another person's name. */
  async own(): Promise<StaffAttempt[]> {
    const ids = (await this.storage.keys()).flatMap(name => (name.startsWith(PREFIX) ? name.slice(PREFIX.length) : []));
    const kept = await Promise.all(ids.map(id => this.storage.get(keyOf(id))));
    const takenAt = ({ orderdata }: StaffAttempt) => Number(orderdata.orderinfo.clienttime);
    return kept.flatMap(entry => (entry && entry.uid === this.gv.user?.uid ? entry.attempt : [])).sort((a, b) => takenAt(a) - takenAt(b));
  }
}
