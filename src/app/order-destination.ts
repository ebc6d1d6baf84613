import { inject, Injectable } from '@angular/core';
import { DeviceStorage, type StorageKey } from '#platform';
import type { OrderType } from '#records';
import { GlobalVarService } from './global-var.service';

const NO_TABLE = {
  directorder: false,
  directorderTable: null,
  directorderTableName: null,
  directorderTableType: null,
  directorderMoved: false,
  qrkey: null,
};

/** For whom the next order is: staff or a guest, at which table, and how he came there. */
type Destination = Partial<Pick<GlobalVarService, keyof typeof NO_TABLE | 'pickup' | 'arrival'>>;

const ORDER_TYPE: StorageKey<OrderType> = { name: 'ordertype' };

/** Whom an order is for. The ordering screens find it in fields of `gv` that only this class writes. */
@Injectable({ providedIn: 'root' })
export class OrderDestination {
  private readonly gv = inject(GlobalVarService);
  private readonly storage = inject(DeviceStorage);

  /** Of the one before, only the order type stays, and the arrival, which names the table for which it counts. */
  choose(destination: Destination = {}) {
    const { pickup, arrival } = this.gv;
    Object.assign(this.gv, { ...NO_TABLE, pickup, arrival, ...destination });
  }

  /** It is the same one, of which more is known, or a part has changed. */
  change(part: Destination) {
    Object.assign(this.gv, part);
  }

  /** The customer's own choice, which the device remembers. */
  setOrderType(type: OrderType) {
    this.change({ pickup: type });
    this.storage.save(ORDER_TYPE, type);
  }

  storedType() {
    return this.storage.get(ORDER_TYPE);
  }
}
