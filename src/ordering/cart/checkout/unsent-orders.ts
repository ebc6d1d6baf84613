import { inject, Injectable } from '@angular/core';
import { deviceKeys, GlobalVarService } from '#app';
import { DeviceStorage, type StorageKey } from '#platform';
import { isPaid, OrderState } from '#records';
import { dateText } from '#ui/date-text';
import type { StaffAttempt } from './staff-orders';

interface UnsentOrder {
  uid?: string;
  attempt: StaffAttempt;
}

const PREFIX = `${deviceKeys.unsentOrder.name}.`;

/** Each order has a key of its own, so that two tabs never write over each other's. */
const keyOf = (id: string): StorageKey<UnsentOrder> => ({ name: PREFIX + id });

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

  /** The person's own, oldest first, and what colleagues have left here unpaid at their sign-out: its guests still sit there. */
  async toSend(): Promise<StaffAttempt[]> {
    const { uid, shopkey } = this.gv.user ?? {};
    const ids = (await this.storage.keys()).flatMap(name => (name.startsWith(PREFIX) ? name.slice(PREFIX.length) : []));
    const kept = await Promise.all(ids.map(id => this.storage.get(keyOf(id))));
    const takenAt = ({ orderdata }: StaffAttempt) => Number(orderdata.orderinfo.clienttime);
    const ofEntry = ({ uid: owner, attempt }: UnsentOrder) => {
      if (owner === uid) return attempt;
      // A payment waits for whoever has taken it.
      const { detail } = attempt.orderdata;
      const isLeft = detail.shopkey === shopkey && detail.state !== OrderState.cancelled && !attempt.bill && !isPaid(attempt.orderdata);
      return isLeft ? leftBehind(attempt, uid) : [];
    };
    return kept.flatMap(entry => (entry ? ofEntry(entry) : [])).sort((a, b) => takenAt(a) - takenAt(b));
  }
}

/** Nobody may place an order in another person's name. */
function leftBehind(attempt: StaffAttempt, uid: string | undefined): StaffAttempt {
  const { orderdata } = attempt;
  const systemcomment = sentLate(attempt.soldAt ?? new Date(Number(orderdata.orderinfo.clienttime)));
  return { ...attempt, orderdata: { ...orderdata, orderinfo: { ...orderdata.orderinfo, uid, systemcomment } } };
}

export const sentLate = (soldAt: Date) => `Ordered on ${dateText(soldAt, 'EEE, h:mm a')}, and only sent now.`;
