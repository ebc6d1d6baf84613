import { inject, Injectable } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { AppRun, DeviceStorage, type StorageKey } from '#platform';
import type { StaffAttempt } from './staff-orders';

const PREFIX = `${deviceKeys.unsentOrder.name}.`;

/** Each order has a key of its own, so that two tabs never write over each other's. */
const keyOf = (id: string): StorageKey<{ uid?: string; run?: string; attempt: StaffAttempt }> => ({ name: PREFIX + id });

/** The staff's orders of which this device does not know yet that the server has them. They outlive the app. */
@Injectable({ providedIn: 'root' })
export class UnsentOrders {
  private readonly gv = inject(GlobalVarService);
  private readonly storage = inject(DeviceStorage);
  private readonly run = new AppRun();

  keep(attempt: StaffAttempt) {
    this.storage.save(keyOf(attempt.id), { uid: this.gv.user?.uid, run: this.run.name, attempt });
  }

  async find(id: string): Promise<StaffAttempt | undefined> {
    return (await this.storage.get(keyOf(id)))?.attempt;
  }

  forget({ id }: StaffAttempt) {
    return this.storage.remove(keyOf(id));
  }

  /** Oldest first, without those that another tab is about to place. Nobody may place an order in another person's name. */
  async own(): Promise<StaffAttempt[]> {
    const ids = (await this.storage.keys()).flatMap(name => (name.startsWith(PREFIX) ? name.slice(PREFIX.length) : []));
    const kept = await Promise.all(ids.map(id => this.storage.get(keyOf(id))));
    const isElsewhere = await this.run.elsewhere();
    const isOwn = ({ uid, run }: { uid?: string; run?: string }) => uid === this.gv.user?.uid && !isElsewhere(run);
    const takenAt = ({ orderdata }: StaffAttempt) => Number(orderdata.orderinfo.clienttime);
    return kept.flatMap(entry => (entry && isOwn(entry) ? entry.attempt : [])).sort((a, b) => takenAt(a) - takenAt(b));
  }
}
